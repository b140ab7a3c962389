#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "ContentBench.h"
#include "Environment/QPWorldGridSubsystem.h"
#include "GameFramework/GameModeBase.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(WorldGrid, ElevationFollowsTheHighestBuilding)
{
	FTestWorld world({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))});
	const auto getElevation = [&](double x)
	{ return AQPWorldGridSubsystem::Get(world)->GetCellElevationFromWorldLocation(FVector(x, 1000, 0)); };
	const auto build = [&](const TCHAR* type, double height)
	{
		AQPBuildable* const building = AQPBuildableSubsystem::Get(world)->BeginSpawnBuildable(
			LoadClass<AQPBuildable>(nullptr, type), FTransform(FVector(1000, 1000, height)));
		building->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor")));
		building->FinishSpawning(building->GetActorTransform());
		return building;
	};
	EXPECT_EQ(getElevation(1000), 3000);
	AQPBuildable* const container = build(TEXT("/Game/Machines/Build_SmallContainer.Build_SmallContainer_C"), 4000);
	EXPECT_EQ(getElevation(1000), 6000);
	EXPECT_EQ(getElevation(6000), 3000) << "beside it";
	const TSubclassOf<AQPBuildable> floor = build(TEXT("/Game/Building/Build_HallFloor.Build_HallFloor_C"), 7000)->GetClass();
	EXPECT_EQ(getElevation(1000), 9000) << "buildings without an actor count, too";
	AQPLightweightBuildableSubsystem::Get(world)->RemoveByInstanceIndex(floor, 0);
	EXPECT_EQ(getElevation(1000), 6000);
	container->Destroy();
	EXPECT_EQ(getElevation(1000), 3000);

	// Neighbors of a cell in the middle of the world, and of the cell in its corner
	const AQPWorldGridSubsystem& grid = *AQPWorldGridSubsystem::Get(world);
	const FQPWorldGridCell* const here = grid.GetClosestCellToWorldLocation(FVector(1000, 1000, 0));
	EXPECT_EQ(grid.GetCellNeighbours(*here).Num(), 8);
	EXPECT_EQ(here->GetElevation(), 3000);
	const FQPWorldGridCell* const corner = grid.GetClosestCellToWorldLocation(FVector(1e6, -1e6, 0));
	EXPECT_TRUE(corner->Location.Equals(FVector(48750, -48750, 0)));
	EXPECT_EQ(grid.GetCellNeighbours(*corner).Num(), 3);
}

TEST(WorldGrid, LeavesOutBuildingsThatShouldNotModifyIt)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(
		TEXT("Mast.json"), R"({ "Build_Mast": { "parent": "Build_SmallContainer", "mShouldModifyWorldGrid": false } })");
	const FTestWorld world({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))});
	const auto build = [&](const TCHAR* type, double height)
	{ world->SpawnActor<AActor>(LoadClass<AActor>(nullptr, type), FVector(1000, 1000, height), FRotator::ZeroRotator); };
	build(TEXT("/Test/Build_Mast.Build_Mast_C"), 7000);
	build(TEXT("/Game/Machines/Build_SmallContainer.Build_SmallContainer_C"), 4000);
	EXPECT_EQ(AQPWorldGridSubsystem::Get(world)->GetCellElevationFromWorldLocation(FVector(1000, 1000, 0)), 6000);
}
