// Where pipes and similar lines begin and end

#include "PipeLinesBench.h"
#include "Pipes/QPBuildablePipelineSupport.h"

namespace
{
	/** Kinds of places where a pipe begins or ends */
	enum class EPipeEnd
	{
		Machine,
		Stand,
		Bracket,
		AboveFloor,
		BelowFloor,
		OtherPipe,
		OldStand
	};
	constexpr EPipeEnd PipeEnds[] = {EPipeEnd::Machine, EPipeEnd::Stand, EPipeEnd::Bracket, EPipeEnd::AboveFloor,
		EPipeEnd::BelowFloor, EPipeEnd::OtherPipe, EPipeEnd::OldStand};

	/** One end of a pipe: where the player aims, and what the pipe has to do there */
	struct FPipeEndCase
	{
		AActor* Actor = nullptr;
		FVector Aim;
		FVector FaceNormal = FVector::UpVector;
		/** Where the pipe's connection has to be */
		FVector Location;
		/** Direction from the end into the pipe */
		FVector IntoPipe;
		/** Hole or connection to which the pipe is joined, or null */
		AQPBuildablePassthrough* Hole = nullptr;
		UQPPipeConnectionComponentBase* Partner = nullptr;
		/** True if a stand or bracket is built with the pipe. */
		bool HasSupport = false;
	};

	/** Lays a pipe that leads along `way` and ends at `place`. */
	AQPBuildablePipeline* LayPipeTo(FPipeLinesBench& bench, const FVector& place, const FVector& way)
	{
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
		hologram->Scroll(way.X > 0 ? 18 : 0);
		const FVector start = place - way * 1000;
		for (const FVector& aim : {start, start, place, place})
		{
			bench.AimAt(*hologram, aim);
			bench.Click(*hologram);
		}
		TArray<AActor*> stands;
		return bench.Construct<AQPBuildablePipeline>(*hologram, stands);
	}

	AActor* BuildStand(FPipeLinesBench& bench, const FVector& place, const FVector& forward)
	{
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeStand"));
		hologram->Scroll(forward.X < 0 ? 18 : 0);
		bench.AimAt(*hologram, place);
		TArray<AActor*> children;
		return bench.Construct<AActor>(*hologram, children);
	}

	/** Prepares a place for the end of a pipe that leads along `way`. */
	FPipeEndCase AddPipeEnd(FPipeLinesBench& bench, EPipeEnd kind, const FVector& place, const FVector& way)
	{
		FPipeEndCase end;
		end.IntoPipe = way;
		switch (kind)
		{
		case EPipeEnd::Machine:
			end.Actor = bench.Place(TEXT("/Game/Pipes/Recipe_BuildTank"), FTransform(way.Rotation(), place));
			end.Partner = bench.FindEnd(end.Actor, TEXT("PipeOut"));
			end.Aim = end.Location = end.Partner->GetConnectorLocation();
			break;
		case EPipeEnd::Stand:
			end.Aim = place;
			end.Location = place + FVector(0, 0, 100);
			end.HasSupport = true;
			break;
		case EPipeEnd::Bracket:
			end.FaceNormal = FVector::RightVector;
			end.Actor = bench.Place(TEXT("/Game/Building/Recipe_HallWall"), FTransform(end.FaceNormal.Rotation(), place));
			end.Aim = place + FVector(0, 10, 100);
			end.Location = place + FVector(0, 100, 100);
			end.HasSupport = true;
			break;
		case EPipeEnd::OtherPipe:
			end.Actor = LayPipeTo(bench, place, way);
			end.Partner = CastChecked<AQPBuildablePipeline>(end.Actor)->GetConnection1();
			end.Aim = end.Location = end.Partner->GetConnectorLocation();
			break;
		case EPipeEnd::OldStand:
			end.Actor = BuildStand(bench, place, -way);
			end.Location = place + FVector(0, 0, 100);
			end.Aim = end.Location + way * 20;
			break;
		case EPipeEnd::AboveFloor:
		case EPipeEnd::BelowFloor:
			end.FaceNormal = end.IntoPipe = kind == EPipeEnd::AboveFloor ? FVector::UpVector : FVector::DownVector;
			end.Actor = end.Hole = bench.AddHole(place + FVector(0, 0, 1000));
			end.Aim = end.Hole->GetActorLocation() + end.FaceNormal * 60;
			end.Location = end.Hole->GetActorLocation();
		}
		return end;
	}

