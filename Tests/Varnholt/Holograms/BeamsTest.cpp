#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildableLadder.h"
#include "StructuresBench.h"

// Beams, pillars and ladders

TEST(Beams, DirectionDependsOnTheBuildMode)
{
	FHologramBench bench;
	const struct
	{
		const TCHAR* Mode;
		/** Place of the aim relative to the start. */
		FVector Aim;
		FVector Way;
	} cases[] = {
		{TEXT("One"), {930, 0, 600}, {1000, 0, 0}},
		{TEXT("One"), {-960, 0, 600}, {-1000, 0, 0}},
		{TEXT("One"), {0, 960, 600}, {0, 1000, 0}},
		{TEXT("One"), {300, 0, 960}, {0, 0, 1000}},
		{TEXT("One"), {300, 0, -960}, {0, 0, -1000}},
		{TEXT("One"), {0, -9000, 0}, {0, -4000, 0}},
		{TEXT("Slanted"), {960, 0, 630}, {1000, 0, 600}},
		{TEXT("Slanted"), {-960, 0, -600}, {-1000, 0, -600}},
		{TEXT("Slanted"), {0, -960, 600}, {0, -1000, 600}},
		{TEXT("Free"), {960, 2000, 600}, {1000, 2000, 600}},
	};
	// Beams begin in the air or on a floor. Both may be turned.
	for (const auto& [yaw, isOnFloor] : {std::pair(0, false), std::pair(30, false), std::pair(30, true)})
	{
		const FTransform place(FRotator(0, yaw, 0), FVector(yaw * 1000, isOnFloor * 30000, 5000));
		AQPBuildable* const base = bench.Build(*GetRecipe(TEXT("HallFloor")),
			FTransform(place.GetRotation(), place.GetLocation() - FVector(0, 0, isOnFloor ? 50 : 9000)));
		const FVector start = place.GetLocation();
		for (const auto& test : cases)
		{
			const TCHAR* const mode = test.Mode;
			const FVector aim = place.TransformVector(test.Aim);
			const FVector way = place.TransformVector(test.Way);
			SCOPED_TRACE(testing::PrintToString(FString(mode)) + testing::PrintToString(test.Aim));
			bench.ChooseMode(*FString::Printf(TEXT("Building/Mode_%s"), mode));
			AQPHologram* const beam = bench.Hold(*GetRecipe(TEXT("Beam")));
			bench.Aim(*beam, LookAt(base, base->GetActorLocation() + FVector(0, 0, 50), FVector::UpVector));
			if (!isOnFloor)
			{
				bench.AimAt(*beam, start);
				beam->Scroll(yaw / 10);
				bench.AimAt(*beam, start);
			}
			EXPECT_FALSE(beam->DoMultiStepPlacement(false));
			// The player stands beside the beam.
			const FVector view = place.TransformVector(test.Aim.X == 0 ? FVector(2000, 200, 0) : FVector(200, 2000, 0));
			const bool isFree = FString(mode) == TEXT("Free");
			const auto aimAt = [&](AQPHologram& hologram, const FVector& location)
			{ bench.Aim(hologram, LookThrough(location - view, isFree ? location : location + view)); };
			aimAt(*beam, start + aim);
			EXPECT_TRUE(bench.CanStand(*beam)) << "many beams may begin at the same place";
			EXPECT_TRUE(beam->IsChanged()) << "otherwise, the player cannot start again";
			EXPECT_TRUE(beam->GetActorForwardVector().Equals(way.GetSafeNormal(), 0.01)) << beam->GetActorForwardVector();
			constexpr double Piece = 400.;
			EXPECT_EQ(beam->GetBaseCostMultiplier(), FMath::CeilToInt(way.Size() / Piece));
			TArray<AActor*> parts;
			const AQPBuildableBeam* const built = Cast<AQPBuildableBeam>(bench.BuildOnServer(*beam, parts));
			ASSERT_TRUE(built);
			EXPECT_NEAR(built->GetLength(), way.Size(), 1);
			const FBox preview = GetMeshBox(*beam);
			EXPECT_TRUE(preview.GetSize().Equals(GetMeshBox(*built).GetSize(), 1))
				<< preview.GetSize() << GetMeshBox(*built).GetSize();
			beam->Destroy();

			// Nobody can build the same beam again from its other end.
			AQPHologram* const second = bench.Hold(*GetRecipe(TEXT("Beam")));
			second->Scroll(yaw / 10);
			bench.AimAt(*second, start + way);
			EXPECT_FALSE(second->DoMultiStepPlacement(false));
			aimAt(*second, start + way * 0.04);
			EXPECT_FALSE(bench.CanStand(*second));
			aimAt(*second, start + way * 1.96);
			EXPECT_TRUE(bench.CanStand(*second)) << "but players can continue it";
			second->Destroy();
		}
	}

	// A second click at the same place builds a short beam.
	const FVector start(0, 0, 9000);
	AQPHologram* const shortest = bench.Hold(*GetRecipe(TEXT("Beam")));
	shortest->Scroll(9);
	bench.AimAt(*shortest, FVector(0, 9000, 0));
	EXPECT_FALSE(shortest->DoMultiStepPlacement(false));
	bench.AimAt(*shortest, FVector(0, 9000, 0));
	EXPECT_TRUE(shortest->GetActorForwardVector().Equals(FVector::RightVector, 0.01)) << "in the direction that the player chose";
	TArray<AActor*> none;
	EXPECT_TRUE(bench.BuildOnServer(*shortest, none));

	// Players who stand close to the start draw the beam ahead. They are warned if it leads into a machine.
	const FVector origin(0, 0, 12000);
	bench.ChooseMode(TEXT("Building/Mode_One"));
	bench.Build(*GetRecipe(TEXT("Recipes/BuildSmallSmelter")), FTransform(origin + FVector(800, 0, -100)));
	for (const double yaw : {0., 90., 180., 270.})
	{
		const FVector ahead = FRotator(0, yaw, 0).Vector();
		AQPHologram* const beam = bench.Hold(*GetRecipe(TEXT("Beam")));
		bench.AimAt(*beam, origin);
		EXPECT_FALSE(beam->DoMultiStepPlacement(false));
		FHitResult hit(nullptr, nullptr, origin + ahead * 930 - FVector(0, 0, 100), FVector::UpVector);
		hit.bBlockingHit = true;
		hit.TraceStart = origin - ahead * 200 + FVector(20, 20, 150);
		hit.TraceEnd = hit.Location * 2 - hit.TraceStart;
		bench.Aim(*beam, hit);
		EXPECT_TRUE(beam->GetActorForwardVector().Equals(ahead, 0.01)) << yaw << beam->GetActorForwardVector();
		EXPECT_EQ(beam->GetBaseCostMultiplier(), 3);
		EXPECT_EQ(IsRefusedFor(*beam, UQPCDEncroachingSoftClearance::StaticClass()), yaw == 0) << yaw;
		beam->Destroy();
	}

	// In the third mode, a beam ends exactly on the building at which the player aims.
	AQPBuildable* const crossbeam =
		bench.Build(*GetRecipe(TEXT("Beam")), FTransform(FRotator(0, 90, 0), start + FVector(0, 3000, 0)));
	AQPBuildable* const floor =
		bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FRotator(0, 30, 0), start + FVector(3000, 0, 0)));
	bench.ChooseMode(TEXT("Building/Mode_Free"));
	const struct
	{
		AQPBuildable* Other;
		/** Relative to the other building, but not turned with it. */
		FVector Aim;
		FVector End;
	} ends[] = {{crossbeam, {-20, 130, 15}, {0, 100, 0}}, {floor, {0, 210, 50}, {-13.4, 223.2, 50}}};
	for (const auto& [other, aim, end] : ends)
	{
		AQPHologram* const beam = bench.Hold(*GetRecipe(TEXT("Beam")));
		bench.AimAt(*beam, start);
		EXPECT_FALSE(beam->DoMultiStepPlacement(false));
		bench.Aim(*beam, LookAt(other, other->GetActorLocation() + aim, FVector::BackwardVector));
		TArray<AActor*> parts;
		const AQPBuildableBeam* const built = Cast<AQPBuildableBeam>(bench.BuildOnServer(*beam, parts));
		const FVector there = built->GetActorLocation() + built->GetActorForwardVector() * built->GetLength();
		EXPECT_TRUE(there.Equals(other->GetActorLocation() + end, 0.1)) << there - other->GetActorLocation();
		beam->Destroy();
	}
}

