#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Holograms/QPFactoryBuildingHologram.h"
#include "StructuresBench.h"

// Rows, stacks and areas of floors and walls

TEST(Rows, FillTheDraggedAreaWithWalls)
{
	FHologramBench bench;
	TArray<AActor*> built;
	AQPFactoryBuildingHologram* const wall = Cast<AQPFactoryBuildingHologram>(bench.Hold(*GetRecipe(TEXT("HallWall"))));
	ASSERT_TRUE(wall);
	EXPECT_FALSE(wall->DoMultiStepPlacement(false));
	for (const int32 side : {1, -1})
	{
		const FVector first(side * 5000, 0, 0);
		wall->SetActorLocation(first);
		wall->SetZoopAmount(FIntVector(0, side, side));
		wall->Construct(built, FNetConstructionID());
		const auto walls = AQPLightweightBuildableSubsystem::Get(bench.World)->GetRecords(wall->GetBuildClass().Get());
		for (const FVector& place :
			{FVector(0, 0, 0), FVector(0, side * 800, 0), FVector(0, 0, side * 400), FVector(0, side * 800, side * 400)})
		{
			EXPECT_TRUE(walls.ContainsByPredicate([&](const FRuntimeBuildableInstanceData& each)
				{ return each.Transform.GetLocation().Equals(first + place, 0.1); }))
				<< place;
		}
		EXPECT_EQ(walls.Num(), side == 1 ? 4 : 8);
	}
	wall->OnBuildModeChanged(wall->GetDefaultBuildGunMode());
	EXPECT_EQ(wall->GetBaseCostMultiplier(), 1);
}