	/** Returns the finished preview of a pipe. A wide pipe begins as a normal one. */
	AQPHologram* DrawPipe(FPipeLinesBench& bench, const FPipeEndCase (&ends)[2], AQPBuildablePassthrough* passed, bool isWide)
	{
		AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
		for (const int32 index : {0, 1})
		{
			const FPipeEndCase& end = ends[index];
			const auto aim = [&] { bench.AimAtSide(*hologram, {end.Aim, end.Actor, end.FaceNormal}); };
			if (isWide && index == 1)
			{
				AQPHologram* const narrow = hologram;
				hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildWidePipe"));
				hologram->ReplaceHologram(narrow, true);
				narrow->Destroy();
			}
			// First, the player looks at a hole. This must not influence the pipe later.
			bench.AimAtSide(*hologram, {passed->GetActorLocation() + FVector(0, 0, 60), passed});
			aim();
			if (!end.Actor)
			{
				// The pipe leaves its first stand in the direction that the player chooses with the wheel.
				hologram->Scroll(index == 0 ? 18 : 0);
				aim();
				// The next click sets the height of the stand.
				hologram->DoMultiStepPlacement(false);
			}
			hologram->DoMultiStepPlacement(false);
			EXPECT_TRUE(hologram->IsChanged()) << "the right mouse button cancels this pipe first";
		}
		return hologram;
	}

	/** Expects that each support holds an end of the pipe, and is turned like this end. */
	void ExpectSupports(const AQPBuildablePipeline& pipe, const TArray<AActor*>& supports)
	{
		for (const AActor* const support : supports)
		{
			const auto* const holder = support->FindComponentByClass<UQPPipeConnectionComponentBase>();
			const FVector place = holder->GetComponentLocation();
			const bool isAtStart = place.Equals(pipe.GetConnection0()->GetComponentLocation(), 1);
			const UQPPipeConnectionComponentBase* const held = isAtStart ? pipe.GetConnection0() : pipe.GetConnection1();
			EXPECT_TRUE(place.Equals(held->GetComponentLocation(), 1)) << support->GetName();
			EXPECT_GT(FMath::Abs(holder->GetForwardVector() | held->GetForwardVector()), 0.99) << support->GetName();
		}
	}

	void ExpectEnds(const AQPBuildablePipeline& pipe, const FPipeEndCase (&ends)[2])
	{
		for (const int32 index : {0, 1})
		{
			SCOPED_TRACE(testing::Message() << "end " << index);
			const FPipeEndCase& end = ends[index];
			const UQPPipeConnectionComponentBase* const own = index ? pipe.GetConnection1() : pipe.GetConnection0();
			EXPECT_TRUE(own->GetComponentLocation().Equals(end.Location, 1)) << own->GetComponentLocation() << end.Location;
			EXPECT_GT(-own->GetForwardVector() | end.IntoPipe, 0.8) << own->GetForwardVector();
			EXPECT_EQ(own->GetConnection(), end.Partner);
			if (end.Hole)
			{
				const bool isAbove = end.IntoPipe.Z > 0;
				EXPECT_EQ(end.Hole->GetTopSnappedConnection(), isAbove ? own : nullptr);
				EXPECT_EQ(end.Hole->GetBottomSnappedConnection(), isAbove ? nullptr : own);
			}
		}
	}
}

