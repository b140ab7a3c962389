#include "AkAudioDevice.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "Async/TaskGraphInterfaces.h"
#include "Components/BoxComponent.h"
#include "Components/BrushComponent.h"
#include "Content/ContentClassBuilder.h"
#include "Engine/InstancedStaticMesh.h"
#include "EngineUtils.h"
#include "Environment/QPAmbientVolume.h"
#include "Environment/QPAudioMeteringSubsystem.h"
#include "Environment/QPCliffActor.h"
#include "Environment/QPRiver.h"
#include "Environment/QPWaterAudio.h"
#include "Environment/QPWaterVolume.h"
#include "FactoryTick/QPSignificanceManager.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GrassInstancedStaticMeshComponent.h"
#include "MovingPlayers.h"
#include "Particles/ParticleSystemComponent.h"
#include "PhysicsEngine/BodySetup.h"
#include "SampleContent.h"
#include "TestPlayer.h"
#include "TestWorld.h"

// Waters, and other things that exist only near players

using Waters = FMovingPlayersTest;

TEST_F(Waters, CarrySwimmersDownstream)
{
	// The river begins at the surface of a lake that is 10 m deep.
	const FVector spring(6000, 0, 1000);
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann->GetWorld(), Ben->GetWorld()})
	{
		FActorSpawnParameters parameters;
		parameters.bDeferConstruction = true;
		const FVector middle(3000, 0, 500);
		AQPWaterVolume* const water =
			world->SpawnActor<AQPWaterVolume>(LoadSample<AActor>(TEXT("World/Lake")), middle, FRotator::ZeroRotator, parameters);
		UBodySetup* const shape = NewObject<UBodySetup>(water);
		FKBoxElem& box = shape->AggGeom.BoxElems.AddDefaulted_GetRef();
		box.X = 10000;
		box.Y = 4000;
		box.Z = 1000;
		water->GetBrushComponent()->BrushBodySetup = shape;
		water->GetBrushComponent()->ReregisterComponent();
		water->FinishSpawning(FTransform(middle));
		world->SpawnActor<AQPRiver>(LoadSample<AActor>(TEXT("World/Brook")), spring, FRotator::ZeroRotator);
	}
	OnServer->SetActorLocation(spring - FVector(500, 200, 100));
	Bench.Step(16);
	ASSERT_TRUE(OnServer->GetQPMovementComponent()->IsSwimming());
	Bench.Network.SetConditions({.Delay = 0.1f, .Loss = 0.03f});
	Bench.Step(16);
	Corrections = 0;
	const FVector start = OnServer->GetActorLocation();
	Go(2, FVector::ZeroVector);
	EXPECT_LT(OnServer->GetActorLocation().X, start.X - 100) << "downstream";
	EXPECT_EQ(Corrections, 0) << "her own machine knows the current";

	OnServer->SetActorLocation(FVector(3000, 1500, 1500));
	ASSERT_TRUE(Bench.StepUntil([&] { return OnServer->GetQPMovementComponent()->IsFalling(); }));
	const auto isHeard = []
	{
		return FAkAudioDevice::Get()->GetRecords().ContainsByPredicate(
			[](const FAkRecord& record) { return record.Name.ToString().EndsWith(TEXT("Splash")); });
	};
	EXPECT_TRUE(Bench.StepUntil(isHeard)) << "falls into the lake";
}

namespace
{
	/** Returns the sounds since the last call, in their order. */
	FString Listen()
	{
		FString names;
		for (const FAkRecord& record : FAkAudioDevice::Get()->GetRecords())
		{
			names += record.Kind == FAkRecord::EKind::Event ? record.Name.ToString() + TEXT(" ") : FString();
		}
		FAkAudioDevice::Get()->ClearRecords();
		return names;
	}
}

