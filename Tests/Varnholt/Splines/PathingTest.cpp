#include "Components/BoxComponent.h"
#include "Holograms/QPHologram.h"
#include "Splines/HologramPathing.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(HologramPathing, AvoidsObstaclesWithFewCorners)
{
	FTestWorld world;
	AActor* const wall = world.Spawn<AActor>();
	UBoxComponent* const box = NewObject<UBoxComponent>(wall);
	box->SetBoxExtent(FVector(60, 400, 4000));
	box->SetCollisionProfileName(TEXT("BlockAll"));
	wall->SetRootComponent(box);
	box->SetWorldLocation(FVector(1000, 0, 0));
	box->RegisterComponent();

	AQPHologram* const hologram = world.SpawnDeferred<AQPHologram>();
	const FVector start(0, 0, 0);
	const FVector end(2000, 0, 0);
	// The path starts along X.
	FHologramPathingGrid grid(FVector::BackwardVector, FVector::RightVector, start, end, hologram);
	grid.InitializeGridPoints();
	grid.CalculateGridNodeCollision();
	TArray<FHologramAStarNode> path;
	ASSERT_EQ(grid.GetHologramPath(start, end, FVector::BackwardVector, path), EHologramGraphAStarResult::SearchSuccess);
	ASSERT_GT(path.Num(), 20);
	EXPECT_TRUE(path[0].PathPoint->WorldLocation.Equals(start));
	EXPECT_TRUE(path.Last().PathPoint->WorldLocation.Equals(end));
	int32 numCorners = 0;
	for (int32 index = 1; index < path.Num(); ++index)
	{
		const FVector step = path[index].PathPoint->WorldLocation - path[index - 1].PathPoint->WorldLocation;
		EXPECT_NEAR(step.Size(), 100, 0.1);
		EXPECT_FALSE(path[index].PathPoint->bBlocked);
		if (index > 1)
		{
			const FVector last = path[index - 1].PathPoint->WorldLocation - path[index - 2].PathPoint->WorldLocation;
			numCorners += step.Equals(last, 0.1) ? 0 : 1;
		}
	}
	EXPECT_LE(numCorners, 4);

	// There is no path out of a closed room.
	box->SetBoxExtent(FVector(60, 4000, 4000));
	grid.InitializeGridPoints();
	grid.CalculateGridNodeCollision();
	path.Empty();
	EXPECT_EQ(grid.GetHologramPath(start, end, FVector::BackwardVector, path), EHologramGraphAStarResult::GoalUnreachable);
	EXPECT_TRUE(path.IsEmpty());
	hologram->Destroy();
}
