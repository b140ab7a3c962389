#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Components/SplineComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPBuildablePole.h"
#include "LinesBench.h"
#include "SampleContent.h"

// Belts between all kinds of ends, and the poles that hold them

namespace
{
	const TCHAR* const BeltRecipe = TEXT("/Game/Conveyors/Recipe_BuildSlowBelt");
	const TCHAR* const FastBeltRecipe = TEXT("/Game/Conveyors/Recipe_BuildFastBelt");
	const TCHAR* const LiftRecipe = TEXT("/Game/Conveyors/Recipe_BuildLift");
	const TCHAR* const PoleRecipe = TEXT("/Game/Conveyors/Recipe_BuildBeltPole");
	const TCHAR* const StandRecipe = TEXT("/Game/Conveyors/Recipe_BuildBeltStand");

	class BeltEnds : public testing::Test
	{
	protected:
		AQPBuildable* PlaceSmelter(const FVector& place, double yaw = 0)
		{
			return Bench.Place(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FTransform(FRotator(0, yaw, 0), place));
		}
		AQPBuildableConveyorBelt* Construct(AQPHologram& hologram)
		{
			Supports.Empty();
			return Bench.Construct<AQPBuildableConveyorBelt>(hologram, Supports);
		}

		FLinesBench Bench;
		/** Poles, brackets and hangers that were built with the last belt */
		TArray<AActor*> Supports;
	};
}

TEST_F(BeltEnds, CanBeOnEitherSideOfAPole)
{
	AQPBuildable* const poles[] = {
		Bench.Place(PoleRecipe, FTransform::Identity), Bench.Place(PoleRecipe, FTransform(FVector(2000, 0, 0)))};
	for (const int32 first : {0, 1})
	{
		// The player aims at the near side of the second pole.
		const FVector near(first ? 10 : -10, 0, 80);
		const AQPBuildableConveyorBelt* const belt =
			Construct(*Bench.Draw(BeltRecipe, {{poles[first]->GetActorLocation() + near, poles[first]},
												  {poles[1 - first]->GetActorLocation() + near, poles[1 - first]}}));
		ASSERT_TRUE(belt);
		EXPECT_TRUE(Supports.IsEmpty());
		EXPECT_NEAR(belt->GetLength(), 2000, 5);
		EXPECT_NEAR(belt->GetActorLocation().X, first ? 2000 : 0, 1);
		belt->GetConnection0()->GetOwner()->Destroy();
	}
}

TEST_F(BeltEnds, HangBelowCeilingsAndAreTurned)
{
	AQPBuildable* ceilings[2];
	for (const int32 end : {0, 1})
	{
		ceilings[end] = Bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(-2000 * end, 0, 600)));
	}
	for (const int32 turned : {-1, 0, 1})
	{
		SCOPED_TRACE(turned);
		AQPHologram* const hologram = Bench.HoldRecipe(BeltRecipe);
		for (const int32 end : {0, 1})
		{
			const FLinesBench::FAim aim = {
				ceilings[end]->GetActorLocation() - FVector(0, 0, 50), ceilings[end], FVector::DownVector};
			Bench.AimAtSide(*hologram, aim);
			if (end == turned)
			{
				hologram->Scroll(2);
				Bench.AimAtSide(*hologram, aim);
			}
			EXPECT_EQ(Bench.Click(*hologram), end == 1);
		}
		const AQPBuildableConveyorBelt* const belt = Construct(*hologram);
		ASSERT_TRUE(belt && Supports.Num() == 2);
		for (const int32 end : {0, 1})
		{
			EXPECT_TRUE(Supports[end]->GetActorLocation().Equals(ceilings[end]->GetActorLocation() - FVector(0, 0, 50), 1));
			// Without a turn, the belt runs straight from one hanger to the other.
			const UQPFactoryConnectionComponent* const connection = end ? belt->GetConnection1() : belt->GetConnection0();
			const double turn = FRotator::NormalizeAxis(connection->GetComponentRotation().Yaw - 180 * end);
			EXPECT_NEAR(turn, end == turned ? 20 : 0, 1);
		}
		for (AActor* const support : Supports)
		{
			support->Destroy();
		}
		belt->GetConnection0()->GetOwner()->Destroy();
	}
}

