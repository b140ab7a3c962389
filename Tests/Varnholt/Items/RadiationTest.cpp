#include "Components/SceneComponent.h"
#include "ContentBench.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "Environment/QPRadiationSettings.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "ItemsGame.h"
#include "Math/RandomStream.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	class Radiation : public testing::Test
	{
	protected:
		Radiation()
		{
			UQPRadiationSettings* const settings = GetMutableDefault<UQPRadiationSettings>();
			settings->mMaxIntensity = 2.f;
			settings->mMinDistanceToSource = 1.f;
			settings->mMinRadiationThreshold = 0.5f;
			settings->mRadiationFalloffByDistance = 0.f;
			FTestWorld::FOptions options;
			options.GameMode = AItemsGameMode::StaticClass();
			World = MakeUnique<FTestWorld>(options);
			Subsystem = AQPRadioactivitySubsystem::Get(static_cast<UWorld*>(*World));
		}
		~Radiation() override
		{
			World.Reset();
			GetMutableDefault<UQPRadiationSettings>()->ReloadConfig();
		}

		TUniquePtr<FTestWorld> World;
		AQPRadioactivitySubsystem* Subsystem;
	};

	/** Emission that gives an intensity of 1 at a distance of 1 m. */
	constexpr float Unit = 4.f * UE_PI;
}

TEST_F(Radiation, EndsWhenItsSourceIsGarbageCollected)
{
	AActor* const rock = World->Spawn<AActor>();
	ATestReceiver* const receiver = World->Spawn<ATestReceiver>();
	Subsystem->SetEmitter(rock, nullptr, FVector(100, 0, 0), 2 * Unit, 7);
	World->Step();
	EXPECT_GT(receiver->Amount, 0.f);
	rock->MarkAsGarbage(); // the subsystem is not notified
	World->Step(1.f / 32, 48);
	receiver->Amount = 0.f;
	World->Step();
	EXPECT_EQ(receiver->Amount, 0.f);
}

TEST_F(Radiation, DependsOnAmountAndDistance)
{
	AActor* const rock = World->Spawn<AActor>();
	ATestReceiver* const receiver = World->Spawn<ATestReceiver>();
	struct FCase
	{
		float Decay;
		/** Distance in cm. */
		double Distance;
		float Amount;
	};
	const FCase cases[] = {
		{Unit, 100, 0.5f},
		{2 * Unit, 100, 1.f},
		{9 * Unit, 100, 1.f},
		{4 * Unit, 200, 0.5f},
		{Unit, 0, 0.5f},
		{Unit, 150, 0.f},
	};
	for (const FCase& item : cases)
	{
		Subsystem->SetEmitter(rock, nullptr, FVector(item.Distance, 0, 0), item.Decay, 7);
		receiver->Amount = 0.f;
		World->Step();
		EXPECT_NEAR(receiver->Amount, item.Amount, 1e-4f) << item.Decay << " at " << item.Distance;
	}

	// Two emitters add up. The direction points to the stronger one.
	Subsystem->SetEmitter(rock, nullptr, FVector(100, 0, 0), Unit, 7);
	Subsystem->SetEmitter(rock, nullptr, FVector(0, 200, 0), 2 * Unit, INDEX_NONE);
	World->Step();
	EXPECT_NEAR(receiver->Amount, 0.75f, 1e-4f);
	EXPECT_TRUE(receiver->Direction.Equals(FVector(100, 100, 0), 0.01)) << receiver->Direction;

	const int32 calls = receiver->Calls;
	receiver->IsExposed = false;
	World->Step();
	receiver->IsExposed = true;
	rock->Destroy();
	World->Step();
	EXPECT_EQ(receiver->Calls, calls);
	receiver->Destroy();
	World->Step();
}

