#include "Buildables/QPBuildable.h"
#include "ContentBench.h"
#include "Equipment/QPDestructibleActor.h"
#include "HologramBench.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPFactoryBuildingHologram.h"
#include "Mangle.h"
#include "Storage/QPCentralStorageSubsystem.h"

#include <gtest/gtest.h>

static const TCHAR* const FloorRecipe = TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C");

static bool IsRefusedFor(const AQPHologram& hologram, UClass* reason)
{
	TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
	hologram.GetConstructDisqualifiers(reasons);
	return reasons.Contains(TSubclassOf<UQPConstructDisqualifier>(reason));
}

TEST(Hologram, BuildsWhereAnotherOneStoodFromItsMessage)
{
	FHologramBench bench;
	AQPHologram* const players = bench.Hold(FloorRecipe);
	ASSERT_TRUE(players);
	players->SetScrollRotateValue(30);
	bench.AimAt(*players, FVector(1234, 500, 0));
	EXPECT_TRUE(IsRefusedFor(*players, UQPCDUnaffordable::StaticClass()));

	// The central storage pays for all players, too. The last item of each kind stays in the pockets.
	AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(bench.World);
	for (const FItemAmount& item : UQPRecipe::GetIngredients(players->GetRecipe()))
	{
		for (int32 count = 0; count < item.Amount; ++count)
		{
			bench.Inventory->AddStack(FInventoryStack(1, item.ItemClass));
			const int32 slot = bench.Inventory->GetFirstIndexWithItem();
			EXPECT_TRUE(count == item.Amount - 1 ||
						storage->UploadItemFromInventoryToCentralStorage(bench.Inventory, slot, item.ItemClass));
		}
	}
	bench.AimAt(*players, FVector(1234, 500, 0));
	EXPECT_FALSE(IsRefusedFor(*players, UQPCDUnaffordable::StaticClass()));

	AQPHologram* const servers = bench.Read(FHologramBench::Write(*players), players->GetRecipe());
	ASSERT_TRUE(servers);
	TArray<AActor*> children;
	const AQPBuildable* const floor = Cast<AQPBuildable>(servers->Construct(children, FNetConstructionID()));
	ASSERT_TRUE(floor);
	EXPECT_TRUE(floor->GetActorLocation().Equals(players->GetActorLocation()));
	EXPECT_NEAR(floor->GetActorRotation().Yaw, 30, 0.01);
	EXPECT_EQ(floor->GetBuiltWithRecipe(), players->GetRecipe());
}

TEST(Hologram, SurvivesMangledMessages)
{
	FHologramBench bench;
	AQPHologram* const players = bench.Hold(FloorRecipe);
	bench.AimAt(*players, FVector(1234, 500, 0));
	ReadMangled(FHologramBench::Write(*players),
		[&](const TArray<uint8>& mangled)
		{
			if (AQPHologram* const servers = bench.Read(mangled, players->GetRecipe()))
			{
				servers->Destroy();
			}
		});
}

TEST(Hologram, TurnsInStepsAndIsNudgedNoFartherThanAllowed)
{
	FHologramBench bench;
	AQPHologram* const hologram = bench.Hold(FloorRecipe);
	ASSERT_TRUE(hologram);
	const struct
	{
		int32 Before, Delta, Step, After;
	} turns[] = {{30, 1, 45, 90}, {22, 1, 45, 45}, {-10, 1, 45, 45}, {180, 1, 10, -170}, {170, 1, 10, 180}, {-180, -1, 10, 170}};
	for (const auto& turn : turns)
	{
		hologram->SetScrollRotateValue(turn.Before);
		hologram->ScrollRotate(turn.Delta, turn.Step);
		EXPECT_EQ(hologram->GetScrollRotateValue(), turn.After) << turn.Before;
	}

	bench.AimAt(*hologram, FVector::ZeroVector);
	hologram->LockHologramPosition(true);
	for (int32 step = 0; step < 8; ++step)
	{
		EXPECT_EQ(hologram->AddNudgeOffset(FVector(0, 0, 100)), ENudgeFailReason::NFR_Success);
	}
	EXPECT_EQ(hologram->AddNudgeOffset(FVector(0, 0, 100)), ENudgeFailReason::NFR_ExceedMaxDistance);
	EXPECT_EQ(hologram->GetNudgeOffset().Z, 800);
	bench.AimAt(*hologram, FVector::ZeroVector);
	const int32 turn = hologram->GetScrollRotateValue();
	hologram->Scroll(1);
	EXPECT_EQ(hologram->GetScrollRotateValue(), turn) << "a locked preview does not turn";
	hologram->SetSnapToGuideLines(true);
	EXPECT_EQ(hologram->AddNudgeOffset(FVector(0, 0, -50)), ENudgeFailReason::NFR_Success);
	EXPECT_EQ(hologram->GetNudgeOffset().Z, 750);
	hologram->SetHologramNudgeLocation();
	EXPECT_EQ(hologram->GetActorLocation().Z, 750);
	hologram->LockHologramPosition(false);
	hologram->LockHologramPosition(true);
	EXPECT_EQ(hologram->GetNudgeOffset(), FVector::ZeroVector) << "it is held where it is now";
}