TEST_F(BeltEnds, LeadFromOutletsToInletsWhicheverIsClickedFirst)
{
	AQPBuildable* const smelters[] = {PlaceSmelter(FVector::ZeroVector), PlaceSmelter(FVector(3000, 1000, 0))};
	// The belt is longer if it has corners.
	for (const auto& [mode, length] :
		{TPair<const TCHAR*, double>(TEXT("Conveyors/Mode_BeltCurved"), 2800), {TEXT("Conveyors/Mode_BeltCorners"), 3430}})
	{
		Bench.ChooseMode(mode);
		for (const int32 first : {0, 1})
		{
			SCOPED_TRACE(testing::Message() << FString(mode) << first);
			AQPHologram* const slow = Bench.HoldRecipe(BeltRecipe);
			const FVector port = FindConnection(
				smelters[first], first ? EFactoryConnectionDirection::FCD_INPUT : EFactoryConnectionDirection::FCD_OUTPUT)
									 ->GetConnectorLocation();
			Bench.AimAt(*slow, port, smelters[first]);
			EXPECT_FALSE(Bench.Click(*slow));
			EXPECT_EQ(Bench.ShowsItemsLeaving(*slow), first == 0);
			AQPHologram* const fast = Bench.HoldRecipe(FastBeltRecipe);
			fast->ReplaceHologram(slow, true);
			slow->Destroy();
			EXPECT_EQ(Bench.ShowsItemsLeaving(*fast), first == 0);
			// The belt finds the fitting port, even if the player aims closer to the other one.
			Bench.AimAt(*fast, smelters[1 - first]->GetActorLocation() + FVector(first ? -50 : 50, 0, 100), smelters[1 - first]);
			EXPECT_EQ(Bench.ShowsItemsLeaving(*fast), first == 0);
			EXPECT_TRUE(Bench.Click(*fast));
			AQPBuildableConveyorBelt* const belt = Construct(*fast);
			ASSERT_TRUE(belt);
			EXPECT_TRUE(Supports.IsEmpty());
			EXPECT_EQ(
				belt->GetConnection0()->GetConnection(), FindConnection(smelters[0], EFactoryConnectionDirection::FCD_OUTPUT));
			EXPECT_EQ(
				belt->GetConnection1()->GetConnection(), FindConnection(smelters[1], EFactoryConnectionDirection::FCD_INPUT));
			EXPECT_NEAR(belt->GetLength(), length, 50);
			IQPDismantleInterface::Execute_Dismantle(belt);
		}
	}
}

TEST_F(BeltEnds, ReachTheOtherSideOfAWallIfTheWheelIsTurned)
{
	AQPBuildable* const smelter = PlaceSmelter(FVector::ZeroVector);
	AQPBuildable* const wall = Bench.Place(TEXT("/Game/Building/Recipe_HallWall"), FTransform(FVector(2000, 800, 0)));
	AQPHologram* const hologram = Bench.HoldRecipe(BeltRecipe);
	Bench.AimAt(*hologram, FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation(), smelter);
	EXPECT_FALSE(Bench.Click(*hologram));
	const FLinesBench::FAim nearSide = {{1990, 800, 200}, wall, {-1, 0, 0}};
	Bench.AimAtSide(*hologram, nearSide);
	const USplineComponent* const spline = hologram->FindComponentByClass<USplineComponent>();
	const float length = spline->GetSplineLength();
	hologram->Scroll(1);
	Bench.AimAtSide(*hologram, nearSide);
	EXPECT_GT(spline->GetSplineLength(), length + 300);
	AQPHologram* const fast = Bench.HoldRecipe(FastBeltRecipe);
	fast->ReplaceHologram(hologram, true);
	Bench.AimAtSide(*fast, nearSide);
	EXPECT_GT(fast->FindComponentByClass<USplineComponent>()->GetSplineLength(), length + 300) << "of another kind";
}

