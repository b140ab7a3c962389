// Things that are built into pipes and tubes, or at their ends

#include "ContentBench.h"
#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "PipeLinesBench.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Pipes/Tubes/QPBuildablePipeHyperAttachment.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"

namespace
{
	/** Builds a pipe or tube between two new stands. Each stand needs one click for its place and one for its height. */
	AQPBuildablePipeBase* Lay(FLinesBench& bench, const TCHAR* recipe, const FVector& start, const FVector& end)
	{
		TArray<AActor*> stands;
		return bench.Construct<AQPBuildablePipeBase>(*bench.Draw(recipe, {{start}, {start}, {end}, {end}}), stands);
	}
}

/** Attachments can also be built without a pipe. */
TEST(PipeAttachments, StandOnEachSideOfFloorsAndWalls)
{
	FPipeLinesBench bench;
	AQPBuildable* const wall = bench.Place(TEXT("/Game/Building/Recipe_HallWall"), FTransform(FVector::ZeroVector));
	AQPBuildable* const floor = bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(3000, 0, 1000)));
	AActor* const passed = Lay(bench, TEXT("/Game/Pipes/Recipe_BuildPipe"), FVector(0, -3000, 0), FVector(-2000, -3000, 0));
	ASSERT_TRUE(passed);
	const struct
	{
		AActor* Actor;
		FVector Aim;
		FVector Normal;
		FVector Forward;
		/** Angle by which each step of the mouse wheel turns the attachment, in degrees */
		double Step = 45;
	} cases[] = {{wall, {10, 0, 200}, {1, 0, 0}, {0, 0, 1}}, {wall, {-10, 0, 200}, {-1, 0, 0}, {0, 0, 1}},
		{floor, {3000, 0, 1050}, {0, 0, 1}, {1, 0, 0}}, {floor, {3000, 0, 950}, {0, 0, -1}, {1, 0, 0}},
		{floor, {3400, 0, 1000}, {1, 0, 0}, {0, 0, 1}}, {nullptr, {0, 3000, 0}, {0, 0, 1}, {1, 0, 0}, 10}};
	for (const TCHAR* const recipe : {TEXT("PipeValve"), TEXT("PipeCross"), TEXT("TubeBooster")})
	{
		for (const auto& [actor, aim, normal, forward, step] : cases)
		{
			SCOPED_TRACE(testing::Message() << FString(recipe) << aim);
			AQPHologram* const hologram = bench.HoldRecipe(*(FString(TEXT("/Game/Pipes/Recipe_Build")) + recipe));
			// First, the player looks at a pipe. This must not influence the attachment later.
			bench.AimAt(*hologram, FVector(-1000, -3000, 100), passed);
			for (const int32 turns : {0, 1, -2})
			{
				hologram->Scroll(turns);
				bench.AimAtSide(*hologram, {aim, actor, normal});
				EXPECT_TRUE(bench.CanStand(*hologram)) << bench.GetReasons(*hologram);
				EXPECT_TRUE(hologram->GetActorUpVector().Equals(normal, 0.01)) << hologram->GetActorUpVector();
				const FVector turned = forward.RotateAngleAxis(FMath::Sign(turns) * step, normal);
				EXPECT_TRUE(hologram->GetActorForwardVector().Equals(turned, 0.01))
					<< hologram->GetActorForwardVector() << turned;
				EXPECT_NEAR((hologram->GetActorLocation() - aim) | normal, 180, 10) << hologram->GetActorLocation();
			}
			hologram->LockHologramPosition(true);
			EXPECT_TRUE(hologram->CanNudgeHologram());
			hologram->Destroy();
		}
	}
}

