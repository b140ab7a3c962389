#include "AkAudioEvent.h"
#include "AkGameplayStatics.h"
#include "Blueprint/UserWidget.h"
#include "Cheats/QPDebugOverlayWidget.h"
#include "Components/Image.h"
#include "Components/TextBlock.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "GameFramework/DamageType.h"
#include "GameFramework/WorldSettings.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "JoinedPlayers.h"
#include "Recipes/QPRecipe.h"
#include "Rooted.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Settings/QPGameUserSettings.h"
#include "Storage/QPBuildableStorage.h"
#include "TemporaryFolder.h"

// Display in front of the world while a player has a body

namespace
{
	class Display : public FJoinedPlayersTest
	{
	protected:
		Display() : FJoinedPlayersTest(TEXT("Camp")) {}

		AQPHUD* GetHUD() const { return GetController(Ann)->GetHUD<AQPHUD>(); }
		bool Shows(ECrosshairState state)
		{
			return Bench.StepUntil([&] { return GetHUD()->GetCrosshairState() == state; });
		}
		FString Read(const TCHAR* name) const
		{
			const UUserWidget* const display = GetHUD() ? GetHUD()->GetPawnHUD() : nullptr;
			const UTextBlock* const text = display ? Cast<UTextBlock>(display->GetWidgetFromName(name)) : nullptr;
			return text ? text->GetText().ToString() : FString(TEXT("nothing"));
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
	};
}

TEST_F(Display, ShowsTheTargetAndTheHeldItem)
{
	EXPECT_TRUE(Bench.StepUntil([&] { return Read(TEXT("Health")) == TEXT("100"); }));
	EXPECT_TRUE(Shows(ECrosshairState::ECS_Default));
	AQPCharacterPlayer* const onServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	for (const AQPBuildableStorage* const storage : TActorRange<AQPBuildableStorage>(Bench.Server))
	{
		if (storage->GetName() == TEXT("Container"))
		{
			onServer->SetActorLocation(storage->GetActorLocation() + FVector(300, 0, 100));
			Bench.Step(8);
			const FVector goal = storage->GetComponentsBoundingBox().GetCenter();
			GetController(Ann)->SetControlRotation((goal - GetBody(Ann)->GetPawnViewLocation()).Rotation());
		}
	}
	EXPECT_TRUE(Shows(ECrosshairState::ECS_GeneralUse));
	const FString offer = Read(TEXT("LookedAt"));
	EXPECT_NE(offer, FString());
	const auto asksFirstFor = [&](const TCHAR* key)
	{
		const FString text = FString::Printf(TEXT("Press %s to put the build gun away, then: %s"), key, *offer);
		return Bench.StepUntil([&] { return Read(TEXT("LookedAt")) == text; });
	};

	Ann.Do([this] { GetBody(Ann)->DebugBuildablesInFrustum(); });
	EXPECT_GT(FCString::Atoi(*GEngine->GetOnScreenDebugMessages()[0]), 0) << "developers count what is in view";

	GetBody(Ann)->HotKeyDismantle();
	EXPECT_TRUE(Shows(ECrosshairState::ECS_Dismantle));
	EXPECT_TRUE(asksFirstFor(TEXT("F"))) << Read(TEXT("LookedAt"));
	GetBody(Ann)->HotKeyRecipe(LoadSample<UQPRecipe>(TEXT("Pipes/Recipe_BuildTube")));
	EXPECT_TRUE(Shows(ECrosshairState::ECS_Build));
	EXPECT_TRUE(asksFirstFor(TEXT("Q"))) << Read(TEXT("LookedAt"));
	EXPECT_TRUE(Bench.StepUntil([&] { return ReadScreen(Ann).Contains(TEXT("in the way: Small Container")); }))
		<< ReadScreen(Ann);
	GetBody(Ann)->UnequipBuildGun();
	EXPECT_TRUE(Shows(ECrosshairState::ECS_GeneralUse));
	EXPECT_TRUE(Bench.StepUntil([&] { return Read(TEXT("LookedAt")) == offer; })) << Read(TEXT("LookedAt"));
	const UQPGameUI* const screen = GetHUD()->GetGameUI();
	const UImage* const crosshair = CastChecked<UImage>(screen->GetWidgetFromName(TEXT("Crosshair")));
	EXPECT_TRUE(crosshair->IsVisible() && crosshair->GetBrush().GetResourceObject());
	GetHUD()->SetSelvoMode(true);
	EXPECT_FALSE(screen->GetWidgetFromName(TEXT("Display"))->IsVisible()) << "nothing stands before the picture";
	GetHUD()->SetSelvoMode(false);
	EXPECT_TRUE(screen->GetWidgetFromName(TEXT("Display"))->IsVisible());

	// Each body has its own display.
	const TRooted<UUserWidget> first(GetHUD()->GetPawnHUD());
	onServer->GetHealthComponent()->Kill();
	EXPECT_TRUE(Bench.StepUntil([&] { return Read(TEXT("Health")) == TEXT("0"); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->IsAliveAndWell(); }));
	Bench.Step(8);
	Ann.GetScreen().Tap(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([&] { return Read(TEXT("Health")) == TEXT("50"); })) << "the next one";
	EXPECT_NE(GetHUD()->GetPawnHUD(), first);
	EXPECT_TRUE(GetHUD()->GetPawnHUD()->GetParent());
	EXPECT_FALSE(first->GetParent());
}

TEST_F(Display, ShowsStateOfEquipmentAndBuildGun)
{
	AQPCharacterPlayer* const onServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	const auto give = [&](UQPInventoryComponent* inventory, const TCHAR* item, int32 count)
	{ inventory->AddStack(FInventoryStack(count, LoadSample<UQPItemDescriptor>(item))); };
	const auto reads = [&](const TCHAR* text) { return Bench.StepUntil([&] { return ReadScreen(Ann).Contains(text); }); };
	give(onServer->GetInventory(), TEXT("Equipment/Desc_AirFilter"), 2);
	give(onServer->GetEquipmentSlot(EEquipmentSlot::ES_HEAD), TEXT("Equipment/Desc_GasMask"), 1);
	give(onServer->GetEquipmentSlot(EEquipmentSlot::ES_LEGS), TEXT("Equipment/Desc_SpringBoots"), 1);
	EXPECT_TRUE(reads(TEXT("\"Gas Mask: no filter in use, 2 filters in reserve\""))) << ReadScreen(Ann);
	EXPECT_TRUE(reads(TEXT("\"Spring Boots\""))) << "it has nothing to say, but is there: " << ReadScreen(Ann);
	// Without these items, the keys of a tool do nothing.
	UQPInventoryComponent* const hands = onServer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	give(hands, TEXT("Equipment/Desc_Grapple"), 1);
	EXPECT_TRUE(reads(TEXT("Grapple: needs Iron Screw"))) << ReadScreen(Ann);
	hands->Empty();
	give(hands, TEXT("Equipment/Desc_MusicBox"), 1);
	EXPECT_TRUE(reads(TEXT("Music Box: no tape inside"))) << ReadScreen(Ann);
	hands->Empty();

	// A pipe takes several clicks. The display tells what the next one does.
	GetController(Ann)->SetControlRotation(FRotator(-15, 0, 0));
	GetBody(Ann)->HotKeyRecipe(LoadSample<UQPRecipe>(TEXT("Pipes/Recipe_BuildPipe")));
	EXPECT_TRUE(reads(TEXT("Left Mouse Button sets its start"))) << ReadScreen(Ann);
	Ann.GetScreen().Tap(EKeys::LeftMouseButton);
	EXPECT_TRUE(reads(TEXT("Left Mouse Button sets the height of its start"))) << ReadScreen(Ann);
	GetBody(Ann)->HotKeyDismantle();
	EXPECT_TRUE(reads(TEXT("Ready to dismantle: look at a building"))) << ReadScreen(Ann);
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("Builds"))) << ReadScreen(Ann);
}