/** Frames of halls begin with upright beams, which players draw from the ground up or from the ceiling down. */
TEST(Beams, LampsAndBeamsSnapToUprightBeams)
{
	FHologramBench bench;
	for (const double pitch : {90., -90.})
	{
		const FVector start(pitch * 100, 0, 5000);
		AQPBuildable* const beam = bench.Build(*GetRecipe(TEXT("Beam")), FTransform(FRotator(pitch, 0, 0), start));
		const double foot = start.Z + (pitch > 0 ? 0 : -400);
		AQPHologram* const lamp = bench.Hold(*GetRecipe(TEXT("Recipes/BuildFloodlight")));
		bench.Aim(*lamp, LookAt(beam, FVector(start.X + 20, 0, foot + 320), FVector::ForwardVector));
		EXPECT_NEAR(lamp->GetActorLocation().Z, foot + 400, 0.1) << "on its upper end";
		AQPHologram* const crossbeam = bench.Hold(*GetRecipe(TEXT("Beam")));
		for (const double turn : {0., 90.})
		{
			bench.Aim(*crossbeam, LookAt(beam, FVector(start.X + 20, 0, foot + 320), FVector::ForwardVector));
			EXPECT_NEAR(crossbeam->GetActorLocation().Z, foot + 300, 0.1);
			EXPECT_TRUE(crossbeam->GetActorForwardVector().Equals(
				beam->GetActorUpVector().RotateAngleAxis(turn, FVector::UpVector), 0.01))
				<< crossbeam->GetActorForwardVector();
			crossbeam->Scroll(1);
		}
		// Floors snap to the end to which the beam was drawn.
		AQPHologram* const floor = bench.Hold(*GetRecipe(TEXT("HallFloor")));
		bench.Aim(*floor, LookAt(beam, FVector(start.X + 20, 0, foot + 320), FVector::ForwardVector));
		EXPECT_NEAR(floor->GetActorLocation().Z, pitch > 0 ? foot + 450 : foot - 50, 0.1);
		for (AQPHologram* const hologram : {lamp, crossbeam, floor})
		{
			hologram->Destroy();
		}
	}
}

