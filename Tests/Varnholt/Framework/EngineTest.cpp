#include "Engine/Engine.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "AkGameplayStatics.h"
#include "Components/ExponentialHeightFogComponent.h"
#include "Components/SkyAtmosphereComponent.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Engine/ExponentialHeightFog.h"
#include "Engine/GameInstance.h"
#include "Engine/TextureRenderTarget2D.h"
#include "Environment/QPAtmosphereUpdater.h"
#include "Environment/QPAtmosphereVolume.h"
#include "Environment/QPEnvironmentSettings.h"
#include "Environment/QPSkySphere.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "Framework/Application/SlateApplication.h"
#include "Framework/QPEngineCommon.h"
#include "Framework/QPGameEngine.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPWorldSettings.h"
#include "FrameworkTypes.h"
#include "GameFramework/GameMode.h"
#include "Interface/QPErrorMessage.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Misc/CoreDelegates.h"
#include "Misc/NetworkVersion.h"
#include "TemporaryFolder.h"
#include "TestPlayer.h"
#include "TestScreen.h"
#include "TestWorld.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Package.h"
#include "Widgets/SWidget.h"

#include <gtest/gtest.h>

TEST(GameEngine, StopsSoundsAndBackgroundThreadBeforeTravel)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	UWorld* const before = world;
	ASSERT_TRUE(FQPBackgroundThread::InitVarnholtBackgroundThread(world));
	AActor* const machine = world.Spawn<ANoticedActor>();
	UAkAudioEvent* const hum = NewObject<UAkAudioEvent>(world);
	hum->bEndless = true;
	UAkComponent* const source = UAkGameplayStatics::GetAkComponent(machine->GetRootComponent());
	source->PostAkEvent(hum, 0, FOnAkPostEventCallback());
	ASSERT_TRUE(source->HasActiveEvents());

	bool isQuiet = false;
	const FDelegateHandle handle = FCoreUObjectDelegates::PreLoadMap.AddLambda([&](const FString&)
		{ isQuiet = !FQPBackgroundThread::Runnable && !source->HasActiveEvents() && !before->bIsTearingDown; });
	GetTestEngine().SetClientTravel(world, TEXT("FlatGround"), TRAVEL_Absolute);
	world.Step();
	FCoreUObjectDelegates::PreLoadMap.Remove(handle);
	EXPECT_TRUE(isQuiet);
	EXPECT_NE(world, before);
}

TEST(GameEngine, ChoosesTheBeltItemRendererAtStartup)
{
	GetTestEngine();
	const FTemporarySavedDir saved;
	const FString commandLine = FCommandLine::Get();
	const FString version = FNetworkVersion::GetProjectVersion();
	const struct
	{
		const TCHAR* CommandLine;
		int32 Option;
		bool IsLegacy;
	} cases[] = {{TEXT(""), 1, false}, {TEXT(""), 0, true}, {TEXT("-UseLegacyConveyorBelts"), 1, true}};
	for (const auto& [arguments, option, isLegacy] : cases)
	{
		FCommandLine::Set(arguments);
		GConfig->SetString(TEXT("/Script/Varnholt.QPGameUserSettings"), TEXT("mIntValues"),
			*FString::Printf(TEXT("((\"QP.FOV\", 90),(\"conveyor.UseExperimental\", %d))"), option), GGameUserSettingsIni);
		UQPGameEngine* const engine = NewObject<UQPGameEngine>();
		engine->Init(nullptr);
		EXPECT_EQ(UQPGameEngine::IsUsingLegacyConveyorRenderer(), isLegacy) << FString(arguments) << option;
		EXPECT_EQ(FNetworkVersion::GetProjectVersion(), FApp::GetBuildVersion());
		engine->GameInstance->Shutdown();
		engine->MarkAsGarbage();
	}
	FCommandLine::Set(*commandLine);
	FNetworkVersion::SetProjectVersion(*version);
}

