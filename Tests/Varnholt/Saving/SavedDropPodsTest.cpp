#include "CampBuilder.h"
#include "Character/QPCharacterPlayer.h"
#include "ContentBench.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "Environment/QPDropPod.h"
#include "Environment/QPScannableSubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "Math/RandomStream.h"
#include "Power/QPBuildableWire.h"
#include "SavedGame.h"
#include "TestPlayer.h"

#include <gtest/gtest.h>

namespace
{
	/** One capsule beside the road, and two in a bay. The bay is a level that is loaded and unloaded. */
	struct FCoast : FContentFolder
	{
		FCoast() : FContentFolder(TEXT("/Saved/"))
		{
			Write(TEXT("Coast.json"), R"({
				"Coast": { "type": "Map", "levels": { "/Saved/Bay": {} },
					"actors": { "Capsule": { "class": "Capsule_ForPower" } } },
				"Bay": { "type": "Map", "actors": {
					"Capsule": { "class": "Capsule_ForPower", "location": [1000, 0, 0] },
					"Capsule2": { "class": "Capsule_ForPower", "location": [2000, 0, 0] }
				} }
			})");
		}
	};

	class FCoastWorld : public FSavedWorld
	{
	public:
		explicit FCoastWorld(const FString& options = FString()) : FSavedWorld(TEXT("/Saved/Coast"), options) {}

		void SetBay(bool isLoaded, bool isVisible)
		{
			ULevelStreaming& bay = *(*this)->GetStreamingLevels()[0];
			bay.SetShouldBeLoaded(isLoaded);
			bay.SetShouldBeVisible(isVisible);
			Step();
		}
		TArray<AQPDropPod*> FindCapsules() const
		{
			TArray<AQPDropPod*> capsules;
			for (AQPDropPod* const capsule : TActorRange<AQPDropPod>(*this))
			{
				capsules.Add(capsule);
			}
			return capsules;
		}
		static FString GetPlace(const AQPDropPod* capsule) { return capsule->GetActorLocation().ToString(); }
		/** Connects each capsule to a power line. */
		void Power()
		{
			const FCampBuilder camp(*this, FTransform::Identity);
			auto* const burner = camp.Build<AQPBuildableGeneratorFuel>(TEXT("Power"), TEXT("Build_OilBurner"), {0, 500, 0});
			burner->GetFuelInventory()->AddStack(
				FInventoryStack(50000, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_LiquidFuel"))));
			const AActor* const pole = camp.Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), {500, 500, 0});
			camp.AddWires(pole, {burner});
			for (const AQPDropPod* const capsule : FindCapsules())
			{
				camp.AddWires(pole, {capsule});
			}
		}
	};
}

TEST(SavedDropPods, StayLootedAndKeepTheirPowerThroughStreamingAndSavesInAnyOrder)
{
	const FCoast coast;
	for (int32 seed = 0; seed < 5; ++seed)
	{
		SCOPED_TRACE(seed);
		FRandomStream random(seed);
		TUniquePtr<FCoastWorld> world = MakeUnique<FCoastWorld>();
		world->SetBay(true, true);
		ASSERT_EQ(world->FindCapsules().Num(), 3);
		world->Power();
		TSet<FString> looted;
		for (int32 step = 0; step < 12; ++step)
		{
			const int32 what = random.RandHelper(6);
			const TArray<AQPDropPod*> capsules = world->FindCapsules();
			if (what == 0)
			{
				AQPDropPod* const capsule = capsules[random.RandHelper(capsules.Num())];
				capsule->GetLootInventory()->AddStack(
					FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Progression/Desc_DataDisk"))));
				capsule->GetLootInventory()->Empty();
				looted.Add(FCoastWorld::GetPlace(capsule));
				world->Step();
			}
			else if (what < 5)
			{
				world->SetBay(what != 2, what >= 3);
			}
			else
			{
				world->Save(TEXT("Coast"));
				world.Reset();
				world = MakeUnique<FCoastWorld>(TEXT("?loadgame=Coast"));
			}
			const AQPScannableSubsystem* const scannable = AQPScannableSubsystem::Get(*world);
			ASSERT_EQ(scannable->GetAvailableDropPods().Num(), 3);
			for (const FWorldScannableData& known : scannable->GetAvailableDropPods())
			{
				EXPECT_EQ(scannable->HasDropPodBeenLooted(known.ActorGuid), looted.Contains(known.ActorLocation.ToString()));
			}
			for (const AQPDropPod* const capsule : world->FindCapsules())
			{
				EXPECT_EQ(capsule->HasBeenLooted(), looted.Contains(FCoastWorld::GetPlace(capsule)));
				EXPECT_TRUE(world->StepUntil([&] { return capsule->GetHasPower(); }))
					<< FCoastWorld::GetPlace(capsule) << " in step " << step << " after " << what;
			}
			if (HasFailure())
			{
				return;
			}
		}
	}
}

TEST(SavedDropPods, DismantlingRemovesTheirPowerLines)
{
	const FCoast coast;
	FCoastWorld world;
	world.SetBay(true, true);
	world.Power();
	const auto countLines = [&world]
	{
		int32 count = 0;
		for (const AQPBuildableWire* const wire : TActorRange<AQPBuildableWire>(world))
		{
			count += !wire->GetIsDismantled();
		}
		return count;
	};
	const int32 numLines = countLines();
	world.FindCapsules()[0]->Dismantle();
	EXPECT_EQ(countLines(), numLines - 1);
}

TEST(SavedDropPods, StayOpenWithWhatIsInThem)
{
	const FCoast coast;
	{
		FCoastWorld world;
		const FTestPlayer ann(world, {.Options = TEXT("?Name=Ann")});
		world.Power();
		AQPDropPod* const capsule = world.FindCapsules()[0];
		EXPECT_TRUE(world.StepUntil([&] { return capsule->GetHasPower(); }));
		EXPECT_TRUE(capsule->OpenDropPod(ann->GetPawn<AQPCharacterPlayer>()));
		world.Save(TEXT("Open"));
	}
	const FCoastWorld world(TEXT("?loadgame=Open"));
	const AQPDropPod* const capsule = world.FindCapsules()[0];
	EXPECT_TRUE(capsule->HasBeenOpened());
	EXPECT_FALSE(capsule->GetLootInventory()->IsEmpty());
}