TEST_F(Waters, SplashSoundDependsOnTheFallingSpeed)
{
	AQPWaterVolume* const water = Bench.Server->SpawnActor<AQPWaterVolume>(
		LoadSample<AActor>(TEXT("World/Lake")), FVector::ZeroVector, FRotator::ZeroRotator);
	ASSERT_TRUE(water->GetAudioSettings());
	const struct
	{
		double Speed;
		const TCHAR* Sound;
	} falls[] = {{50, nullptr}, {100, TEXT("Sound_SoftSplash")}, {-700, TEXT("Sound_Splash")}, {-1500, TEXT("Sound_HardSplash")}};
	for (const auto& [speed, sound] : falls)
	{
		OnServer->GetQPMovementComponent()->Velocity = FVector(0, 0, speed);
		OnServer->GetRootComponent()->ComponentVelocity = FVector(0, 0, speed);
		const UAkAudioEvent* const heard = water->GetAudioSettings()->GetImpactEvent(OnServer);
		EXPECT_EQ(heard ? heard->GetName() : FString(), sound ? FString(sound) : FString()) << speed;
	}
}

TEST(AmbientEffects, SoundsAreHeardOnlyNearby)
{
	FTestWorld world({.Map = TEXT("Camp"), .GameInstance = UQPGameInstance::StaticClass()});
	const AQPAmbientVolume* hum = nullptr;
	for (const AQPAmbientVolume* const volume : TActorRange<AQPAmbientVolume>(world))
	{
		hum = volume;
	}
	ASSERT_TRUE(hum);
	FTestPlayer ann(world);
	const auto goTo = [&](const FVector& offset)
	{
		const FTransform place(hum->GetActorLocation() + offset);
		UQPBlueprintFunctionLibrary::GetSignificanceManager(world)->Update(MakeArrayView(&place, 1));
		ann.LookFrom(place.GetLocation(), FRotator::ZeroRotator);
		world.Step(1.f / 64, 2);
		return Listen();
	};
	goTo(FVector(0, 10000, 0));
	const struct
	{
		const char* Where;
		double Y;
		const TCHAR* Sounds;
		float Echo;
	} steps[] = {
		{"beyond its reach", 1900, TEXT(""), 0},
		{"near", 1700, TEXT("Sound_Hum "), 0},
		{"inside", 100, TEXT("Sound_HumInside "), 0.7f},
		{"outside again", 1000, TEXT("Sound_HumInsideEnds "), 0},
		{"carried away at once", 10000, TEXT("Sound_HumEnds "), 0},
	};
	const UAkComponent* const source = hum->GetAudioComponent();
	for (const auto& [where, y, sounds, echo] : steps)
	{
		EXPECT_EQ(goTo(FVector(0, y, 0)), sounds) << where;
		EXPECT_EQ(FAkAudioDevice::Get()->GetParameter(TEXT("Param_Cave"), source).Get(0), echo) << where;
		EXPECT_TRUE(y != 1700 || source->GetComponentLocation().Y > hum->GetActorLocation().Y + 100) << "from the nearest place";
	}
}