TEST(PipeEnds, AreJoinedToEachOtherInEveryMode)
{
	FPipeLinesBench bench;
	AQPBuildablePassthrough* const passed = bench.AddHole(FVector(-5000, 0, 1000));
	int32 numPairs = 0;
	for (const EPipeEnd from : PipeEnds)
	{
		for (const EPipeEnd to : PipeEnds)
		{
			const FVector place(numPairs % 2 * 8000, numPairs / 2 * 1400 - 18000, 0);
			++numPairs;
			const FPipeEndCase ends[] = {AddPipeEnd(bench, from, place, FVector::ForwardVector),
				AddPipeEnd(bench, to, place + FVector(2500, 0, 0), FVector::BackwardVector)};
			for (const TCHAR* const mode :
				{TEXT("Mode_PipeBends"), TEXT("Mode_PipeSoft"), TEXT("Mode_PipeRisers"), TEXT("Mode_PipeLevel")})
			{
				SCOPED_TRACE(testing::Message() << int(from) << " to " << int(to) << ", " << FString(mode));
				bench.ChooseMode(*(FString(TEXT("Pipes/")) + mode));
				const bool isWide = FString(mode) == TEXT("Mode_PipeBends");
				AQPHologram* hologram = DrawPipe(bench, ends, passed, isWide);
				TArray<TSubclassOf<UQPHologramBuildModeDescriptor>> modes;
				hologram->GetSupportedBuildModes(modes);
				EXPECT_TRUE(modes.Contains(LoadSample<UQPHologramBuildModeDescriptor>(TEXT("Pipes"), mode)));
				// Pipes in holes are vertical there.
				const bool isPossible = FString(mode) != TEXT("Mode_PipeLevel") || (!ends[0].Hole && !ends[1].Hole);
				EXPECT_EQ(bench.GetReasons(*hologram).empty(), isPossible) << bench.GetReasons(*hologram);
				if (!isPossible)
				{
					hologram->Destroy();
					continue;
				}
				TArray<AActor*> parts;
				AQPBuildablePipeline* const pipe = bench.Construct<AQPBuildablePipeline>(*hologram, parts);
				ASSERT_TRUE(pipe);
				EXPECT_EQ(parts.Num(), int32(ends[0].HasSupport) + int32(ends[1].HasSupport));
				ExpectSupports(*pipe, parts);
				ExpectEnds(*pipe, ends);

				// The other kind of pipe replaces this one.
				FVector middle;
				FVector direction;
				pipe->GetLocationAndDirectionAtOffset(pipe->GetLength() / 2, middle, direction);
				hologram =
					bench.HoldRecipe(isWide ? TEXT("/Game/Pipes/Recipe_BuildPipe") : TEXT("/Game/Pipes/Recipe_BuildWidePipe"));
				bench.AimAt(*hologram, middle, pipe);
				EXPECT_EQ(bench.GetReasons(*hologram), "");
				EXPECT_TRUE(bench.Click(*hologram));
				AQPBuildablePipeline* const other = bench.Construct<AQPBuildablePipeline>(*hologram, parts);
				ASSERT_TRUE(other);
				IQPDismantleInterface::Execute_Upgrade(pipe, other);
				IQPDismantleInterface::Execute_Dismantle(pipe);
				ExpectEnds(*other, ends);
				parts.Add(other);
				for (AActor* const part : parts)
				{
					IQPDismantleInterface::Execute_Dismantle(part);
				}
			}
		}
	}
}