TEST(PipeAttachments, TanksCanBeStacked)
{
	FPipeLinesBench bench;
	const FTransform place(FRotator(0, 90, 0), FVector(500, 0, 0));
	const auto hold = [&](const TCHAR* recipe, AActor* below)
	{
		AQPHologram* const hologram = bench.HoldRecipe(recipe);
		bench.AimAt(*hologram, place.GetLocation() + FVector(50, 0, 300), below);
		return hologram;
	};
	AQPBuildable* const tank = bench.Place(TEXT("/Game/Pipes/Recipe_BuildTank"), place);
	AQPHologram* const second = hold(TEXT("/Game/Pipes/Recipe_BuildTank"), tank);
	EXPECT_TRUE(bench.CanStand(*second)) << bench.GetReasons(*second);
	const double height = Cast<AQPBuildablePipeReservoir>(tank)->GetStackingHeight();
	EXPECT_TRUE(second->GetActorLocation().Equals(place.GetLocation() + FVector(0, 0, height), 1)) << second->GetActorLocation();
	EXPECT_TRUE(second->GetActorForwardVector().Equals(FVector::RightVector, 0.01)) << "as the lower tank";
	second->Scroll(1);
	bench.AimAt(*second, place.GetLocation() + FVector(50, 0, 300), tank);
	EXPECT_TRUE(second->GetActorForwardVector().Equals(FVector::BackwardVector, 0.01)) << second->GetActorForwardVector();
	EXPECT_FALSE(bench.CanStand(*hold(TEXT("/Game/Pipes/Recipe_BuildRoundTank"), tank)));
	tank->Destroy();
	AQPBuildable* const round = bench.Place(TEXT("/Game/Pipes/Recipe_BuildRoundTank"), place);
	EXPECT_FALSE(bench.CanStand(*hold(TEXT("/Game/Pipes/Recipe_BuildTank"), round)));
}

TEST(PipeAttachments, LineUpWithTheirPipe)
{
	FPipeLinesBench bench;
	bench.ChooseMode(TEXT("Pipes/Mode_PipeRisers"));
	const AQPBuildable* const low = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	const AQPBuildable* const high = bench.Place(TEXT("/Game/Pipes/Recipe_BuildTank"), FTransform(FVector(2000, 0, 1200)));
	AQPBuildablePipeline* const pipe =
		bench.Lay(TEXT("/Game/Pipes/Recipe_BuildPipe"), bench.FindEnd(low, TEXT("PipeOut")), bench.FindEnd(high, TEXT("PipeIn")));
	ASSERT_TRUE(pipe);
	int32 numLevel = 0, numUpright = 0, numRefused = 0;
	for (float distance = 150; distance < pipe->GetLength() - 150; distance += 150)
	{
		FVector place;
		FVector direction;
		pipe->GetLocationAndDirectionAtOffset(distance, place, direction);
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeValve"));
		bench.AimAt(*hologram, place, pipe);
		EXPECT_GT(hologram->GetActorForwardVector() | direction, 0.99) << distance;
		if (bench.CanStand(*hologram))
		{
			(FMath::Abs(direction.Z) > 0.99 ? numUpright : numLevel) += 1;
			EXPECT_LT(FMath::Min(FMath::Abs(direction.Z), 1 - FMath::Abs(direction.Z)), 0.05) << "in a bend: " << distance;
			bench.Click(*hologram);
			// Each step of the wheel turns the valve around the pipe.
			const FVector up = hologram->GetActorUpVector();
			hologram->Scroll(-9);
			bench.AimAt(*hologram, place, pipe);
			EXPECT_TRUE(hologram->GetActorUpVector().Equals(up.RotateAngleAxis(-90, direction), 0.02)) << distance;
			hologram->LockHologramPosition(true);
			EXPECT_FALSE(hologram->CanNudgeHologram()) << "off the pipe";
		}
		else
		{
			++numRefused;
		}
		hologram->Destroy();
	}
	EXPECT_GT(numLevel, 2);
	EXPECT_GT(numUpright, 2);
	EXPECT_GT(numRefused, 2);
}