TEST(Pillars, CarryTracks)
{
	FHologramBench bench;
	AQPHologram* const line = bench.Hold(*GetRecipe(TEXT("Railways/BuildTrack")));
	bench.AimAt(*line, FVector(0, 0, 5000));
	EXPECT_FALSE(line->DoMultiStepPlacement(false));
	bench.AimAt(*line, FVector(0, 4000, 5000));
	TArray<AActor*> parts;
	AActor* const track = line->Construct(parts, FNetConstructionID());
	AQPBuildable* const floor = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(0, 9000, 5000)));
	bench.ChooseMode(TEXT("Building/Mode_Stack"));
	AQPHologram* const pillar = bench.Hold(*GetRecipe(TEXT("Pillar")));
	// The player has aimed at a floor before, from which no pillars lead down.
	bench.AimAt(*pillar, floor->GetActorLocation() + FVector(0, 0, 50), floor);
	bench.Aim(*pillar, LookAt(track, FVector(50, 1500, 5000), FVector::ForwardVector));
	EXPECT_TRUE(pillar->GetActorLocation().Equals(FVector(0, 1500, 4800), 1)) << pillar->GetActorLocation();
	EXPECT_NEAR(FMath::Abs(pillar->GetActorForwardVector().Y), 1, 0.01) << "along the track";
	EXPECT_FALSE(pillar->DoMultiStepPlacement(false));
	for (const int32 numOthers : {2, -2})
	{
		const FVector aim = pillar->GetActorLocation() + FVector(0, 0, numOthers * 380);
		bench.Aim(*pillar, LookThrough(aim + FVector(0, 2000, 0), aim));
		EXPECT_EQ(pillar->GetBaseCostMultiplier(), numOthers < 0 ? 3 : 1) << "they lead down to the ground";
	}
	const auto canStand = [&]
	{
		pillar->ResetConstructDisqualifiers();
		pillar->ValidatePlacementAndCost(bench.Inventory);
		return bench.CanStand(*pillar);
	};
	EXPECT_TRUE(canStand());
	bench.Build(*GetRecipe(TEXT("Recipes/BuildSmallSmelter")), FTransform(pillar->GetActorLocation() - FVector(0, 0, 900)));
	EXPECT_FALSE(canStand()) << "the lowest pillar is in a machine";

	AQPHologram* const onFloor = bench.Hold(*GetRecipe(TEXT("Pillar")));
	bench.Aim(*onFloor, LookAt(track, FVector(50, 1500, 5000), FVector::ForwardVector));
	bench.AimAt(*onFloor, floor->GetActorLocation() + FVector(0, 0, 50), floor);
	EXPECT_FALSE(onFloor->DoMultiStepPlacement(false));
	const FVector above = onFloor->GetActorLocation() + FVector(0, 0, 760);
	bench.Aim(*onFloor, LookThrough(above + FVector(0, 2000, 0), above));
	EXPECT_EQ(onFloor->GetBaseCostMultiplier(), 3) << "only pillars under a track do not lead up";
}