TEST(PipeEnds, SayWhyNoPipeFitsBetweenThem)
{
	FPipeLinesBench bench;
	const AQPBuildable* const tank = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	const UQPPipeConnectionComponent* const outlet = bench.FindEnd(tank, TEXT("PipeOut"));
	// Its inlet is 90 cm from the outlet.
	AQPBuildable* const next = bench.Place(TEXT("/Game/Pipes/Recipe_BuildTank"), FTransform(FVector(490, 0, 0)));
	const struct
	{
		const char* What;
		AActor* Actor;
		FVector End;
		UClass* Reason;
	} cases[] = {
		{"shorter than a piece", next, {290, 0, 100}, UQPCDPipeTooShort::StaticClass()},
		{"too close for a bend", nullptr, {330, 130, 0}, UQPCDPipeInvalidShape::StaticClass()},
		{"as long as can be", nullptr, {5790, 0, 0}, nullptr},
		{"longer", nullptr, {5810, 0, 0}, UQPCDPipeTooLong::StaticClass()},
	};
	for (const auto& [what, actor, end, reason] : cases)
	{
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
		bench.AimAt(*hologram, outlet->GetConnectorLocation(), outlet->GetOwner());
		EXPECT_FALSE(bench.Click(*hologram));
		bench.AimAt(*hologram, end, actor);
		EXPECT_EQ(bench.CanStand(*hologram), !reason) << what << ": " << bench.GetReasons(*hologram);
		EXPECT_TRUE(!reason || IsRefusedFor(*hologram, reason)) << what << ": " << bench.GetReasons(*hologram);
		if (!actor && reason)
		{
			// After two clicks there, the player can choose another end.
			for (const FVector& place : {end, FVector(2000, 0, 0), FVector(2000, 0, 0)})
			{
				EXPECT_FALSE(hologram->DoMultiStepPlacement(false)) << what;
				bench.AimAt(*hologram, place);
			}
			EXPECT_TRUE(bench.Click(*hologram)) << what;
		}
		hologram->Destroy();
		if (actor)
		{
			actor->Destroy();
		}
	}
}

/** Two players build at the same place. The second player's client does not know of the first building yet, but the server does. */
TEST(PipeEnds, AreNotBuiltWhereSomebodyElseWasFaster)
{
	FPipeLinesBench bench;
	AQPRecipeManager::Get(bench.World)->AddAvailableRecipe(FLinesBench::LoadRecipe(TEXT("/Game/Pipes/Recipe_BuildTubeStand")));
	// An aim without an actor stands for free ground.
	using FAim = FLinesBench::FAim;
	double y = -14500;
	const auto hold = [&](const TCHAR* recipe, const TArray<FAim>& clicks)
	{
		AQPHologram* const hologram = bench.HoldRecipe(*(FString(TEXT("/Game/Pipes/Recipe_Build")) + recipe));
		// Ends that are closer than 3 m would snap to each other.
		y += 350;
		for (int32 index = 0; index < clicks.Num(); ++index)
		{
			const FAim& aim = clicks[index];
			// A stand needs another click for its height.
			for (int32 click = 0; click < (aim.Actor ? 1 : 2); ++click)
			{
				bench.AimAt(*hologram, aim.Actor ? aim.Place : FVector(index * -2000, y, 0), aim.Actor);
				bench.Click(*hologram);
			}
		}
		return hologram;
	};
	TArray<AActor*> children;
	const auto lay = [&](const TCHAR* recipe) {
		return bench.Construct<AQPBuildablePipeBase>(*hold(recipe, {{}, {}}), children);
	};
	AQPBuildable* const tank = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector(0, -15000, 0));
	const FAim inlet = {bench.FindEnd(tank, TEXT("PipeIn"))->GetConnectorLocation(), tank};
	const FAim outlet = {bench.FindEnd(tank, TEXT("PipeOut"))->GetConnectorLocation(), tank};
	AQPBuildablePassthrough* const hole = bench.AddHole(FVector(-3000, -13000, 1000));
	const FAim below = {hole->GetActorLocation() - FVector(0, 0, 60), hole};
	AQPBuildablePipeBase* const pipe = lay(TEXT("Pipe"));
	AQPBuildablePipeBase* const tube = lay(TEXT("Tube"));
	const FAim endOfPipe = {pipe->GetConnection1()->GetConnectorLocation(), pipe};
	const FAim endOfTube = {tube->GetConnection1()->GetConnectorLocation(), tube};
	const struct
	{
		const char* What;
		const TCHAR* Recipe;
		TArray<FAim> Clicks;
	} cases[] = {
		{"start of a pipe", TEXT("Pipe"), {inlet, {}}},
		{"end of a pipe", TEXT("Pipe"), {{}, outlet}},
		{"the same side of a hole", TEXT("Pipe"), {{}, below}},
		{"valve at the end of a pipe", TEXT("PipeValve"), {endOfPipe}},
		{"entrance at the end of a tube", TEXT("TubeEntrance"), {endOfTube}},
	};
	for (const auto& [what, recipe, clicks] : cases)
	{
		AQPHologram* const slow = hold(recipe, clicks);
		const TArray<uint8> message = FHologramBench::Write(*slow);
		EXPECT_TRUE(bench.Construct<AActor>(*hold(recipe, clicks), children)) << what;
		const AQPHologram* const servers = bench.Read(message, slow->GetRecipe());
		ASSERT_TRUE(servers) << what;
		EXPECT_TRUE(IsRefusedFor(*servers, UQPCDInvalidPlacement::StaticClass())) << what << bench.GetReasons(*servers);
	}
}