TEST(PipeAttachments, AreRefusedWhereTubesCannotBeCut)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Booster.json"), R"({
		"Holo_Booster": { "parent": "QPPipeHyperAttachmentHologram", "mMinimumPipeSplitRemnantLength": 0 },
		"Build_Booster": { "parent": "Build_TubeBooster", "mHologramClass": "Holo_Booster" },
		"Desc_Booster": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_Booster" },
		"Recipe_Booster": { "parent": "Recipe_Build", "mProduct": [{ "ItemClass": "Desc_Booster", "Amount": 1 }] } })");
	FPipeLinesBench bench;
	AQPBuildablePipeBase* const tube =
		Lay(bench, TEXT("/Game/Pipes/Recipe_BuildTube"), FVector::ZeroVector, FVector(-2000, 0, 0));
	AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Test/Recipe_Booster"));
	FVector place;
	FVector direction;
	// Half of the booster is 150 cm long.
	tube->GetLocationAndDirectionAtOffset(155, place, direction);
	bench.AimAt(*hologram, place, tube);
	EXPECT_FALSE(bench.CanStand(*hologram));
	tube->GetLocationAndDirectionAtOffset(165, place, direction);
	bench.AimAt(*hologram, place, tube);
	TArray<AActor*> children;
	bench.Construct<AQPBuildable>(*hologram, children);
	EXPECT_TRUE(tube->GetIsDismantled()) << "two shorter tubes replace it";
}