TEST_F(BeltEnds, KeepTheirPolesWhenAFasterBeltIsChosen)
{
	AQPHologram* const slow = Bench.HoldRecipe(BeltRecipe);
	const auto aim = [&](AQPHologram& hologram, const FVector& place, int32 turns)
	{
		Bench.AimAt(hologram, place);
		hologram.Scroll(turns);
		Bench.AimAt(hologram, place);
	};
	aim(*slow, FVector(0, 0, 0), 3);
	EXPECT_FALSE(Bench.Click(*slow));
	EXPECT_TRUE(slow->IsValidHitResult(FHitResult())) << "the player looks at the sky";
	aim(*slow, FVector(0, 0, 220), 0);
	EXPECT_FALSE(Bench.Click(*slow));
	aim(*slow, FVector(-2000, 0, 0), 3);
	AQPHologram* const fast = Bench.HoldRecipe(FastBeltRecipe);
	fast->ReplaceHologram(slow, true);
	slow->Destroy();
	aim(*fast, FVector(-2000, 0, 0), 0);
	EXPECT_FALSE(Bench.Click(*fast));
	aim(*fast, FVector(-2000, 0, 320), 0);
	EXPECT_TRUE(Bench.Click(*fast));
	ASSERT_TRUE(Construct(*fast));
	ASSERT_EQ(Supports.Num(), 2);
	for (const int32 end : {0, 1})
	{
		EXPECT_TRUE(Supports[end]->GetActorLocation().Equals(FVector(-2000 * end, 0, 0), 1));
		EXPECT_EQ(CastChecked<AQPBuildablePole>(Supports[end])->GetPoleHeight(), end ? 300 : 200);
		EXPECT_NEAR(Supports[end]->GetActorRotation().Yaw, end ? -150 : 30, 0.1);
	}

	// The first pole stands on a floor, where a pipe is in its way. The player is only warned of that.
	AQPBuildable* const floor = Bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(0, 4000, 550)));
	Bench.Place(TEXT("/Game/Pipes/Recipe_BuildPipeStand"), FTransform(FVector(0, 4000, 600)));
	AQPHologram* belt = Bench.HoldRecipe(BeltRecipe);
	for (int32 click = 0; click < 2; ++click)
	{
		Bench.AimAt(*belt, FVector(0, 4000, 600), floor);
		EXPECT_FALSE(Bench.Click(*belt));
	}
	for (const TCHAR* const recipe : {BeltRecipe, FastBeltRecipe})
	{
		AQPHologram* const next = Bench.HoldRecipe(recipe);
		next->ReplaceHologram(belt, true);
		belt->Destroy();
		belt = next;
		Bench.AimAt(*belt, FVector(-2400, 4000, 0));
		EXPECT_TRUE(Bench.CanStand(*belt)) << Bench.GetReasons(*belt);
	}
}

TEST_F(BeltEnds, AreNudgedAndLineUpLikePoles)
{
	AQPBuildable* const smelter = PlaceSmelter(FVector::ZeroVector);
	const FVector outlet = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation();
	AQPHologram* const hologram = Bench.HoldRecipe(BeltRecipe);
	Bench.AimAt(*hologram, outlet, smelter);
	EXPECT_FALSE(Bench.Click(*hologram));
	const AQPHologram* const pole = hologram->FindChildHologramByName(TEXT("Pole1"));
	const FVector aside(1500, 25, 0);
	Bench.AimAt(*hologram, aside);
	EXPECT_TRUE(pole->GetActorLocation().Equals(aside, 1)) << pole->GetActorLocation();
	hologram->SetSnapToGuideLines(true);
	Bench.AimAt(*hologram, aside);
	EXPECT_TRUE(pole->GetActorLocation().Equals(FVector(1500, 0, 0), 1)) << pole->GetActorLocation();
	EXPECT_TRUE(Bench.Nudge(*hologram, FVector(0, 100, 0)));
	EXPECT_TRUE(pole->GetActorLocation().Equals(FVector(1500, 100, 0), 1)) << pole->GetActorLocation();
	const USplineComponent* const spline = hologram->FindComponentByClass<USplineComponent>();
	EXPECT_NEAR(spline->GetLocationAtDistanceAlongSpline(spline->GetSplineLength(), ESplineCoordinateSpace::World).Y, 100, 1);
}

/** Some players hold the button while they build, and release it at the end. */
TEST_F(BeltEnds, AreSetByReleasingTheButtonOnlyAtMachines)
{
	AQPBuildable* const smelters[] = {PlaceSmelter(FVector::ZeroVector), PlaceSmelter(FVector(3000, 0, 0))};
	AQPHologram* const hologram = Bench.HoldRecipe(BeltRecipe);
	Bench.AimAt(
		*hologram, FindConnection(smelters[0], EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation(), smelters[0]);
	EXPECT_FALSE(Bench.Click(*hologram));
	Bench.AimAt(*hologram, FVector(1500, 0, 0));
	EXPECT_FALSE(hologram->DoMultiStepPlacement(true));
	Bench.AimAt(
		*hologram, FindConnection(smelters[1], EFactoryConnectionDirection::FCD_INPUT)->GetConnectorLocation(), smelters[1]);
	EXPECT_TRUE(hologram->DoMultiStepPlacement(true));
	EXPECT_TRUE(Construct(*hologram));
	EXPECT_TRUE(Supports.IsEmpty());
}

TEST_F(BeltEnds, PolesAreAsHighAsThePlayerAims)
{
	AQPBuildable* const floor = Bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(0, 0, 100)));
	AQPHologram* hologram = Bench.HoldRecipe(PoleRecipe);
	Bench.AimAtSide(*hologram, {floor->GetActorLocation() + FVector(400, 0, 0), floor, FVector::ForwardVector});
	EXPECT_TRUE(hologram->IsHidden()) << "at the side of a floor";
	hologram->Destroy();

	hologram = Bench.Draw(PoleRecipe, {{{0, 0, 150}, floor}, {{0, 0, 470}}});
	FBox shown(ForceInit);
	hologram->ForEachComponent<UStaticMeshComponent>(
		false, [&](const UStaticMeshComponent* mesh) { shown += mesh->Bounds.GetBox(); });
	EXPECT_NEAR(shown.Max.Z, 150 + 280, 1);
	const AQPBuildablePole* const pole = Bench.Construct<AQPBuildablePole>(*hologram, Supports);
	ASSERT_TRUE(pole);
	EXPECT_EQ(pole->GetPoleHeight(), 300);
}