TEST(PipeEnds, TurnAndTiltInBothDirections)
{
	FPipeLinesBench bench;
	FVector start(0, -9000, 0);
	for (const int32 steps : {2, -2})
	{
		// Each stand needs two clicks: for its place and for its height. The player turns the wheel before one of the clicks.
		for (const int32 turned : {0, 1, 2, 3})
		{
			SCOPED_TRACE(testing::Message() << steps << " steps before click " << turned);
			start.Y += 1000;
			AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
			for (int32 click = 0; click < 4; ++click)
			{
				const FVector aim = start + FVector(click / 2 * -2000, 0, click % 2 ? 190 : 0);
				if (click == 2)
				{
					AQPHologram* const narrow = hologram;
					hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildWidePipe"));
					hologram->ReplaceHologram(narrow, true);
					narrow->Destroy();
				}
				bench.AimAt(*hologram, aim);
				if (click == turned)
				{
					hologram->Scroll(steps);
					bench.AimAt(*hologram, aim);
				}
				EXPECT_EQ(bench.Click(*hologram), click == 3);
			}
			TArray<AActor*> stands;
			const AQPBuildablePipeline* const pipe = bench.Construct<AQPBuildablePipeline>(*hologram, stands);
			ASSERT_TRUE(pipe && stands.Num() == 2);
			for (const int32 end : {0, 1})
			{
				const AQPBuildablePipelineSupport* const stand = Cast<AQPBuildablePipelineSupport>(stands[end]);
				const bool isTurned = turned / 2 == end;
				const float yaw = isTurned && turned % 2 == 0 ? 10 * steps : 0;
				EXPECT_NEAR(FMath::Abs(FRotator::NormalizeAxis(stand->GetActorRotation().Yaw - yaw)), end ? 180 : 0, 6) << end;
				EXPECT_EQ(stand->GetVerticalAngle(), isTurned && turned % 2 ? 22.5f * steps : 0) << end;
				EXPECT_EQ(stand->GetSupportLength(), 200) << end;
				const UQPPipeConnectionComponentBase* const held = end ? pipe->GetConnection1() : pipe->GetConnection0();
				EXPECT_TRUE(held->GetComponentLocation().Equals(stand->GetSnapConnection()->GetComponentLocation(), 1)) << end;
				EXPECT_GT(FMath::Abs(held->GetForwardVector() | stand->GetSnapConnection()->GetForwardVector()), 0.99) << end;
			}
		}
	}
}