TEST_F(Display, ShowsNotificationsForALimitedTime)
{
	const auto reads = [&](const TCHAR* text) { return Bench.StepUntil([&] { return ReadScreen(Ann).Contains(text); }); };
	EXPECT_TRUE(reads(TEXT("New area discovered: "))) << ReadScreen(Ann);
	AQPGameState* const game = Bench.Server->GetGameState<AQPGameState>();
	game->BroadcastAutoSaveTimeNotification(60);
	game->BroadcastAutoSaveTimeNotification(10);
	game->BroadcastServerRestartTimeNotification(30);
	EXPECT_TRUE(reads(TEXT("The game will be saved in 10 seconds / The server will restart in 30 seconds"))) << ReadScreen(Ann);
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("saved in 60 seconds"))) << "nobody has to stop playing for it";
	Bench.Server->GetWorldSettings()->SetTimeDilation(2);
	EXPECT_TRUE(reads(TEXT("Time now runs 2 times as fast as normal"))) << ReadScreen(Ann);
	Bench.Server->GetWorldSettings()->SetTimeDilation(1);
	EXPECT_TRUE(reads(TEXT("Time now runs at normal speed"))) << ReadScreen(Ann);

	UQPInventoryComponent* const pockets = FindBodyOnServer(Bench, Ann)->GetInventory();
	const TSubclassOf<UQPItemDescriptor> coal = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"));
	pockets->AddStack(FInventoryStack(3, coal));
	EXPECT_TRUE(reads(TEXT("3 Coal, 3 in total"))) << ReadScreen(Ann);
	pockets->AddStack(FInventoryStack(5, coal));
	Bench.Step(Second / 2);
	pockets->Remove(coal, 1);
	EXPECT_TRUE(reads(TEXT("4 Coal, 7 in total"))) << ReadScreen(Ann);
	Bench.Step(50, 0.4f);
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("in total"))) << ReadScreen(Ann);
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("seconds"))) << ReadScreen(Ann);
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("admin"))) << "nothing has changed: " << ReadScreen(Ann);
}