TEST_F(Radiation, DisappearsAndReturnsWithStreamedLevels)
{
	const FContentFolder content(TEXT("/Glow/"));
	content.Write(TEXT("Glow.json"), R"({
		"Ground": { "type": "Map", "levels": { "/Glow/Cave": {} } },
		"Cave": { "type": "Map", "actors": { "Rock": { "class": "QPRadioactiveActor", "location": [100, 0, 0], "mRadioactiveDecay": 12.566 } } }
	})");
	FTestWorld world({.Map = TEXT("/Glow/Ground"), .GameMode = AItemsGameMode::StaticClass()});
	ATestReceiver* const receiver = world.Spawn<ATestReceiver>();
	ULevelStreaming& cave = *world->GetStreamingLevels()[0];
	cave.SetShouldBeLoaded(true);
	const auto measure = [&](bool isVisible)
	{
		cave.SetShouldBeVisible(isVisible);
		world.Step();
		receiver->Amount = 0.f;
		world.Step();
		return receiver->Amount;
	};
	EXPECT_NEAR(measure(true), 0.5f, 1e-3f);
	// The items in a chest of that level disappear with it. Less radiation would be below the threshold.
	AActor* const rock = FindObject<AActor>(cave.GetLoadedLevel(), TEXT("Rock"));
	UQPInventoryLibrary::CreateInventoryComponent(rock, TEXT("Chest"))
		->AddStack(FInventoryStack(20, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_GlowOre"))));
	const float both = measure(true);
	EXPECT_GT(both, 0.9f);
	EXPECT_EQ(measure(false), 0.f);
	EXPECT_NEAR(measure(true), both, 1e-3f);
}

TEST_F(Radiation, DecreasesWhileAPickupIsEmptied)
{
	const TSubclassOf<UQPItemDescriptor> ore = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_GlowOre"));
	ATestReceiver* const receiver = World->Spawn<ATestReceiver>();
	AQPItemPickup* const pickup = AQPItemPickup_Spawnable::CreateItemDrop(
		static_cast<UWorld*>(*World), FInventoryStack(20, ore), FVector(100, 0, 0), FRotator::ZeroRotator);
	World->Step();
	const float whole = receiver->Amount;
	EXPECT_GT(whole, 0.f);
	pickup->EatenByCreature(10);
	World->Step();
	EXPECT_NEAR(receiver->Amount, whole / 2, 1e-4f);
	pickup->ClearPickup();
	const int32 calls = receiver->Calls;
	World->Step();
	EXPECT_EQ(receiver->Calls, calls);
}

TEST_F(Radiation, AddsUpTheSameFromManySources)
{
	// Sources all over a square kilometer. A third of them move, a third are removed, and some change.
	GetMutableDefault<UQPRadiationSettings>()->mRadiationFalloffByDistance = 0.05f;
	GetMutableDefault<UQPRadiationSettings>()->mMinRadiationThreshold = 0.01f;
	GetMutableDefault<UQPRadiationSettings>()->mMaxIntensity = 100.f;
	FTestWorld world({.GameMode = AItemsGameMode::StaticClass()});
	AQPRadioactivitySubsystem& subsystem = *AQPRadioactivitySubsystem::Get(static_cast<UWorld*>(world));
	const FRandomStream random(7);
	const auto draw = [&random] { return FVector(random.FRandRange(-50000., 50000.), random.FRandRange(-50000., 50000.), 0); };
	struct FEmitter
	{
		AActor* Owner;
		FVector Place;
		float Decay;
	};
	TArray<FEmitter> emitters;
	for (int32 index = 0; index < 900; ++index)
	{
		FEmitter& emitter = emitters.Add_GetRef({world.Spawn<AActor>(), draw(), random.FRandRange(1.f, 500.f)});
		if (index % 3 == 0)
		{
			USceneComponent* const root = NewObject<USceneComponent>(emitter.Owner);
			emitter.Owner->SetRootComponent(root);
			root->SetMobility(EComponentMobility::Movable);
			subsystem.SetEmitter(emitter.Owner, root, FVector::ZeroVector, emitter.Decay, 1);
			emitter.Owner->SetActorLocation(emitter.Place);
		}
		else
		{
			subsystem.SetEmitter(emitter.Owner, nullptr, draw(), emitter.Decay, 1);
			subsystem.SetEmitter(emitter.Owner, nullptr, emitter.Place, emitter.Decay, 1);
		}
	}
	world.Step();
	for (int32 index = emitters.Num() - 1; index >= 0; --index)
	{
		if (index % 3 == 1)
		{
			emitters[index].Owner->Destroy();
			emitters.RemoveAt(index);
		}
		else if (index % 3 == 0)
		{
			emitters[index].Place = draw();
			emitters[index].Owner->SetActorLocation(emitters[index].Place);
		}
	}
	for (int32 count = 0; count < 20; ++count)
	{
		ATestReceiver* const receiver = world.Spawn<ATestReceiver>(draw());
		float expected = 0.f;
		for (const FEmitter& emitter : emitters)
		{
			const float distance = FMath::Max(float(FVector::Dist(emitter.Place, receiver->GetActorLocation())) / 100, 1.f);
			expected += AQPRadioactivitySubsystem::calculateIntensity(1, emitter.Decay, distance, 0.05f);
		}
		world.Step();
		EXPECT_NEAR(receiver->Amount * 100, expected > 0.01f ? expected : 0.f, expected * 0.001f);
	}
}