TEST(PipeEnds, HaveStandsOnlyOnGroundAndFloors)
{
	FPipeLinesBench bench;
	AQPBuildable* const floor = bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(3000, 0, 1000)));
	AQPBuildable* const old = bench.Build(TEXT("/Game/Pipes/Recipe_BuildPipeStand"), FVector::ZeroVector);
	const struct
	{
		AActor* Actor;
		FVector Aim;
		FVector Normal;
		bool IsPossible;
	} cases[] = {{floor, {3000, 0, 1050}, {0, 0, 1}, true}, {floor, {3000, 0, 950}, {0, 0, -1}, false},
		{floor, {3400, 0, 1000}, {1, 0, 0}, false}, {old, {0, 0, 100}, {0, 0, 1}, false}};
	for (const auto& [actor, aim, normal, isPossible] : cases)
	{
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeStand"));
		bench.AimAtSide(*hologram, {aim, actor, normal});
		EXPECT_EQ(hologram->IsHidden(), !isPossible) << aim << normal;
		hologram->Destroy();
	}
}

/** Without the wheel, pipes would leave their first wall only to one side. */
TEST(PipeEnds, TurnWithTheBracketThatHoldsThem)
{
	FPipeLinesBench bench;
	for (const bool isAtEnd : {false, true})
	{
		const FVector place(0, isAtEnd ? 3000 : 0, 0);
		const FPipeEndCase machine = AddPipeEnd(bench, EPipeEnd::Machine, place, FVector::ForwardVector);
		const FPipeEndCase bracket = AddPipeEnd(bench, EPipeEnd::Bracket, place + FVector(2500, 0, 0), FVector::BackwardVector);
		for (const int32 steps : {0, 1, -1})
		{
			SCOPED_TRACE(testing::Message() << steps << (isAtEnd ? " at the end" : " at the start"));
			AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
			for (const FPipeEndCase* const end : {isAtEnd ? &machine : &bracket, isAtEnd ? &bracket : &machine})
			{
				const auto aim = [&] { bench.AimAtSide(*hologram, {end->Aim, end->Actor, end->FaceNormal}); };
				aim();
				if (end == &bracket && steps != 0)
				{
					hologram->Scroll(steps);
					aim();
				}
				EXPECT_EQ(bench.Click(*hologram), end == (isAtEnd ? &bracket : &machine));
			}
			TArray<AActor*> brackets;
			AQPBuildablePipeline* const pipe = bench.Construct<AQPBuildablePipeline>(*hologram, brackets);
			ASSERT_TRUE(pipe);
			ExpectSupports(*pipe, brackets);
			const UQPPipeConnectionComponentBase* const own = isAtEnd ? pipe->GetConnection1() : pipe->GetConnection0();
			const FVector way = FVector::ForwardVector.RotateAngleAxis(45 * steps, FVector::RightVector);
			EXPECT_TRUE(own->GetForwardVector().Equals(isAtEnd ? way : -way, 0.01)) << own->GetForwardVector();
			brackets.Add(pipe);
			for (AActor* const part : brackets)
			{
				IQPDismantleInterface::Execute_Dismantle(part);
			}
		}
	}
}

TEST(PipeEnds, AreNudgedInAllDirections)
{
	FPipeLinesBench bench;
	AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
	const FVector places[] = {{0, 0, 0}, {-2000, 0, 0}};
	for (const int32 end : {0, 1})
	{
		bench.AimAt(*hologram, places[end]);
		hologram->LockHologramPosition(true);
		FVector expected = hologram->GetNudgeHologramTarget()->GetActorLocation();
		for (const FVector& way : {FVector::ForwardVector, FVector::RightVector, FVector::BackwardVector, FVector::LeftVector})
		{
			EXPECT_EQ(hologram->GetNudgeHologramTarget()->NudgeTowardsWorldDirection(way), ENudgeFailReason::NFR_Success);
			hologram->ResetConstructDisqualifiers();
			hologram->PreHologramPlacement(FHitResult());
			hologram->SetHologramNudgeLocation();
			hologram->PostHologramPlacement(FHitResult());
			expected += way * 100;
			const AActor* const stand = hologram->GetNudgeHologramTarget();
			EXPECT_TRUE(stand->GetActorLocation().Equals(expected, 1)) << end << way << stand->GetActorLocation() << expected;
			const USplineComponent* const spline = hologram->FindComponentByClass<USplineComponent>();
			const FVector place =
				spline->GetLocationAtDistanceAlongSpline(end ? spline->GetSplineLength() : 0, ESplineCoordinateSpace::World);
			EXPECT_TRUE(place.Equals(expected + FVector(0, 0, 100), 1)) << end << way << place;
		}
		hologram->LockHologramPosition(false);
		bench.AimAt(*hologram, places[end]);
		bench.Click(*hologram);
		bench.AimAt(*hologram, places[end]);
		bench.Click(*hologram);
	}
}