TEST(PipeAttachments, JoinTubesAtTheirEndsAndInTheMiddle)
{
	FPipeLinesBench bench;
	AQPRecipeManager::Get(bench.World)->AddAvailableRecipe(FLinesBench::LoadRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeStand")));
	TArray<AActor*> children;
	const auto hold = [&](const TCHAR* recipe, const FVector& place, AActor* actor, int32 turns = 0)
	{
		AQPHologram* const hologram = bench.HoldRecipe(*(FString(TEXT("/Game/Pipes/Recipe_Build")) + recipe));
		bench.AimAt(*hologram, place, actor);
		for (int32 turn = 0; turn < turns; ++turn)
		{
			hologram->Scroll(1);
			bench.AimAt(*hologram, place, actor);
		}
		return hologram;
	};
	AQPBuildablePipeBase* const tube =
		Lay(bench, TEXT("/Game/Pipes/Recipe_BuildTube"), FVector::ZeroVector, FVector(-4000, 0, 0));
	ASSERT_TRUE(tube);
	const auto getPlace = [&](float distance)
	{
		FVector place;
		FVector direction;
		tube->GetLocationAndDirectionAtOffset(distance, place, direction);
		return place;
	};
	// The booster replaces 3 m of the tube. At least 1 m has to remain on each side.
	const TPair<float, bool> places[] = {
		{200.f, false}, {300.f, true}, {tube->GetLength() - 300, true}, {tube->GetLength() - 200, false}};
	for (const auto& [distance, isPossible] : places)
	{
		AQPHologram* const hologram = hold(TEXT("TubeBooster"), getPlace(distance), tube);
		EXPECT_EQ(bench.CanStand(*hologram), isPossible) << distance << bench.GetReasons(*hologram);
		hologram->Destroy();
	}

	// An entrance joins the end of a tube, and stays there when it is locked. It also fits onto both sides of a stand.
	const UQPPipeConnectionComponentBase* const end = tube->GetConnection1();
	AQPHologram* const entrance = hold(TEXT("TubeEntrance"), end->GetConnectorLocation(), tube);
	EXPECT_EQ(bench.GetReasons(*entrance), "");
	EXPECT_LT(entrance->GetActorForwardVector() | end->GetForwardVector(), -0.9);
	bench.AimAt(*entrance, FVector(3000, 3000, 0));
	EXPECT_TRUE(entrance->GetActorLocation().Equals(FVector(3000, 3000, 0), 1)) << "the player has only passed the tube";
	bench.AimAt(*entrance, end->GetConnectorLocation(), tube);
	entrance->LockHologramPosition(true);
	EXPECT_FALSE(entrance->CanNudgeHologram());
	entrance->Destroy();
	AQPBuildable* const stand = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTubeStand"), FVector(0, 3000, 0));
	const FVector top = stand->FindComponentByClass<UQPPipeConnectionComponentBase>()->GetComponentLocation();
	for (const double side : {-1., 1.})
	{
		AQPHologram* const hologram = hold(TEXT("TubeEntrance"), top + FVector(20 * side, 0, 0), stand);
		EXPECT_EQ(bench.GetReasons(*hologram), "");
		EXPECT_LT(hologram->GetActorForwardVector().X * side, -0.9) << hologram->GetActorForwardVector();
		hologram->Destroy();
	}

	// Each step of the mouse wheel joins another end of the fork.
	for (const int32 turns : {0, 1, 2, 3})
	{
		AQPBuildable* const fork =
			bench.Construct<AQPBuildable>(*hold(TEXT("TubeFork"), end->GetConnectorLocation(), tube, turns), children);
		ASSERT_TRUE(fork && end->GetConnection()) << turns;
		EXPECT_EQ(end->GetConnection()->GetOwner(), fork);
		EXPECT_EQ(end->GetConnection()->GetName(), FString::Printf(TEXT("Connection%d"), turns));
		IQPDismantleInterface::Execute_Dismantle(fork);
	}

	// A booster that is turned around joins both parts of the tube. If it is dismantled, another one can close the gap.
	const FVector middle = getPlace(2000);
	AActor* aimed = tube;
	for (const int32 turns : {1, 0})
	{
		AQPHologram* const hologram =
			hold(TEXT("TubeBooster"), aimed == tube ? middle : middle + FVector(140, 0, 0), aimed, turns);
		bench.Click(*hologram);
		AQPBuildablePipeHyperAttachment* const booster = bench.Construct<AQPBuildablePipeHyperAttachment>(*hologram, children);
		ASSERT_TRUE(booster);
		EXPECT_TRUE(booster->GetActorLocation().Equals(middle, 1)) << booster->GetActorLocation();
		for (const UQPPipeConnectionComponentBase* const own : {booster->GetConnection0(), booster->GetConnection1()})
		{
			ASSERT_TRUE(own->GetConnection()) << turns;
			EXPECT_TRUE(own->GetConnection()->GetComponentLocation().Equals(own->GetComponentLocation(), 1)) << turns;
			EXPECT_TRUE(own->GetConnection()->GetOwner()->IsA<AQPBuildablePipeBase>());
		}
		aimed = booster->GetConnection0()->GetConnection()->GetOwner();
		IQPDismantleInterface::Execute_Dismantle(booster);
		bench.World.Step(0.1f, 30);
	}
}

TEST(PipeAttachments, LetTubesBeginOnBothSidesOfAHole)
{
	FPipeLinesBench bench;
	AQPRecipeManager::Get(bench.World)->AddAvailableRecipe(FLinesBench::LoadRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeStand")));
	AQPBuildable* const floor = bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(0, 0, 1000)));
	TArray<AActor*> children;
	AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeHole"));
	bench.AimAt(*hologram, FVector(0, 0, 1050), floor);
	AQPBuildable* const hole = bench.Construct<AQPBuildable>(*hologram, children);
	ASSERT_TRUE(hole);
	for (const double side : {1., -1.})
	{
		auto* const tube = CastChecked<AQPSupportedSplineHologram>(bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildTube")));
		bench.AimAt(*tube, hole->GetActorLocation() + FVector(0, 0, 60 * side), hole);
		ASSERT_TRUE(tube->GetSnappedConnection(0)) << side;
		EXPECT_GT(tube->GetSnappedConnection(0)->GetForwardVector().Z * side, 0.9) << side;
		tube->Destroy();
	}
}

TEST(PipeAttachments, CannotBePlacedInsideEachOther)
{
	FPipeLinesBench bench;
	TArray<AActor*> children;
	const AQPBuildable* const tanks[] = {bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector),
		bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector(3000, 0, 0))};
	AActor* aimed = bench.Lay(
		TEXT("/Game/Pipes/Recipe_BuildPipe"), bench.FindEnd(tanks[0], TEXT("PipeOut")), bench.FindEnd(tanks[1], TEXT("PipeIn")));
	for (const bool isPossible : {true, false})
	{
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeValve"));
		bench.AimAtSide(*hologram, {FVector(1500, 100, 100), aimed, FVector::RightVector});
		EXPECT_EQ(hologram->IsHidden(), !isPossible);
		aimed = isPossible ? bench.Construct<AActor>(*hologram, children) : nullptr;
	}
}