TEST(AmbientEffects, GasRocksHissAndSmokeOnlyNearPlayers)
{
	FTestWorld world({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
	const AActor* const rock = world->SpawnActor(LoadSample<AActor>(TEXT("World/Gas_Rock")));
	for (const double distance : {0., 100'000., 0.})
	{
		const FTransform place(FVector(distance, 0, 0));
		UQPBlueprintFunctionLibrary::GetSignificanceManager(world)->Update(MakeArrayView(&place, 1));
		world.Step();
		const bool isNear = distance == 0;
		EXPECT_EQ(rock->FindComponentByClass<UAkComponent>()->HasActiveEvents(), isNear);
		EXPECT_EQ(rock->FindComponentByClass<UParticleSystemComponent>()->IsActive(), isNear);
	}
}

TEST(AmbientEffects, WaterReportsWhenTheCameraDivesOrSurfaces)
{
	FTestWorld world({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
	FString news;
	FContentClassBuilder(TEXT("/Game/Test/Sounds_Pool"), UQPWaterAudio::StaticClass())
		.Override(TEXT("OnCameraEnteredWater"),
			[&news](UQPWaterAudio*, AQPWaterVolume*, const FVector&, AQPPlayerController*) { news += TEXT("down "); })
		.Override(TEXT("OnCameraExitedWater"),
			[&news](UQPWaterAudio*, AQPWaterVolume*, const FVector&, AQPPlayerController*) { news += TEXT("up "); })
		.Declare();
	UClass* const type = FContentClassBuilder(TEXT("/Game/Test/Pool"), LoadSample<AActor>(TEXT("World/CoveredPond")))
							 .Value(TEXT("mWaterAudio"), TEXT("/Game/Test/Sounds_Pool"))
							 .Load();
	const FVector middle(0, 0, 5000);
	world->SpawnActor<AQPWaterVolume>(type, middle, FRotator::ZeroRotator);
	FTestPlayer ann(world);
	const auto goTo = [&](double x)
	{
		const FTransform place(middle + FVector(x, 0, 0));
		UQPBlueprintFunctionLibrary::GetSignificanceManager(world)->Update(MakeArrayView(&place, 1));
		ann.LookFrom(place.GetLocation(), FRotator::ZeroRotator);
		world.Step(1.f / 64, 2);
		return Exchange(news, FString());
	};
	EXPECT_EQ(goTo(0), TEXT("down "));
	EXPECT_EQ(goTo(800), TEXT("up "));
	EXPECT_EQ(goTo(0), TEXT("down "));
	EXPECT_EQ(goTo(100'000), TEXT("up ")) << "carried away at once";
}

TEST(SoundBuses, ReportTheirVolumeToListeners)
{
	const FTestWorld world({.GameInstance = UQPGameInstance::StaticClass()});
	UQPAudioMeteringSubsystem* const buses = world.GetGameInstance().GetSubsystem<UQPAudioMeteringSubsystem>();
	UQPAudioBusMonitor* const voices = buses->GetAudioBusMonitor(TEXT("Voices"));
	EXPECT_EQ(buses->GetAudioBusMonitor(TEXT("Voices")), voices);
	TArray<float> heard;
	voices->OnBusMeteringInfoUpdateNative.AddLambda([&heard](const FAkBusMeteringInfo& info) { heard.Add(info.Peak); });
	FAkAudioDevice::Get()->PushBusMetering(TEXT("Voices"), {.Peak = 0.1f});
	voices->SetMeteringFlags(EAkMeteringFlags::Peak);
	FAkAudioDevice::Get()->PushBusMetering(TEXT("Voices"), {.Peak = 0.5f});
	FAkAudioDevice::Get()->PushBusMetering(TEXT("Music"), {.Peak = 0.9f});
	EXPECT_EQ(heard, TArray<float>{0.5f}) << "only what was asked for";
}

TEST(Cliffs, GrowTheSamePlantsEachTimeAPlayerComesNear)
{
	FTestWorld world;
	AQPCliffActor* const cliff =
		world->SpawnActor<AQPCliffActor>(LoadSample<AActor>(TEXT("World/Cliff")), FVector(100, 200, 300), FRotator(0, 30, 0));
	const auto getPlants = [&]
	{
		TArray<FVector> places;
		cliff->ForEachComponent<UGrassInstancedStaticMeshComponent>(false,
			[&](const UGrassInstancedStaticMeshComponent* component)
			{
				for (int32 index = 0; component->PerInstanceRenderData && index < component->GetNumRenderInstances(); ++index)
				{
					places.Add(FVector(component->PerInstanceRenderData->InstanceBuffer.GetInstanceTransform(index).GetOrigin()));
				}
			});
		return places;
	};
	const auto goTo = [&](double x)
	{
		const FTransform place(FVector(x, 0, 0));
		UQPBlueprintFunctionLibrary::GetSignificanceManager(world)->Update(MakeArrayView(&place, 1));
	};
	goTo(0);
	const auto wait = [&]
	{
		WaitForBackgroundTasks();
		world.Step(0.5f, 4);
		return getPlants();
	};
	const TArray<FVector> plants = wait();
	ASSERT_FALSE(plants.IsEmpty());
	const FBox cliffBox = cliff->GetComponentsBoundingBox(true).ExpandBy(10);
	EXPECT_FALSE(plants.ContainsByPredicate([&](const FVector& plant) { return !cliffBox.IsInside(plant); }));
	goTo(100'000);
	EXPECT_TRUE(getPlants().IsEmpty());
	// A player who leaves before the plants are ready finds none. Returning players find the same plants.
	goTo(0);
	goTo(100'000);
	EXPECT_TRUE(wait().IsEmpty());
	goTo(0);
	EXPECT_EQ(wait(), plants);
}