/** They lead away from the building at which they begin, and never back into it. */
TEST(Rows, LeadAwayFromTheBuildingAtWhichTheyBegin)
{
	const FVector up = FVector::UpVector;
	const FVector front = FVector::ForwardVector;
	const FVector right = FVector::RightVector;
	const struct
	{
		const TCHAR* Other;
		const TCHAR* Building;
		const TCHAR* Mode;
		/** Place and normal of the first hit, relative to the other building. */
		FVector Aim;
		FVector Normal;
		/** From each piece to the next one. */
		FVector Step;
		/** Height of the middle of a piece above its location. */
		double Middle = 0;
	} cases[] = {
		{TEXT("HallFloor"), TEXT("HallFloor"), TEXT("Row"), {400, 0, 0}, front, {800, 0, 0}},
		{TEXT("HallFloor"), TEXT("HallFloor"), TEXT("Row"), {-400, 0, 0}, -front, {-800, 0, 0}},
		{TEXT("HallFloor"), TEXT("HallFloor"), TEXT("Row"), {0, 400, 0}, right, {0, 800, 0}},
		{TEXT("HallFloor"), TEXT("HallFloor"), TEXT("Row"), {0, -400, 0}, -right, {0, -800, 0}},
		{TEXT("HallFloor"), TEXT("HallFloor"), TEXT("Stack"), {0, 0, 50}, up, {0, 0, 100}},
		{TEXT("HallFloor"), TEXT("HallFloor"), TEXT("Stack"), {0, 0, -50}, -up, {0, 0, -100}},
		{TEXT("HallFloor"), TEXT("Pillar"), TEXT("Stack"), {0, 0, 50}, up, {0, 0, 400}},
		{TEXT("HallFloor"), TEXT("Pillar"), TEXT("Stack"), {0, 0, -50}, -up, {0, 0, -400}},
		{TEXT("HallWall"), TEXT("Pillar"), TEXT("Stack"), {10, 0, 200}, front, {400, 0, 0}},
		{TEXT("HallWall"), TEXT("Pillar"), TEXT("Stack"), {-10, 0, 200}, -front, {-400, 0, 0}},
		{TEXT("HallFloor"), TEXT("Walkway"), TEXT("Row"), {350, 0, 50}, up, {200, 0, 0}},
		{TEXT("HallFloor"), TEXT("Walkway"), TEXT("Row"), {-350, 0, 50}, up, {-200, 0, 0}},
		{TEXT("HallFloor"), TEXT("Walkway"), TEXT("Row"), {0, 350, 50}, up, {0, 200, 0}},
		{TEXT("HallFloor"), TEXT("Walkway"), TEXT("Row"), {0, -350, 50}, up, {0, -200, 0}},
		{TEXT("HallWall"), TEXT("HallWall"), TEXT("Row"), {10, 300, 200}, front, {0, 800, 0}, 200},
		{TEXT("HallWall"), TEXT("HallWall"), TEXT("Row"), {10, -300, 200}, front, {0, -800, 0}, 200},
		{TEXT("HallWall"), TEXT("HallWall"), TEXT("Row"), {10, 0, 300}, front, {0, 0, 400}, 200},
		{TEXT("HallWall"), TEXT("HallWall"), TEXT("Row"), {10, 0, 100}, front, {0, 0, -400}, 200},
		{TEXT("Ramp"), TEXT("HallWall"), TEXT("Row"), {380, 0, -90}, up, {0, 0, 400}, 200},
		{TEXT("Corner"), TEXT("HallWall"), TEXT("Row"), {100, 200, 100}, right, {0, 800, 0}, 200},
	};
	FHologramBench bench;
	FVector middle(0, 0, 5000);
	for (const auto& test : cases)
	{
		SCOPED_TRACE(testing::PrintToString(FString(test.Building)) + testing::PrintToString(test.Step));
		middle.Y += 10000;
		AQPBuildable* const other = bench.Build(*GetRecipe(test.Other), FTransform(middle));
		bench.ChooseMode(*FString::Printf(TEXT("Building/Mode_%s"), test.Mode));
		AQPHologram* const row = bench.Hold(*GetRecipe(test.Building));
		// The player has aimed at the opposite side before.
		const FVector way = test.Step.GetSafeNormal();
		bench.Aim(*row, LookAt(other, middle + test.Aim.MirrorByVector(way), test.Normal.MirrorByVector(way)));
		bench.Aim(*row, LookAt(other, middle + test.Aim, test.Normal));
		EXPECT_FALSE(row->DoMultiStepPlacement(false));
		const FVector start = row->GetActorLocation();
		for (const int32 numOthers : {-2, 2})
		{
			const FVector end = start + test.Step * numOthers + FVector(0, 0, test.Middle);
			const bool isUpright = test.Step.Z != 0 || test.Middle != 0;
			const FVector view = isUpright ? FVector(2000, 0, 0) : FVector(0, 0, -500);
			bench.Aim(*row, LookThrough(end - view, end + view));
			EXPECT_EQ(row->GetBaseCostMultiplier(), FMath::Max(numOthers, 0) + 1);
		}
		TArray<AActor*> parts;
		EXPECT_TRUE(bench.BuildOnServer(*row, parts));
		const FVector last = GetLastPlace(bench, *row) - start;
		EXPECT_TRUE(last.Equals(test.Step * 2, 0.1)) << last;
		row->Destroy();
	}
}

TEST(Rows, AreNotBuiltIntoFloorsBesideThem)
{
	FHologramBench bench;
	const TWeakObjectPtr<AQPBuildable> actor = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(700, 2400, 0)));
	ASSERT_TRUE(bench.World.StepUntil([&] { return !actor.IsValid(); })) << "floors have no actors while nobody is near";
	bench.ChooseMode(TEXT("Building/Mode_Row"));
	AQPHologram* const row = bench.Hold(*GetRecipe(TEXT("HalfFloor")));
	bench.AimAt(*row, FVector::ZeroVector);
	EXPECT_FALSE(row->DoMultiStepPlacement(false));
	const FVector end(0, 3600, 0);
	bench.Aim(*row, LookThrough(end + FVector(0, 0, 700), end - FVector(0, 0, 700)));
	EXPECT_GT(row->GetBaseCostMultiplier(), 7);
	EXPECT_TRUE(IsRefusedFor(*row, UQPCDEncroachingClearance::StaticClass()));
}