TEST_F(Display, ShowsTheTextOfDistantSigns)
{
	const FVector place(-4000, -4000, 100);
	FindOnServer(TEXT("Ann"))->GetPawn()->SetActorLocation(place);
	ASSERT_TRUE(Bench.StepUntil([&] { return FVector::Dist(GetBody(Ann)->GetActorLocation(), place) < 10; }));
	AQPBuildableWidgetSign* const sign = Bench.Server->SpawnActor<AQPBuildableWidgetSign>(
		LoadSample<AActor>(TEXT("Signs/Build_SmallSign")), FVector(-4000, -2500, 150), FRotator::ZeroRotator);
	const auto reads = [&](const TCHAR* text) { return Bench.StepUntil([&] { return ReadScreen(Ann).Contains(text); }); };
	FPrefabSignData data;
	sign->GetSignPrefabData(data);
	data.TextElementData = {{TEXT("Title"), TEXT("To the mine")}, {TEXT("Text"), TEXT("Mind the trains")}};
	sign->SetPrefabSignData(data);
	GetController(Ann)->SetControlRotation((sign->GetActorLocation() - GetBody(Ann)->GetPawnViewLocation()).Rotation());
	EXPECT_TRUE(reads(TEXT("Small Sign: To the mine"))) << ReadScreen(Ann);
	EXPECT_TRUE(ReadScreen(Ann).Contains(TEXT("Mind the trains"))) << ReadScreen(Ann);
	EXPECT_FALSE(GetBody(Ann)->GetBestUsableActor()) << "she could not reach it";

	data.PrefabLayout = FSoftObjectPath(TEXT("/Game/Signs/Layout_Picture.Layout_Picture_C"));
	sign->SetPrefabSignData(data);
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(Ann).Contains(TEXT("To the mine")); })) << "a picture has no words";
	GetController(Ann)->SetControlRotation(FRotator(0, -90, 0));
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(Ann).Contains(TEXT("Small Sign")); })) << ReadScreen(Ann);
}

TEST_F(Display, IsCreatedEvenIfTheHudArrivesAfterThePawn)
{
	Bench.HoldCalls(Bench.Server, TEXT("ClientSetHUD"));
	const FNetMachine& ben = Bench.StartClient(TEXT("?Name=Ben"));
	EXPECT_TRUE(Bench.StepUntil([&] { return ben.GetWorld() && GetBody(ben); }));
	EXPECT_FALSE(GetController(ben)->GetHUD());
	Bench.ReleaseCalls(Bench.Server);
	EXPECT_TRUE(Bench.StepUntil(
		[&] { return GetController(ben)->GetHUD<AQPHUD>() && GetController(ben)->GetHUD<AQPHUD>()->GetPawnHUD(); }));
}

TEST_F(Display, WarnsOfRadiation)
{
	const auto read = [this]
	{ return Cast<UTextBlock>(GetHUD()->GetGameUI()->GetWidgetFromName(TEXT("Radiation")))->GetText().ToString(); };
	AQPCharacterPlayer* const onServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	// On a bad connection, a short exposure may be over before the client receives its intensity.
	Bench.HoldActor(Ann, onServer);
	IQPRadiationInterface::Execute_ReceiveRadiation(onServer, 0.6f, 0.f, FVector::ForwardVector, UDamageType::StaticClass());
	EXPECT_TRUE(Bench.StepUntil([&] { return !onServer->IsInRadioActiveZone(); }));
	Bench.HoldActor(Ann, onServer, false);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->GetRadiationIntensity() > 0.5f; }));
	EXPECT_EQ(read(), TEXT(""));

	float intensity = 0.4f;
	const auto irradiate = [&]
	{
		IQPRadiationInterface::Execute_ReceiveRadiation(
			onServer, intensity, 0.f, FVector::ForwardVector, UDamageType::StaticClass());
		return read() == FString::Printf(TEXT("%.0f"), 100 * intensity);
	};
	EXPECT_TRUE(Bench.StepUntil(irradiate));
	intensity = 0.7f;
	EXPECT_TRUE(Bench.StepUntil(irradiate)) << "nearer to its source";
	EXPECT_TRUE(Bench.StepUntil([&] { return read().IsEmpty(); })) << "soon after the last of it";

	// A player who dies of radiation gets a new body elsewhere.
	EXPECT_TRUE(Bench.StepUntil(irradiate));
	onServer->GetHealthComponent()->Kill();
	EXPECT_TRUE(Bench.StepUntil([&] { return irradiate() && !GetBody(Ann)->IsAliveAndWell(); }));
	GetController(Ann)->StartRespawn();
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(Ann) && GetBody(Ann)->IsAliveAndWell(); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return read().IsEmpty(); }));
}