/** One hole goes through all three floors. */
TEST(PipeEnds, ConnectThroughAHoleInSeveralFloors)
{
	FPipeLinesBench bench;
	for (const double height : {800., 900.})
	{
		bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(0, 0, height)));
	}
	AQPBuildablePassthrough* const hole = bench.AddHole(FVector(0, 0, 1000));
	ASSERT_EQ(hole->GetSnappedBuildingThickness(), 300);
	const AQPBuildable* const tanks[] = {bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector(-1500, 0, 0)),
		bench.Place(TEXT("/Game/Pipes/Recipe_BuildTank"), FTransform(FVector(1500, 0, 1600)))};
	const AQPBuildablePipeline* pipes[2];
	for (const int32 isAbove : {0, 1})
	{
		const UQPPipeConnectionComponent* const port = bench.FindEnd(tanks[isAbove], isAbove ? TEXT("PipeIn") : TEXT("PipeOut"));
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
		bench.AimAt(*hologram, port->GetConnectorLocation(), port->GetOwner());
		EXPECT_FALSE(bench.Click(*hologram));
		bench.AimAt(*hologram, hole->GetActorLocation() + FVector(0, 0, isAbove ? 160 : -160), hole);
		EXPECT_TRUE(bench.Click(*hologram));
		TArray<AActor*> children;
		pipes[isAbove] = bench.Construct<AQPBuildablePipeline>(*hologram, children);
		ASSERT_TRUE(pipes[isAbove]);
		const USplineComponent* const spline = pipes[isAbove]->GetSplineComponent();
		const FVector end = spline->GetLocationAtDistanceAlongSpline(spline->GetSplineLength(), ESplineCoordinateSpace::World);
		EXPECT_NEAR(end.Z, hole->GetActorLocation().Z + (isAbove ? 125 : -125), 1) << "the rest belongs to the hole";
	}
	EXPECT_EQ(pipes[0]->GetConnection1()->GetConnection(), pipes[1]->GetConnection1());
}

/** Some players hold the button while they build, and release it at the end. */
TEST(PipeEnds, AreSetByReleasingTheButtonOnlyAtMachines)
{
	FPipeLinesBench bench;
	AQPBuildable* const first = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	AQPBuildable* const second = bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector(3000, 0, 0));
	const FVector outlet = bench.FindEnd(first, TEXT("PipeOut"))->GetConnectorLocation();
	const FVector inlet = bench.FindEnd(second, TEXT("PipeIn"))->GetConnectorLocation();
	AQPHologram* hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipe"));
	bench.AimAt(*hologram, outlet, first);
	EXPECT_FALSE(hologram->DoMultiStepPlacement(false));
	bench.AimAt(*hologram, FVector(1500, 0, 0));
	EXPECT_FALSE(hologram->DoMultiStepPlacement(true)) << "a stand needs a click";
	bench.AimAt(*hologram, inlet, second);
	EXPECT_TRUE(hologram->DoMultiStepPlacement(true));
	TArray<AActor*> children;
	AQPBuildablePipeline* const pipe = bench.Construct<AQPBuildablePipeline>(*hologram, children);
	ASSERT_TRUE(pipe && children.IsEmpty());

	hologram = bench.HoldRecipe(TEXT("/Game/Pipes/Recipe_BuildPipeValve"));
	bench.AimAt(*hologram, (outlet + inlet) / 2, pipe);
	EXPECT_FALSE(hologram->DoMultiStepPlacement(false));
	EXPECT_FALSE(hologram->DoMultiStepPlacement(true)) << "the player still turns it";
	EXPECT_TRUE(hologram->DoMultiStepPlacement(false));

	hologram = bench.HoldRecipe(TEXT("/Game/Railways/Recipe_BuildTrack"));
	bench.AimAt(*hologram, FVector(0, 3000, 0));
	EXPECT_FALSE(hologram->DoMultiStepPlacement(false));
	EXPECT_FALSE(hologram->DoMultiStepPlacement(true)) << "only the start is chosen";
	bench.AimAt(*hologram, FVector(3000, 3000, 0));
	EXPECT_TRUE(hologram->DoMultiStepPlacement(false));
}