TEST(Hologram, DrawsNoRowThroughWhatStandsInTheWay)
{
	constexpr int32 Distance = 8;
	FHologramBench bench;
	const FVector start(0, 0, 5000);
	for (const FIntVector& way : {FIntVector(1, 0, 0), {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}})
	{
		const FVector step = FVector(way.X, way.Y, way.Z) * FVector(800, 800, 100);
		AQPFactoryBuildingHologram* const floor = Cast<AQPFactoryBuildingHologram>(bench.Hold(FloorRecipe));
		ASSERT_TRUE(floor);
		AQPBuildable* const smelter = bench.Build(
			TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C"), FTransform(start + step * Distance));
		bench.AimAt(*floor, start);
		for (const int32 pieces : {1, Distance, Distance + 1})
		{
			floor->SetZoopAmount(way * pieces);
			floor->ResetConstructDisqualifiers();
			floor->ValidatePlacementAndCost(bench.Inventory);
			EXPECT_EQ(IsRefusedFor(*floor, UQPCDEncroachingClearance::StaticClass()), pieces >= Distance) << step * pieces;
		}
		smelter->Destroy();
		floor->Destroy();
	}
}

TEST(Hologram, IsRefusedWhereAFenceStandsUntilThatBreaks)
{
	FHologramBench bench;
	AQPHologram* const smelter = bench.Hold(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C"));
	AQPDestructibleActor* const fence = bench.World->SpawnActor<AQPDestructibleActor>(
		LoadClass<AQPDestructibleActor>(nullptr, TEXT("/Game/World/Fence_Old.Fence_Old_C")), FVector(1000, 0, 0),
		FRotator::ZeroRotator);
	bench.AimAt(*smelter, FVector(1000, 0, 0));
	EXPECT_TRUE(IsRefusedFor(*smelter, UQPCDInvalidPlacement::StaticClass()));
	fence->Fracture(FVector::ZeroVector, 1000);
	bench.AimAt(*smelter, FVector(1000, 0, 0));
	EXPECT_FALSE(IsRefusedFor(*smelter, UQPCDInvalidPlacement::StaticClass()));
}

TEST(Hologram, ShowsWhatPlayersBuildTheirGridOf)
{
	FHologramBench bench;
	for (const TCHAR* const building : {TEXT("LowPole"), TEXT("PowerSwitch"), TEXT("PrioritySwitch"), TEXT("WoodBurner"),
			 TEXT("Battery"), TEXT("SmallSmelter"), TEXT("TwoBeltPress")})
	{
		const FString recipe = FString::Printf(TEXT("/Game/Recipes/Recipe_Build%s.Recipe_Build%s_C"), building, building);
		AQPHologram* const hologram = bench.Hold(*recipe);
		ASSERT_TRUE(hologram) << testing::PrintToString(recipe);
		bench.AimAt(*hologram, FVector(1000, 0, 0));
		TArray<AActor*> children;
		EXPECT_TRUE(hologram->Construct(children, FNetConstructionID())) << testing::PrintToString(recipe);
	}
}

TEST(Hologram, GoesOntoPointsThatFitAndScrollsThroughItsOwn)
{
	const FContentFolder folder(TEXT("/HologramTests/"));
	folder.Write(TEXT("Shelf.json"), R"({
		"Point_Hook": { "parent": "QPAttachmentPointType" },
		"Build_Rack": {
			"parent": "QPBuildable",
			"components": {
				"Near": { "class": "QPAttachmentPointComponent", "mType": "Point_Hook", "RelativeLocation": [100, 0, 200] },
				"Far": { "class": "QPAttachmentPointComponent", "mType": "Point_Hook", "RelativeLocation": [100, 800, 200] }
			}
		},
		"Build_Shelf": {
			"parent": "QPBuildable",
			"mHologramClass": "QPBuildableHologram",
			"components": {
				"Back": { "class": "QPAttachmentPointComponent", "mType": "Point_Hook", "RelativeLocation": [-50, 0, 0], "RelativeRotation": { "Yaw": 180 } },
				"End": { "class": "QPAttachmentPointComponent", "mType": "Point_Hook", "RelativeLocation": [0, 30, 0], "RelativeRotation": { "Yaw": 90 } }
			}
		},
		"Desc_Shelf": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_Shelf" },
		"Recipe_Shelf": { "parent": "QPRecipe", "mProducedIn": ["QPBuildGun"], "mProduct": [{ "ItemClass": "Desc_Shelf", "Amount": 1 }] }
	})");
	FHologramBench bench;
	AQPBuildable* const rack = bench.World->SpawnActor<AQPBuildable>(
		LoadClass<AQPBuildable>(nullptr, TEXT("/HologramTests/Build_Rack.Build_Rack_C")), FTransform(FVector(1000, 0, 0)));
	AQPHologram* const shelf = bench.Hold(TEXT("/HologramTests/Recipe_Shelf.Recipe_Shelf_C"));
	ASSERT_TRUE(rack && shelf);

	// The shelf stands with its back to the rack.
	bench.AimAt(*shelf, FVector(1100, 50, 150), rack);
	EXPECT_TRUE(shelf->GetActorLocation().Equals(FVector(1150, 0, 200), 0.1))
		<< testing::PrintToString(shelf->GetActorLocation().ToString());
	EXPECT_TRUE(shelf->CanConstruct());
	shelf->Scroll(1);
	bench.AimAt(*shelf, FVector(1100, 50, 150), rack);
	EXPECT_TRUE(shelf->GetActorLocation().Equals(FVector(1130, 0, 200), 0.1))
		<< testing::PrintToString(shelf->GetActorLocation().ToString());
	shelf->Scroll(-3);
	bench.AimAt(*shelf, FVector(1100, 750, 150), rack);
	EXPECT_TRUE(shelf->GetActorLocation().Equals(FVector(1150, 800, 200), 0.1))
		<< testing::PrintToString(shelf->GetActorLocation().ToString());
}