TEST(GameEngine, ListsHiddenTexturesWithTheirSizes)
{
	CollectGarbage();
	UTextureRenderTarget2D* const small = NewObject<UTextureRenderTarget2D>(GetTransientPackage(), TEXT("Small"));
	small->InitAutoFormat(16, 16);
	small->LODGroup = TEXTUREGROUP_UI;
	UTextureRenderTarget2D* const large = NewObject<UTextureRenderTarget2D>(GetTransientPackage(), TEXT("Large"));
	large->InitAutoFormat(1024, 512);
	large->LODGroup = TextureGroup(99);
	FLogCapture answer;
	EXPECT_TRUE(GetTestEngine().Exec(nullptr, TEXT("ListHiddenTextures"), answer));
	FString text;
	int32 numTextures = 2;
	for (const FLogLine& line : answer.GetLines())
	{
		// Earlier tests may have loaded textures of the game.
		const bool isOfGame = line.Text.Contains(TEXT(" /Game/"));
		numTextures += isOfGame;
		text += isOfGame ? FString() : line.Text + TEXT("\n");
	}
	EXPECT_EQ(text, FString::Printf(TEXT("Listing Hidden textures.\n"
										 "MaxAllowedSize: Width x Height (Size in KB), LODGroup, Name (Type)\n"
										 "1024x512 (2048 KB), INVALID, /Engine/Transient.Large (TextureRenderTarget2D)\n"
										 "16x16 (1 KB), TEXTUREGROUP_UI, /Engine/Transient.Small (TextureRenderTarget2D)\n"
										 "Total size: InMem= 2.00 MB Count=%d\n"
										 "Total TEXTUREGROUP_UI size: InMem= 0.00 MB\n"),
						numTextures));
	small->MarkAsGarbage();
	large->MarkAsGarbage();
}

TEST(GameWindow, NavigationKeysFocusAMenuAndReleaseGameKeys)
{
	FTestScreen screen;
	FTestWorld world({.GameMode = AGameMode::StaticClass()});
	FTestPlayer ann(world);
	const auto hasFocus = [] { return FSlateApplication::Get().GetKeyboardFocusedWidget()->GetType() != TEXT("SViewport"); };
	EXPECT_FALSE(screen.Press(EKeys::Down)) << "there is no menu";
	screen.Release(EKeys::Down);

	UReachableWidget* const menu = CreateWidget<UReachableWidget>(world);
	menu->AddToViewport();
	screen.Press(EKeys::W);
	world.Step();
	EXPECT_TRUE(ann->IsInputKeyDown(EKeys::W));
	EXPECT_FALSE(hasFocus()) << "this key leads nowhere";
	EXPECT_TRUE(screen.Press(EKeys::Down));
	EXPECT_TRUE(menu->HasKeyboardFocus());
	world.Step();
	EXPECT_FALSE(ann->IsInputKeyDown(EKeys::W));
}

namespace
{
	const char* const Valley = R"({
		"Valley": {
			"type": "Map",
			"worldSettings": {
				"mExponentialHeightFog": "Fog", "mSkyAtmosphere": "Air", "mSkySphere": "Sky", "mMinimapCaptureActor": "Map",
				"mDefaultHeightFogSettings": { "FogHeight": 700, "FogDensity": 0.5, "SecondFogHeightOffset": 3 },
				"mDefaultLoadSave": "Tutorial", "mStartTimeOfDay": 8
			},
			"actors": {
				"Mist": { "class": "QPAtmosphereVolume", "mPriority": 5 },
				"Haze": { "class": "QPAtmosphereVolume" },
				"Smoke": { "class": "QPAtmosphereVolume" },
				"Fog": { "class": "ExponentialHeightFog", "location": [10, 20, 30] },
				"Air": { "class": "SkyAtmosphere" },
				"Sky": { "class": "QPSkySphere" },
				"Map": { "class": "QPMinimapCaptureActor", "mWorldMin": [-100, -200], "mWorldMax": [400, 500] }
			}
		}
	})";
}