/** A blueprint would lose what is connected outside. */
TEST(PipeEnds, MustBeInTheSameDraftingRoom)
{
	FPipeLinesBench bench;
	AQPBuildable* const room = bench.Place(TEXT("/Game/Blueprints/Recipe_BuildDraftingRoom"), FTransform(FVector::ZeroVector));
	const struct
	{
		double From;
		double To;
		bool IsPossible;
	} cases[] = {{1100, -1100, true}, {1100, -3000, false}, {3500, 1100, false}, {-3000, -5000, true}};
	for (const TCHAR* const recipe : {TEXT("/Game/Pipes/Recipe_BuildPipe"), TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"),
			 TEXT("/Game/Railways/Recipe_BuildTrack")})
	{
		for (const auto& [from, to, isPossible] : cases)
		{
			AQPHologram* const hologram = bench.HoldRecipe(recipe);
			const auto aim = [&](double x)
			{
				const bool isInside = FMath::Abs(x) < 1600;
				bench.AimAt(*hologram, FVector(x, 500, isInside ? 100 : 0), isInside ? room : nullptr);
			};
			aim(from);
			hologram->DoMultiStepPlacement(false);
			if (!FString(recipe).Contains(TEXT("Track")))
			{
				// The height of the stand or pole
				aim(from);
				hologram->DoMultiStepPlacement(false);
			}
			aim(to);
			EXPECT_EQ(!IsRefusedFor(*hologram, UQPCDDesignerWorldCommingling::StaticClass()), isPossible)
				<< FString(recipe) << from << to;
			hologram->Destroy();
		}
	}
}

TEST(PipeEnds, WarnOfMachinesBetweenThem)
{
	FPipeLinesBench bench;
	bench.Build(TEXT("/Game/Pipes/Recipe_BuildTank"), FVector::ZeroVector);
	for (const auto& [recipe, numClicks] : {TPair<const TCHAR*, int32>(TEXT("/Game/Pipes/Recipe_BuildPipe"), 2),
			 {TEXT("/Game/Pipes/Recipe_BuildTube"), 2}, {TEXT("/Game/Railways/Recipe_BuildTrack"), 1}})
	{
		for (const double aside : {0., 1000.})
		{
			AQPHologram* const hologram = bench.HoldRecipe(recipe);
			for (int32 click = 0; click < numClicks; ++click)
			{
				bench.AimAt(*hologram, FVector(2000, aside, 0));
				EXPECT_FALSE(bench.Click(*hologram));
			}
			// A track gets its shape in the second frame.
			for (const double x : {-1900., -2000.})
			{
				bench.AimAt(*hologram, FVector(x, aside, 0));
			}
			EXPECT_EQ(bench.GetReasons(*hologram), aside == 0 ? "\"QPCDEncroachingSoftClearance\" " : "") << FString(recipe);
			hologram->Destroy();
		}
	}
}