/** The first piece stands on the ground, so the others may lead to all sides. */
TEST(Rows, LeadInBothDirections)
{
	const FVector fromAbove(0, 0, 700);
	const FVector fromBehind(2000, 0, 300);
	const struct
	{
		const TCHAR* Building;
		const TCHAR* Mode;
		/** From each piece to the next one. */
		FVector Step;
		FVector View;
		/** Height of the middle of a piece above its location. */
		double Middle = 0;
		/** Maximum number of pieces beside the first one. */
		int32 Most = 10;
	} cases[] = {
		{TEXT("HallFloor"), TEXT("Row"), {800, 0, 0}, fromAbove},
		{TEXT("HalfFloor"), TEXT("Row"), {0, 400, 0}, fromAbove},
		{TEXT("HallFloor"), TEXT("Stack"), {0, 0, 100}, fromBehind},
		{TEXT("ThickFloor"), TEXT("Stack"), {0, 0, 400}, fromBehind},
		{TEXT("Ramp"), TEXT("Row"), {800, 0, -200}, fromAbove},
		{TEXT("Ramp"), TEXT("Row"), {0, 800, 0}, fromAbove},
		{TEXT("HallWall"), TEXT("Row"), {0, 800, 0}, fromBehind, 200},
		{TEXT("HallWall"), TEXT("Row"), {0, 0, 400}, fromBehind, 200},
		{TEXT("NarrowWall"), TEXT("Row"), {0, 400, 0}, fromBehind, 200},
		{TEXT("LeaningWall"), TEXT("Row"), {400, 0, 400}, fromBehind, 200},
		{TEXT("Railing"), TEXT("Row"), {0, 800, 0}, fromBehind, 50},
		{TEXT("Walkway"), TEXT("Row"), {200, 0, 0}, fromAbove},
		{TEXT("Walkway"), TEXT("Row"), {0, 200, 0}, fromAbove},
		{TEXT("RisingWalkway"), TEXT("Row"), {200, 0, 100}, fromAbove},
		{TEXT("Pillar"), TEXT("Stack"), {0, 0, 400}, fromBehind, 0, 5},
	};
	FHologramBench bench;
	FTransform start(FRotator(0, 60, 0), FVector(0, 0, 20000));
	for (const auto& test : cases)
	{
		bench.ChooseMode(TEXT("Building/Mode_One"));
		AQPHologram* const one = bench.Hold(*GetRecipe(test.Building));
		EXPECT_TRUE(one->DoMultiStepPlacement(false))
			<< "the first click builds: " << testing::PrintToString(FString(test.Building));
		one->Destroy();
		bench.ChooseMode(*FString::Printf(TEXT("Building/Mode_%s"), test.Mode));
		for (const int32 numOthers : {3, -3, 30, -30})
		{
			SCOPED_TRACE(testing::PrintToString(FString::Printf(TEXT("%d x %s"), numOthers, test.Building)));
			start.AddToTranslation(FVector(0, 30000, 0));
			AQPHologram* const row = bench.Hold(*GetRecipe(test.Building));
			row->SetActorTransform(start);
			EXPECT_FALSE(row->DoMultiStepPlacement(false));
			const FVector aim = test.Step * numOthers + FVector(0, 0, test.Middle);
			bench.Aim(*row, LookThrough(start.TransformPosition(aim + test.View), start.TransformPosition(aim - test.View)));
			const int32 numExpected = FMath::Min(FMath::Abs(numOthers), test.Most);
			EXPECT_EQ(row->GetBaseCostMultiplier(), numExpected + 1);
			EXPECT_TRUE(row->IsChanged());

			TArray<AActor*> parts;
			EXPECT_TRUE(bench.BuildOnServer(*row, parts));
			const FVector last = start.InverseTransformPosition(GetLastPlace(bench, *row));
			EXPECT_TRUE(last.Equals(test.Step * FMath::Sign(numOthers) * numExpected, 0.1)) << last;
			EXPECT_TRUE(GetMeshBox(*row).ExpandBy(1).IsInside(start.TransformPosition(last))) << "in the preview";
			row->OnBuildModeChanged(row->GetDefaultBuildGunMode());
			EXPECT_EQ(row->GetBaseCostMultiplier(), 1) << "it is given up";
			EXPECT_FALSE(row->IsChanged());
			const FVector elsewhere = start.GetLocation() + FVector(0, 15000, 0);
			bench.AimAt(*row, elsewhere);
			EXPECT_NEAR(row->GetActorLocation().Y, elsewhere.Y, 1) << "and follows the aim again";
			row->Destroy();
		}
	}
}