TEST(WorldSettings, ProvideFogSkyAndBoundsOfTheirLevel)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Valley.json"), Valley);
	FTestWorld first({.Map = TEXT("/Test/Valley")});
	// Two games in one process. Each has its own sky.
	FTestWorld world({.Map = TEXT("/Test/Valley")});
	AQPWorldSettings* const settings = AQPWorldSettings::Get(world);
	ASSERT_TRUE(settings);
	EXPECT_EQ(settings->GetDefaultSave(), TEXT("Tutorial"));
	EXPECT_EQ(settings->GetStartingTimeOfDay(), 8);
	ASSERT_TRUE(settings->GetExponentialHeightFog() && settings->GetSkyAtmosphere() && settings->GetSkySphere());
	EXPECT_EQ(settings->GetExponentialHeightFog()->GetWorld(), world);

	const auto listVolumes = [settings]
	{
		FString names;
		for (const AQPAtmosphereVolume* const volume : settings->mFogVolumes)
		{
			names += volume->GetName() + TEXT(" ");
		}
		return names;
	};
	EXPECT_EQ(listVolumes(), TEXT("Haze Smoke Mist ")) << "the most important last";
	settings->mFogVolumes[0]->Destroy();
	EXPECT_EQ(listVolumes(), TEXT("Smoke Mist "));

	FQPEngineCommon common;
	common.Init(&GetTestEngine(), nullptr);
	common.Tick(1.f / 64);
	const AExponentialHeightFog* const fog = settings->GetExponentialHeightFog();
	EXPECT_EQ(fog->GetActorLocation(), FVector(10, 20, 700));
	EXPECT_EQ(fog->GetComponent()->FogDensity, 0.5f);
	EXPECT_EQ(fog->GetComponent()->SecondFogData.FogHeightOffset, 3);
	AQPSkySphere::SetDirectionalLightIntensityMultiplierOverride(-2);
	EXPECT_EQ(AQPSkySphere::GetDirectionalLightIntensityMultiplierOverride(), 0);
	common.GetAtmosphereUpdater()->MarkAsGarbage();
	common = FQPEngineCommon();
	CollectGarbage();
	EXPECT_EQ(AQPSkySphere::GetDirectionalLightIntensityMultiplierOverride(), 1);

	settings->UpdateWorldBounds();
	FLinearColor min;
	FLinearColor size;
	const UMaterialParameterCollectionInstance* const parameters =
		world->GetParameterCollectionInstance(UQPEnvironmentSettings::GetWorldBoundsParameters());
	ASSERT_TRUE(parameters->GetVectorParameterValue(TEXT("Min2D"), min));
	ASSERT_TRUE(parameters->GetVectorParameterValue(TEXT("Bounds2D"), size));
	EXPECT_EQ(min, FLinearColor(-100, -200, 0, 1));
	EXPECT_EQ(size, FLinearColor(500, 700, 0, 1));

	settings->GetSkySphere()->Destroy();
	EXPECT_FALSE(settings->GetSkySphere());
}

TEST(GameErrors, RemainReadableAfterReturningToTheMainMenu)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Errors.json"), R"({
		"Error_Slow": { "parent": "QPErrorMessage" },
		"Error_Lost": { "parent": "QPErrorMessage", "mErrorResponse": "ER_SendToMainMenu" }
	})");
	const auto load = [](const TCHAR* name)
	{ return LoadClass<UQPErrorMessage>(nullptr, *FString::Printf(TEXT("/Test/%s.%s_C"), name, name)); };
	FTestWorld world({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
	const FTestPlayer ann(world);
	UQPGameInstance& game = *CastChecked<UQPGameInstance>(&world.GetGameInstance());
	const UWorld* const before = world;

	game.PushError(load(TEXT("Error_Slow")));
	world.Step(1.f / 64, 4);
	EXPECT_EQ(world, before) << "play goes on";
	game.PushError(load(TEXT("Error_Lost")));
	EXPECT_TRUE(world.StepUntil([&] { return world != before; }));
	EXPECT_EQ(game.PeekNextError(), load(TEXT("Error_Lost"))->GetDefaultObject());
	for (const TCHAR* const name : {TEXT("Error_Lost"), TEXT("Error_Slow")})
	{
		EXPECT_EQ(game.GetNextError(), load(name)->GetDefaultObject());
	}
	EXPECT_FALSE(game.GetNextError());
}