/** Ann has chosen the place of a valve, and turns it around the pipe. Meanwhile, Bob cuts this pipe elsewhere. */
TEST(PipeAttachments, FitIntoPipesThatAnotherPlayerCutsMeanwhile)
{
	for (const bool isAtEnd : {false, true})
	{
		SCOPED_TRACE(isAtEnd);
		FPipeLinesBench bench;
		AQPBuildablePipeline* const pipe = CastChecked<AQPBuildablePipeline>(
			Lay(bench, TEXT("/Game/Pipes/Recipe_BuildPipe"), FVector::ZeroVector, FVector(-3000, 0, 0)));
		const FVector end = pipe->GetConnection1()->GetConnectorLocation();
		const FVector place = isAtEnd ? end : (pipe->GetConnection0()->GetConnectorLocation() + end) / 2;
		AQPHologram* const valve = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeValve"));
		bench.AimAt(*valve, place, pipe);
		EXPECT_FALSE(bench.Click(*valve));
		const TArray<AQPBuildablePipeline*> parts = AQPBuildablePipeline::Split(pipe, 700, true, nullptr);
		ASSERT_EQ(parts.Num(), 2);
		bench.AimAt(*valve, place, parts[1]);
		EXPECT_TRUE(bench.CanStand(*valve)) << bench.GetReasons(*valve);
		TArray<AActor*> children;
		const AActor* const built = bench.Construct<AActor>(*valve, children);
		ASSERT_TRUE(built);
		const int32 numJoined =
			bench.FindEnd(built, TEXT("Connection0"))->IsConnected() + bench.FindEnd(built, TEXT("Connection1"))->IsConnected();
		EXPECT_EQ(numJoined, isAtEnd ? 1 : 2);
	}
}

TEST(PipeAttachments, JoinEitherEndOfAPipe)
{
	FPipeLinesBench bench;
	AQPRecipeManager::Get(bench.World)->AddAvailableRecipe(FLinesBench::LoadRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeStand")));
	const auto getRecipe = [](const TCHAR* name) { return FString(TEXT("/Game/Pipes/Recipe_Build")) + name; };
	double y = 0;
	for (const auto& [line, attachment] : {TPair<const TCHAR*, const TCHAR*>(TEXT("Pipe"), TEXT("PipeValve")),
			 {TEXT("Pipe"), TEXT("PipeCross")}, {TEXT("Tube"), TEXT("TubeBooster")}, {TEXT("Tube"), TEXT("TubeEntrance")}})
	{
		y += 1500;
		AQPBuildablePipeBase* const pipe = Lay(bench, *getRecipe(line), FVector(0, y, 0), FVector(-2000, y, 0));
		ASSERT_TRUE(pipe);
		for (const UQPPipeConnectionComponentBase* const end : {pipe->GetConnection0(), pipe->GetConnection1()})
		{
			SCOPED_TRACE(testing::Message() << FString(attachment) << end->GetForwardVector());
			AQPHologram* const hologram = bench.HoldRecipe(*getRecipe(attachment));
			bench.AimAt(*hologram, end->GetConnectorLocation() - end->GetForwardVector() * 30, pipe);
			EXPECT_TRUE(bench.CanStand(*hologram)) << bench.GetReasons(*hologram);
			TArray<AActor*> children;
			const AActor* const built = bench.Construct<AActor>(*hologram, children);
			ASSERT_TRUE(built && end->GetConnection());
			EXPECT_EQ(end->GetConnection()->GetOwner(), built);
			EXPECT_TRUE(end->GetConnection()->GetComponentLocation().Equals(end->GetComponentLocation(), 1));
			EXPECT_LT(end->GetConnection()->GetForwardVector() | end->GetForwardVector(), -0.99);
		}
	}
}