TEST(Rows, EndWhereTheirBuilderAims)
{
	FHologramBench bench;
	bench.ChooseMode(TEXT("Building/Mode_Row"));
	// If the player looks up, no place on the floor is aimed at. The row then leads ahead, not behind the player.
	for (const TCHAR* const building : {TEXT("HallFloor"), TEXT("Ramp"), TEXT("Walkway")})
	{
		AQPFactoryBuildingHologram* const row = Cast<AQPFactoryBuildingHologram>(bench.Hold(*GetRecipe(building)));
		row->SetActorLocation(FVector(0, 0, 5000));
		EXPECT_FALSE(row->DoMultiStepPlacement(false));
		bench.Aim(*row, LookThrough(FVector(-1000, 0, 5500), FVector(3000, 0, 6100)));
		EXPECT_GT(row->GetBaseCostMultiplier(), 2) << testing::PrintToString(FString(building));
		TArray<AActor*> parts;
		row->Construct(parts, FNetConstructionID());
		EXPECT_GT(GetLastPlace(bench, *row).X, 100) << testing::PrintToString(FString(building));
		row->Destroy();
	}

	// The same applies to a player who looks away from the plane of a wall.
	AQPHologram* const wall = bench.Hold(*GetRecipe(TEXT("HallWall")));
	wall->SetActorLocation(FVector::ZeroVector);
	EXPECT_FALSE(wall->DoMultiStepPlacement(false));
	bench.Aim(*wall, LookThrough(FVector(-1000, 0, 200), FVector(-3000, 1600, 200)));
	EXPECT_EQ(wall->GetBaseCostMultiplier(), 3);
	FHitResult inFront(nullptr, nullptr, FVector(-1000, 1600, 200), FVector::BackwardVector);
	inFront.bBlockingHit = true;
	inFront.TraceStart = FVector(-3000, 0, 200);
	inFront.TraceEnd = FVector(3000, 4800, 200);
	bench.Aim(*wall, inFront);
	EXPECT_EQ(wall->GetBaseCostMultiplier(), 3) << "it ends at the machine in front of it";

	// A row ends at the machine at which the player aims, not on the floor behind it.
	AQPHologram* const floor = bench.Hold(*GetRecipe(TEXT("HallFloor")));
	floor->SetActorLocation(FVector::ZeroVector);
	EXPECT_FALSE(floor->DoMultiStepPlacement(false));
	FHitResult hit(nullptr, nullptr, FVector(1600, 0, 150), FVector::BackwardVector);
	hit.bBlockingHit = true;
	hit.TraceStart = FVector(-1000, 0, 230);
	hit.TraceEnd = FVector(9000, 0, -78);
	bench.Aim(*floor, hit);
	EXPECT_EQ(floor->GetBaseCostMultiplier(), 3);

	// Somebody who stands beside a thick floor sees only its side, and draws the row along this side.
	AQPHologram* const thick = bench.Hold(*GetRecipe(TEXT("ThickFloor")));
	thick->SetActorLocation(FVector::ZeroVector);
	EXPECT_FALSE(thick->DoMultiStepPlacement(false));
	bench.Aim(*thick, LookThrough(FVector(0, -2000, 0), FVector(6400, 4400, 0)));
	EXPECT_EQ(thick->GetBaseCostMultiplier(), 3);
}