TEST(Ladders, LeadUpAndDown)
{
	FHologramBench bench;
	AQPBuildable* const wall = bench.Build(*GetRecipe(TEXT("HallWall")), FTransform(FVector(0, 0, 5000)));
	AQPBuildable* const floor = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(3000, 0, 5000)));
	AQPBuildable* const ladder = bench.Build(*GetRecipe(TEXT("Ladder")), FTransform(FRotator(0, 90, 0), FVector(6000, 0, 5000)));
	const struct
	{
		AQPBuildable* Other;
		/** Relative to the other building. */
		FVector Aim;
		FVector Normal;
		/** Height above the first segment at which the player aims with the second click. */
		double Height;
		/** Height of the foot, relative to the other building, and number of segments. */
		double Foot;
		int32 NumSegments;
	} cases[] = {
		{wall, {10, 100, 200}, FVector::ForwardVector, 350, 200, 4},
		{wall, {10, 100, 200}, FVector::ForwardVector, -250, -100, 4},
		{wall, {10, 100, 200}, FVector::ForwardVector, 3000, 200, 10},
		{wall, {10, 100, 200}, FVector::ForwardVector, -3000, -700, 10},
		// Ladders do not lead into the floor at which they begin, or into the ladder that they continue.
		{floor, {100, 0, 50}, FVector::UpVector, 350, 50, 4},
		{floor, {100, 0, 50}, FVector::UpVector, -350, 50, 1},
		{floor, {100, 0, -50}, FVector::DownVector, 350, -150, 1},
		{floor, {100, 0, -50}, FVector::DownVector, -250, -450, 4},
		{ladder, {0, 5, 130}, FVector::RightVector, -350, 300, 1},
		{ladder, {0, 5, 110}, FVector::RightVector, 350, -100, 1},
	};
	CastChecked<AQPBuildableLadder>(ladder)->SetNumSegments(3, true);
	for (const auto& test : cases)
	{
		SCOPED_TRACE(testing::PrintToString(test.Aim) + testing::PrintToString(test.Height));
		const FVector other = test.Other->GetActorLocation();
		AQPHologram* const hologram = bench.Hold(*GetRecipe(TEXT("Ladder")));
		// The player has aimed at both faces of a floor before. No ladder leads through it.
		bench.Aim(*hologram, LookAt(floor, floor->GetActorLocation() + FVector(300, 0, -50), FVector::DownVector));
		bench.Aim(*hologram, LookAt(floor, floor->GetActorLocation() + FVector(300, 0, 50), FVector::UpVector));
		bench.Aim(*hologram, LookAt(test.Other, other + test.Aim, test.Normal));
		EXPECT_FALSE(hologram->DoMultiStepPlacement(false));
		const FVector aim = hologram->GetActorLocation() + FVector(0, 0, test.Height);
		const FVector view(500, 300, 0);
		bench.Aim(*hologram, LookThrough(aim + view, aim - view));
		EXPECT_FALSE(hologram->IsHidden());
		EXPECT_TRUE(hologram->IsChanged());
		TArray<AActor*> parts;
		const AQPBuildableLadder* const built = Cast<AQPBuildableLadder>(bench.BuildOnServer(*hologram, parts));
		ASSERT_TRUE(built);
		EXPECT_NEAR(built->GetActorLocation().Z - other.Z, test.Foot, 0.1);
		EXPECT_EQ(built->GetLadderNumSegments(), test.NumSegments);
		EXPECT_TRUE(test.Other != ladder || built->GetActorRotation().Equals(ladder->GetActorRotation(), 0.1));
		const FBox preview = GetMeshBox(*hologram);
		EXPECT_TRUE(preview.GetSize().Equals(GetMeshBox(*built).GetSize(), 1))
			<< preview.GetSize() << GetMeshBox(*built).GetSize();
		hologram->Destroy();
	}

	// A ladder ends below the ceiling at which the player aims.
	AQPHologram* const hologram = bench.Hold(*GetRecipe(TEXT("Ladder")));
	bench.Aim(*hologram, LookAt(wall, wall->GetActorLocation() + FVector(10, -300, 0), FVector::ForwardVector));
	EXPECT_FALSE(hologram->DoMultiStepPlacement(false));
	FHitResult hit(nullptr, nullptr, hologram->GetActorLocation() + FVector(100, 0, 350), FVector::DownVector);
	hit.bBlockingHit = true;
	hit.TraceStart = hologram->GetActorLocation() + FVector(500, 0, 0);
	hit.TraceEnd = hit.TraceStart + (hit.Location - hit.TraceStart) * 2;
	bench.Aim(*hologram, hit);
	EXPECT_TRUE(bench.CanStand(*hologram)) << FLinesBench::GetReasons(*hologram);
	AQPBuildable* const smelter =
		bench.Build(*GetRecipe(TEXT("Recipes/BuildSmallSmelter")), FTransform(hologram->GetActorLocation() + FVector(0, 0, 300)));
	bench.Aim(*hologram, hit);
	EXPECT_FALSE(bench.CanStand(*hologram)) << "its upper end is in a machine";
	smelter->Destroy();
	TArray<AActor*> parts;
	const AQPBuildableLadder* const built = Cast<AQPBuildableLadder>(hologram->Construct(parts, FNetConstructionID()));
	EXPECT_EQ(built->GetLadderNumSegments(), 4);
}