TEST_F(BeltEnds, StandsStackAndEndBelowCeilings)
{
	AQPBuildable* const stand = Bench.Place(StandRecipe, FTransform(FRotator(0, 30, 0), FVector(0, 0, 0)));
	AQPHologram* hologram = Bench.HoldRecipe(StandRecipe);
	Bench.AimAt(*hologram, FVector(0, 0, 150), stand);
	EXPECT_FALSE(hologram->IsHidden());
	EXPECT_TRUE(hologram->GetActorTransform().Equals(FTransform(FRotator(0, 30, 0), FVector(0, 0, 200)), 0.1));
	EXPECT_TRUE(Bench.CanStand(*hologram));
	hologram->Destroy();

	Bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(3000, 0, 1000)));
	Bench.ChooseMode(TEXT("Conveyors/Mode_Stacking"));
	const struct
	{
		FVector Foot;
		double Height;
		int32 Count;
		bool CanStand;
	} cases[] = {{{3000, 0, 0}, 700, 4, true}, {{3000, 0, 0}, 1100, 6, false}, {{6000, 0, 0}, 5000, 10, true}};
	for (const auto& [foot, height, count, canStand] : cases)
	{
		hologram = Bench.HoldRecipe(StandRecipe);
		Bench.AimAt(*hologram, foot);
		EXPECT_FALSE(Bench.Click(*hologram));
		Bench.AimAt(*hologram, foot + FVector(0, 0, height));
		EXPECT_EQ(hologram->GetBaseCostMultiplier(), count);
		EXPECT_EQ(Bench.CanStand(*hologram), canStand) << Bench.GetReasons(*hologram);
		hologram->Destroy();
	}
}

/** A blueprint cannot contain half a belt, lift or wire. */
TEST_F(BeltEnds, MustBeInTheSameDraftingRoom)
{
	Bench.World->SpawnActor<AQPBuildableBlueprintDesigner>(
		LoadSample<AQPBuildableBlueprintDesigner>(TEXT("Blueprints/Build_DraftingRoom")), FTransform::Identity);
	AQPBuildable* const smelter = PlaceSmelter(FVector(0, 0, 100));
	const FVector outlet = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation();
	const TPair<const TCHAR*, FLinesBench::FAim> cases[] = {{BeltRecipe, {{3000, 0, 0}}}, {LiftRecipe, {{300, 0, 3500}}},
		{TEXT("/Game/Recipes/Recipe_BuildPowerLine"), {{3000, 0, 0}}}};
	for (const auto& [recipe, outside] : cases)
	{
		AQPHologram* const hologram = Bench.HoldRecipe(recipe);
		Bench.AimAt(*hologram, outlet, smelter);
		EXPECT_FALSE(Bench.Click(*hologram));
		Bench.AimAtSide(*hologram, outside);
		EXPECT_TRUE(IsRefusedFor(*hologram, UQPCDDesignerWorldCommingling::StaticClass())) << Bench.GetReasons(*hologram);
		hologram->Destroy();
	}
}

TEST_F(BeltEnds, ForgetWhereThePlayerAimedBefore)
{
	AQPBuildable* const smelter = PlaceSmelter(FVector::ZeroVector);
	const UQPFactoryConnectionComponent* const outlet = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT);
	AQPHologram* const hologram = Bench.HoldRecipe(BeltRecipe);
	for (const FVector& place : {FVector(-1000, 0, 0), FVector(-3000, 0, 0)})
	{
		Bench.AimAt(*hologram, outlet->GetConnectorLocation(), smelter);
		Bench.AimAt(*hologram, place);
		EXPECT_FALSE(Bench.Click(*hologram));
		EXPECT_EQ(Bench.Click(*hologram), place.X < -1000);
	}
	EXPECT_TRUE(Construct(*hologram));
	EXPECT_EQ(Supports.Num(), 2);
	EXPECT_FALSE(outlet->IsConnected());
}