TEST(Rows, AreAsLongAsTheirBuilderAims)
{
	const struct
	{
		const TCHAR* Building;
		const TCHAR* Mode;
		/** Relative to the first floor. */
		FVector Eye;
		FVector Aim;
		int32 Pieces;
	} cases[] = {
		// The player stands on the first floor, and below it.
		{TEXT("ThickFloor"), TEXT("Row"), {0, 0, 380}, {1150, 0, 200}, 2},
		{TEXT("ThickFloor"), TEXT("Row"), {0, 0, -500}, {1150, 0, -200}, 2},
		// Rows up a slope, seen from its foot
		{TEXT("Ramp"), TEXT("Row"), {900, 0, 180}, {-1600, 0, 400}, 3},
		{TEXT("RisingWalkway"), TEXT("Row"), {-500, 0, 180}, {600, 0, 300}, 4},
		{TEXT("HallFloor"), TEXT("Stack"), {-1000, 0, 0}, {0, 0, 270}, 4},
		{TEXT("HallFloor"), TEXT("Stack"), {-1000, 0, 0}, {0, 0, -270}, 4},
	};
	FHologramBench bench;
	const FVector first(0, 0, 5000);
	const auto draw = [&bench](AQPHologram& floor, const FVector& eye, const FVector& aim)
	{
		bench.Aim(floor, LookThrough(eye, eye + (aim - eye) * 5));
		return floor.GetBaseCostMultiplier();
	};
	for (const auto& test : cases)
	{
		bench.ChooseMode(*FString::Printf(TEXT("Building/Mode_%s"), test.Mode));
		AQPHologram* const floor = bench.Hold(*GetRecipe(test.Building));
		floor->SetActorLocation(first);
		EXPECT_FALSE(floor->DoMultiStepPlacement(false));
		EXPECT_EQ(draw(*floor, first + test.Eye, first + test.Aim), test.Pieces) << test.Aim;
		floor->Destroy();
	}

	// No row leads back over the floor at which it begins. The player can still draw it to the side.
	bench.ChooseMode(TEXT("Building/Mode_Row"));
	AQPBuildable* const other = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(first));
	AQPHologram* const beside = bench.Hold(*GetRecipe(TEXT("HallFloor")));
	bench.Aim(*beside, LookAt(other, first + FVector(400, 0, 0), FVector::ForwardVector));
	EXPECT_FALSE(beside->DoMultiStepPlacement(false));
	EXPECT_EQ(draw(*beside, first + FVector(800, 0, 500), first + FVector(-1600, 900, 50)), 2);
}

TEST(Rows, OfRailingsBeginAnywhereAndStayLow)
{
	FLinesBench bench;
	bench.ChooseMode(TEXT("Building/Mode_Row"));
	AQPBuildable* const floor = bench.Place(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(0, 0, 3000)));
	for (AQPBuildable* const base : {static_cast<AQPBuildable*>(nullptr), floor})
	{
		AQPHologram* const railing = bench.Hold(*GetRecipe(TEXT("Railing")));
		const FVector start(0, 0, base ? 3050 : 0);
		bench.AimAt(*railing, start, base);
		EXPECT_TRUE(bench.CanStand(*railing)) << bench.GetReasons(*railing);
		EXPECT_FALSE(railing->DoMultiStepPlacement(false));
		for (const auto& [aim, num] : {std::pair(FVector(0, 1600, 50), 3), std::pair(FVector(0, 0, 350), 1)})
		{
			bench.Aim(*railing, LookThrough(start + aim + FVector(2000, 0, 0), start + aim - FVector(2000, 0, 0)));
			EXPECT_EQ(railing->GetBaseCostMultiplier(), num) << aim;
		}
		railing->Destroy();
	}
}