TEST_F(Display, DebugOverlayShowsNetworkAndPlayerData)
{
	UQPDebugOverlayWidget* const overlay = CastChecked<UQPGameInstance>(&Ann.GetGameInstance())->GetDebugOverlayWidget();
	const auto type = [&](const TCHAR* line) { Ann.Do([&] { GetController(Ann)->ConsoleCommand(line); }); };
	const auto shows = [&](const TCHAR* line)
	{
		const UTextBlock* const text = Cast<UTextBlock>(overlay->GetWidgetFromName(TEXT("Lines")));
		return overlay->IsConstructed() && text->GetText().ToString().Contains(line);
	};
	type(TEXT("ToggleDebugOverlay"));
	EXPECT_TRUE(shows(TEXT("Playing as Client")));
	EXPECT_TRUE(shows(TEXT("Player Velocity: 0 km/h")));
	EXPECT_FALSE(shows(TEXT("Current Net Speed: 0"))) << "the network quality of the options sets it";
	Ann.GetScreen().Press(EKeys::W);
	EXPECT_TRUE(Bench.StepUntil([&] { return !shows(TEXT("Player Velocity: 0 km/h")); }, 2.f)) << "once a second";
	Ann.GetScreen().Release(EKeys::W);
	type(TEXT("ToggleShoppingListDebugOverlay"));
	EXPECT_TRUE(shows(TEXT("SHOPPING LIST OBJECTS\nCOST"))) << "another page, and it stays open";
	type(TEXT("ToggleShoppingListDebugOverlay"));
	EXPECT_FALSE(overlay->IsConstructed());
}

TEST_F(Display, QuickSwitchTogglesBetweenTwoLanguages)
{
	const FTemporarySavedDir saved;
	UQPGameUserSettings& settings = *UQPGameUserSettings::GetQPGameUserSettings();
	const auto press = [&]
	{
		GetController(Ann)->ConsoleCommand(TEXT("QuickSwitchLanguage"));
		return UQPBlueprintFunctionLibrary::GetLanguage();
	};
	settings.SetPrimaryLanguage(TEXT("en"));
	settings.SetPrimaryLanguage(FString()); // an empty text stands for the computer's language
	settings.SetBoolOptionValue(TEXT("QP.EnableQuickSwitchLanguage"), true);
	settings.ApplySettings(false);
	EXPECT_EQ(press(), TEXT("en")) << "no other was chosen";
	settings.SetSecondaryLanguage(TEXT("de"));
	EXPECT_EQ(press(), TEXT("de"));
	EXPECT_EQ(press(), TEXT("en"));
	settings.SetBoolOptionValue(TEXT("QP.EnableQuickSwitchLanguage"), false);
	settings.ApplySettings(false);
	EXPECT_EQ(press(), TEXT("en")) << "the player does not want it";
}

TEST_F(Display, ShowsDebugTextsOfServices)
{
	// Some debug texts replace the player's display, others appear together with it.
	const struct
	{
		const TCHAR* Category;
		const TCHAR* Text;
		bool IsAlone;
	} cases[] = {{TEXT("Circuits"), TEXT("Circuit"), true}, {TEXT("Power"), TEXT("wires"), false},
		{TEXT("AkAudioSources"), TEXT("Hum"), true}, {TEXT("MapMarkers"), TEXT(""), true}};
	UAkAudioEvent* const hum = NewObject<UAkAudioEvent>(GetBody(Ann), TEXT("Hum"));
	hum->bEndless = true;
	UAkGameplayStatics::PostEventAtLocation(hum, FVector::ZeroVector, FRotator::ZeroRotator, GetBody(Ann));
	for (const auto& test : cases)
	{
		SCOPED_TRACE(FString(test.Category));
		GetHUD()->ShowDebug(test.Category);
		Bench.Step();
		FString all;
		for (const FCanvasText& text : GetHUD()->DebugCanvas->GetTexts())
		{
			all += text.Text + TEXT("\n");
		}
		EXPECT_TRUE(all.Contains(test.Text)) << all;
		EXPECT_EQ(!all.Contains(GetBody(Ann)->GetName() + TEXT(" at")), test.IsAlone) << all;
		GetHUD()->ShowDebug();
	}
}