TEST_F(BeltEnds, CanBeChosenAgainAfterAClickTooFarAway)
{
	AQPBuildable* const smelter = PlaceSmelter(FVector::ZeroVector);
	const UQPFactoryConnectionComponent* const outlet = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT);
	AQPHologram* const hologram = Bench.HoldRecipe(BeltRecipe);
	Bench.AimAt(*hologram, outlet->GetConnectorLocation(), smelter);
	EXPECT_FALSE(Bench.Click(*hologram));
	for (const double distance : {9000, 9000, 2000, 2000})
	{
		Bench.AimAt(*hologram, FVector(distance, 0, 0));
		hologram->DoMultiStepPlacement(false);
	}
	EXPECT_TRUE(Construct(*hologram));
	ASSERT_EQ(Supports.Num(), 1);
	EXPECT_TRUE(Supports[0]->GetActorLocation().Equals(FVector(2000, 0, 0), 1)) << Supports[0]->GetActorLocation();
}

/** Belts, lifts, splitters, switches and poles can replace similar buildings. */
TEST_F(BeltEnds, ReplaceOthersOnlyWhileThePlayerAimsAtThem)
{
	const TPair<const TCHAR*, const TCHAR*> cases[] = {
		{TEXT("/Game/Recipes/Recipe_BuildLowPole"), TEXT("/Game/Recipes/Recipe_BuildHighPole")},
		{TEXT("/Game/Recipes/Recipe_BuildPowerSwitch"), TEXT("/Game/Recipes/Recipe_BuildPrioritySwitch")},
		{TEXT("/Game/Conveyors/Recipe_BuildSplitter"), TEXT("/Game/Conveyors/Recipe_BuildSorter")},
		{LiftRecipe, TEXT("/Game/Conveyors/Recipe_BuildSlowLift")}, {BeltRecipe, FastBeltRecipe}};
	for (const auto& [old, recipe] : cases)
	{
		SCOPED_TRACE(testing::PrintToString(FString(recipe)));
		AQPBuildable* const stands = Bench.Place(old, FTransform(FRotator(0, 30, 0), FVector(0, 3000, 0)));
		AQPHologram* const hologram = Bench.HoldRecipe(recipe);
		hologram->SetSnapToGuideLines(true);
		Bench.AimAt(*hologram, FVector(0, 3000, 50), stands);
		EXPECT_EQ(hologram->GetUpgradedActor(), stands);
		EXPECT_TRUE(hologram->GetActorTransform().Equals(stands->GetActorTransform(), 0.1));
		Bench.AimAt(*hologram, FVector(2000, 5000, 0));
		EXPECT_FALSE(hologram->GetUpgradedActor());
		hologram->Destroy();
		stands->Destroy();
	}
}

/** Tests belts and lifts. */
TEST_F(BeltEnds, WarnOfMachinesBetweenThem)
{
	// Places of the machine, the second end and the obstacle
	const struct
	{
		const TCHAR* Recipe;
		FVector Machine;
		FVector End;
		FVector Obstacle;
	} cases[] = {{BeltRecipe, {0, 0, 0}, {3000, 0, 0}, {1500, 0, 0}},
		{LiftRecipe, {0, 5000, 0}, {300, 5000, 1300}, {300, 5000, 500}},
		{LiftRecipe, {0, 9000, 1200}, {300, 9000, 100}, {300, 9000, 500}}};
	for (const auto& [recipe, machine, end, place] : cases)
	{
		SCOPED_TRACE(machine.Y);
		AQPBuildable* const smelter = PlaceSmelter(machine);
		AQPHologram* const hologram = Bench.HoldRecipe(recipe);
		Bench.AimAt(*hologram, FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation(), smelter);
		EXPECT_FALSE(Bench.Click(*hologram));
		Bench.AimAt(*hologram, end);
		EXPECT_EQ(Bench.GetReasons(*hologram), "");
		PlaceSmelter(place);
		Bench.AimAt(*hologram, end);
		EXPECT_NE(Bench.GetReasons(*hologram).find("Clearance"), std::string::npos) << Bench.GetReasons(*hologram);
	}
}
