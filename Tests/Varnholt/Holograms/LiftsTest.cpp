#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Holograms/Logistics/QPConveyorLiftHologram.h"
#include "LinesBench.h"
#include "Pipes/QPBuildablePassthrough.h"

// Lifts, splitters and mergers at all kinds of ends

namespace
{
	const TCHAR* const BeltRecipe = TEXT("/Game/Conveyors/Recipe_BuildSlowBelt");
	const TCHAR* const LiftRecipe = TEXT("/Game/Conveyors/Recipe_BuildLift");
	const TCHAR* const SlowLiftRecipe = TEXT("/Game/Conveyors/Recipe_BuildSlowLift");
	const TCHAR* const SplitterRecipe = TEXT("/Game/Conveyors/Recipe_BuildSplitter");
	const TCHAR* const MergerRecipe = TEXT("/Game/Conveyors/Recipe_BuildMerger");

	class Lifts : public testing::Test
	{
	protected:
		/** Places a smelter. A lift at its outlet stands 300 cm in front of the smelter's center, and one at its inlet 300 cm behind it. */
		AQPBuildable* PlaceSmelter(const FVector& place, double yaw = 0)
		{
			return Bench.Place(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), FTransform(FRotator(0, yaw, 0), place));
		}
		AQPBuildableConveyorLift* Draw(const TCHAR* recipe, const TArray<FLinesBench::FAim>& clicks)
		{
			return Bench.Construct<AQPBuildableConveyorLift>(*Bench.Draw(recipe, clicks), Children);
		}
		/** Builds a belt from (0, y) to (-1500, y), with a pole at each end. */
		AQPBuildableConveyorBelt* DrawBelt(double y)
		{
			const FVector start(0, y, 0);
			const FVector end(-1500, y, 0);
			return Bench.Construct<AQPBuildableConveyorBelt>(*Bench.Draw(BeltRecipe, {{start}, {start}, {end}, {end}}), Children);
		}
		/** Builds a floor at this place, with a hole for lifts in it. */
		AQPBuildablePassthrough* BuildHole(const FVector& floor)
		{
			return Bench.AddHole(floor, TEXT("/Game/Building/Recipe_LiftHole"));
		}

		FLinesBench Bench;
		TArray<AActor*> Children;
	};
}

/** The machines decide where the items go. The build mode only applies to lifts that begin at a free place. */
TEST_F(Lifts, LeadFromOutletsToInletsWhicheverIsClickedFirst)
{
	// The upper smelter is turned around, so each outlet is above or below an inlet.
	const AQPBuildable* const smelters[] = {PlaceSmelter(FVector::ZeroVector), PlaceSmelter(FVector(0, 0, 800), 180)};
	for (const TCHAR* const mode : {TEXT("Conveyors/Mode_LiftUp"), TEXT("Conveyors/Mode_LiftDown")})
	{
		Bench.ChooseMode(mode);
		for (const int32 from : {0, 1})
		{
			UQPFactoryConnectionComponent* const ends[] = {
				FindConnection(smelters[from], EFactoryConnectionDirection::FCD_OUTPUT),
				FindConnection(smelters[1 - from], EFactoryConnectionDirection::FCD_INPUT)};
			for (const int32 first : {0, 1})
			{
				SCOPED_TRACE(testing::Message() << FString(mode) << " from " << from << ", first click at " << first);
				AQPHologram* const hologram = Bench.HoldRecipe(LiftRecipe);
				Bench.AimAt(*hologram, ends[first]->GetConnectorLocation(), ends[first]->GetOwner());
				EXPECT_FALSE(Bench.Click(*hologram));
				const FVector foot = hologram->GetActorLocation();
				Bench.AimAt(*hologram, FVector(foot.X, foot.Y, ends[1 - first]->GetComponentLocation().Z + 20));
				EXPECT_EQ(Bench.ShowsItemsLeaving(*hologram), first == 0);
				EXPECT_TRUE(Bench.Click(*hologram));
				AQPBuildableConveyorLift* const lift = Bench.Construct<AQPBuildableConveyorLift>(*hologram, Children);
				ASSERT_TRUE(lift);
				EXPECT_EQ(lift->GetConnection0()->GetConnection(), ends[0]);
				EXPECT_EQ(lift->GetConnection1()->GetConnection(), ends[1]);
				EXPECT_EQ(lift->GetIsReversed(), first == 1);
				IQPDismantleInterface::Execute_Dismantle(lift);
			}
		}
	}
}

/** Players also begin at the machine above, and lead the lift down into the floor. */
TEST_F(Lifts, ConnectThroughAFloorHoleWhenDrawnDown)
{
	double x = 0;
	for (const bool startsAbove : {true, false})
	{
		for (const bool carriesUp : {true, false})
		{
			SCOPED_TRACE(testing::Message() << startsAbove << carriesUp);
			Bench.ChooseMode(carriesUp ? TEXT("Conveyors/Mode_LiftDown") : TEXT("Conveyors/Mode_LiftUp"));
			AQPBuildablePassthrough* const hole = BuildHole(FVector(x += 3000, 0, 1000));
			ASSERT_TRUE(hole);
			const FVector middle = hole->GetActorLocation();
			UQPFactoryConnectionComponent* const port =
				FindConnection(PlaceSmelter(middle + FVector(carriesUp ? 300 : -300, 0, 600)),
					carriesUp ? EFactoryConnectionDirection::FCD_INPUT : EFactoryConnectionDirection::FCD_OUTPUT);
			const auto buildUpper = [&] {
				return Draw(LiftRecipe, {{port->GetConnectorLocation(), port->GetOwner()}, {middle + FVector(0, 0, 60), hole}});
			};
			const auto buildLower = [&]
			{
				// The end of the upper lift sticks out of the floor.
				AActor* const aimed = hole->GetTopSnappedConnection() ? hole->GetTopSnappedConnection()->GetOwner() : hole;
				return Draw(SlowLiftRecipe, {{middle - FVector(0, 0, 60), aimed}, {middle * FVector(1, 1, 0)}});
			};
			AQPBuildableConveyorLift* const first = startsAbove ? buildUpper() : buildLower();
			AQPBuildableConveyorLift* const second = startsAbove ? buildLower() : buildUpper();
			ASSERT_TRUE(first && second);
			AQPBuildableConveyorLift* lifts[] = {startsAbove ? first : second, startsAbove ? second : first};
			const auto getEnd = [&](int32 lift, bool isUpper)
			{ return isUpper == carriesUp ? lifts[lift]->GetConnection1() : lifts[lift]->GetConnection0(); };
			EXPECT_EQ(getEnd(0, true)->GetConnection(), port);
			EXPECT_EQ(getEnd(0, false)->GetConnection(), getEnd(1, true));

			// Other lifts replace them, and stay in the hole.
			for (AQPBuildableConveyorLift*& lift : lifts)
			{
				AQPBuildableConveyorLift* const next = Draw(lift == lifts[0] ? SlowLiftRecipe : LiftRecipe,
					{{lift->GetActorLocation() + lift->GetTopTransform().GetTranslation() / 2, lift}});
				ASSERT_TRUE(next);
				IQPDismantleInterface::Execute_Upgrade(lift, next);
				IQPDismantleInterface::Execute_Dismantle(lift);
				lift = next;
			}
			EXPECT_EQ(hole->GetTopSnappedConnection(), getEnd(0, false));
			EXPECT_EQ(hole->GetBottomSnappedConnection(), getEnd(1, true));
			EXPECT_EQ(getEnd(0, false)->GetConnection(), getEnd(1, true));
		}
	}
}

/** The shaft of slow lifts shows in which direction it carries items. */
TEST_F(Lifts, LookLikeTheirPreviews)
{
	for (const TCHAR* const mode : {TEXT("Conveyors/Mode_LiftUp"), TEXT("Conveyors/Mode_LiftDown")})
	{
		Bench.ChooseMode(mode);
		AQPHologram* const hologram = Bench.Draw(SlowLiftRecipe, {{FVector::ZeroVector}, {FVector(0, 0, 800)}});
		TArray<TPair<const UStaticMesh*, FTransform>> shown;
		hologram->ForEachComponent<UStaticMeshComponent>(false,
			[&](const UStaticMeshComponent* piece) { shown.Emplace(piece->GetStaticMesh(), piece->GetRelativeTransform()); });
		AQPBuildableConveyorLift* const lift = Bench.Construct<AQPBuildableConveyorLift>(*hologram, Children);
		ASSERT_TRUE(lift);
		for (const FInstanceData& piece : lift->GetActorLightweightInstanceData_Implementation())
		{
			// The preview leaves out the connectors in front of the shaft.
			const bool isShaft = piece.RelativeTransform.GetLocation().Size2D() < 1;
			EXPECT_TRUE(!isShaft || shown.ContainsByPredicate([&piece](const auto& other)
										{ return other.Key == piece.Mesh && other.Value.Equals(piece.RelativeTransform, 0.1); }))
				<< FString(mode) << ": " << piece.RelativeTransform.GetLocation();
		}
		IQPDismantleInterface::Execute_Dismantle(lift);
	}
}

/** Two players build at the same time. The second player's client does not know of the first lift yet, but the server does. */
TEST_F(Lifts, AreNotBuiltInAHoleWhereSomebodyElseWasFaster)
{
	AQPBuildablePassthrough* const hole = BuildHole(FVector(0, 0, 1000));
	const FVector middle = hole->GetActorLocation();
	const auto hold = [&](double side) {
		return Bench.Draw(LiftRecipe, {{middle + FVector(0, 0, 60 * side), hole}, {middle + FVector(0, 0, 800 * side)}});
	};
	AQPHologram* const slow = hold(1);
	AQPHologram* const other = hold(-1);
	const TArray<uint8> messages[] = {FHologramBench::Write(*slow), FHologramBench::Write(*other)};
	ASSERT_TRUE(Bench.Construct<AQPBuildableConveyorLift>(*hold(1), Children));
	const std::string reasons = Bench.GetReasons(*Bench.Read(messages[0], slow->GetRecipe()));
	EXPECT_NE(reasons.find("InvalidPlacement"), std::string::npos) << reasons;
	AQPHologram* const below = Bench.Read(messages[1], other->GetRecipe());
	EXPECT_EQ(Bench.GetReasons(*below), "") << "below the floor, there is room";
	below->Construct(Children, FNetConstructionID());
	const UQPFactoryConnectionComponent* const end = Cast<UQPFactoryConnectionComponent>(hole->GetTopSnappedConnection());
	EXPECT_TRUE(end && end->GetConnection() == hole->GetBottomSnappedConnection())
		<< "the second lift carries items the other way, so that both are joined";
}

TEST_F(Lifts, CanBeRotatedAtBothEndsAndHaveAMaximumHeight)
{
	AQPBuildable* const pole = Bench.Place(TEXT("/Game/Conveyors/Recipe_BuildBeltPole"), FTransform(FVector(0, 3000, 0)));
	AQPBuildable* const smelter = PlaceSmelter(FVector(0, 6000, 8000));
	const FVector outlet = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation();
	// The player looks at this lift while she chooses the height of hers.
	AQPBuildable* const other = Bench.Place(SlowLiftRecipe, FTransform(FVector(0, -3000, 0)));
	const struct
	{
		FLinesBench::FAim Foot;
		FVector Facing;
		double Way;
	} cases[] = {{{FVector(0, 0, 0)}, {1, 0, 0}, 1}, {{FVector(10, 3000, 80), pole}, {-1, 0, 0}, 1},
		{{FVector(-10, 3000, 80), pole}, {1, 0, 0}, 1}, {{outlet, smelter}, {-1, 0, 0}, -1}};
	for (const auto& [foot, facing, way] : cases)
	{
		SCOPED_TRACE(foot.Place.Y);
		AQPHologram* const hologram = Bench.HoldRecipe(LiftRecipe);
		Bench.AimAtSide(*hologram, foot);
		EXPECT_TRUE(hologram->GetActorForwardVector().Equals(facing, 0.01)) << hologram->GetActorForwardVector();
		EXPECT_FALSE(Bench.Click(*hologram));
		EXPECT_TRUE(hologram->IsValidHitResult(FHitResult())) << "the player looks at the sky";
		hologram->Scroll(1);
		Bench.AimAt(*hologram, hologram->GetActorLocation() + FVector(0, 0, 100 * way), other);
		EXPECT_EQ(CastChecked<AQPConveyorLiftHologram>(hologram)->GetHeight(), 400);
		Bench.AimAt(*hologram, hologram->GetActorLocation() + FVector(0, 0, 7000 * way), other);
		EXPECT_FALSE(hologram->GetUpgradedActor());
		EXPECT_TRUE(Bench.Click(*hologram));
		AQPBuildableConveyorLift* const lift = Bench.Construct<AQPBuildableConveyorLift>(*hologram, Children);
		ASSERT_TRUE(lift);
		EXPECT_EQ(lift->GetTopTransform().GetTranslation().Z, 4800 * way);
		EXPECT_NEAR(lift->GetTopTransform().Rotator().Yaw, 90, 0.1);
		lift->Destroy();
	}
}

TEST_F(Lifts, CanBeNudgedOnlyIfNotConnected)
{
	AQPBuildable* const smelter = PlaceSmelter(FVector::ZeroVector);
	const FVector outlet = FindConnection(smelter, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation();
	for (const TCHAR* const recipe : {LiftRecipe, SplitterRecipe})
	{
		AQPHologram* const hologram = Bench.HoldRecipe(recipe);
		Bench.AimAt(*hologram, FVector(2000, 0, 0));
		const FVector place = hologram->GetActorLocation();
		EXPECT_TRUE(Bench.Nudge(*hologram, FVector(100, 0, 0)));
		EXPECT_EQ(hologram->GetActorLocation(), place + FVector(100, 0, 0));
		hologram->Destroy();
	}
	AQPHologram* const hologram = Bench.HoldRecipe(LiftRecipe);
	Bench.AimAt(*hologram, outlet, smelter);
	EXPECT_FALSE(Bench.Nudge(*hologram, FVector(100, 0, 0)));

	// Before, the player aims at a lift that could be replaced, and that ends in a hole.
	AQPBuildablePassthrough* const hole = BuildHole(FVector(3000, 0, 1000));
	const FVector foot = hole->GetActorLocation() * FVector(1, 1, 0);
	AQPBuildableConveyorLift* const lift = Draw(SlowLiftRecipe, {{foot}, {hole->GetActorLocation() - FVector(0, 0, 60), hole}});
	ASSERT_TRUE(lift && hole->GetBottomSnappedConnection());
	Bench.AimAt(*hologram, foot + FVector(0, 0, 300), lift);
	EXPECT_EQ(hologram->GetUpgradedActor(), lift);
	Bench.AimAt(*hologram, FVector(6000, 0, 0));
	EXPECT_TRUE(Bench.Nudge(*hologram, FVector(100, 0, 0)));
}

/** The player chooses another kind after the first click. */
TEST_F(Lifts, KeepTheirStartWhenAnotherLiftTypeIsChosen)
{
	AQPBuildable* const smelter = PlaceSmelter(FVector::ZeroVector);
	UQPFactoryConnectionComponent* const inlet = FindConnection(smelter, EFactoryConnectionDirection::FCD_INPUT);
	AQPBuildablePassthrough* const hole = BuildHole(FVector(3000, 0, 1000));
	for (const FLinesBench::FAim& start :
		{FLinesBench::FAim{inlet->GetConnectorLocation(), smelter}, {hole->GetActorLocation() - FVector(0, 0, 60), hole}})
	{
		AQPHologram* const fast = Bench.HoldRecipe(LiftRecipe);
		Bench.AimAtSide(*fast, start);
		EXPECT_FALSE(Bench.Click(*fast));
		AQPHologram* const slow = Bench.HoldRecipe(SlowLiftRecipe);
		slow->ReplaceHologram(fast, true);
		fast->Destroy();
		// From below a hole, lifts only lead down.
		Bench.AimAt(*slow, slow->GetActorLocation() + FVector(0, 0, 600));
		EXPECT_TRUE(Bench.Click(*slow));
		const AQPBuildableConveyorLift* const lift = Bench.Construct<AQPBuildableConveyorLift>(*slow, Children);
		ASSERT_TRUE(lift);
		EXPECT_EQ(lift->GetTopTransform().GetTranslation().Z > 0, start.Actor == smelter);
	}
	EXPECT_TRUE(inlet->IsConnected());
	EXPECT_TRUE(hole->GetBottomSnappedConnection());

	AQPHologram* const hologram = Bench.HoldRecipe(LiftRecipe);
	const FVector above = hole->GetActorLocation() + FVector(0, 0, 60);
	Bench.AimAt(*hologram, above, hole);
	const FVector before = hologram->GetActorForwardVector();
	hologram->Scroll(1);
	Bench.AimAt(*hologram, above, hole);
	EXPECT_NEAR(before | hologram->GetActorForwardVector(), 0, 0.01) << "turned by a right angle";
}

TEST_F(Lifts, ConnectToTheStartOfABelt)
{
	const AQPBuildableConveyorBelt* const belt = DrawBelt(0);
	AQPBuildable* const above = PlaceSmelter(FVector(-300, 0, 800));
	const FVector outlet = FindConnection(above, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation();
	const AQPBuildableConveyorLift* const lift = Draw(LiftRecipe, {{outlet, above}, {{0, 0, 120}}});
	ASSERT_TRUE(belt && lift);
	EXPECT_EQ(lift->GetConnection1()->GetConnection(), belt->GetConnection0());
}

/** Players put splitters and mergers onto the ends of lifts and belts. */
TEST_F(Lifts, ContinueAtSplittersAndMergers)
{
	const AQPBuildableConveyorBase* const lift = Draw(LiftRecipe, {{{0, 0, 0}}, {{0, 0, 600}}});
	const AQPBuildableConveyorBase* const belt = DrawBelt(2000);
	ASSERT_TRUE(lift && belt);
	for (const AQPBuildableConveyorBase* const conveyor : {lift, belt})
	{
		for (const bool isStart : {true, false})
		{
			const UQPFactoryConnectionComponent* const end = isStart ? conveyor->GetConnection0() : conveyor->GetConnection1();
			const FVector aim = end->GetConnectorLocation() - end->GetConnectorNormal() * 10;
			for (const TCHAR* const recipe : {SplitterRecipe, MergerRecipe})
			{
				SCOPED_TRACE(testing::Message() << FString(recipe) << end->GetPathName());
				// The wheel chooses another outlet of the splitter, or another inlet of the merger.
				TArray<FString> ports;
				for (const int32 turns : {0, 2})
				{
					AQPHologram* const hologram = Bench.HoldRecipe(recipe);
					Bench.AimAt(*hologram, aim, end->GetOwner());
					hologram->Scroll(turns);
					Bench.AimAt(*hologram, aim, end->GetOwner());
					EXPECT_TRUE(Bench.Click(*hologram));
					AQPBuildable* const built = Bench.Construct<AQPBuildable>(*hologram, Children);
					ASSERT_TRUE(built && end->GetConnection());
					EXPECT_EQ(end->GetConnection()->GetOwner(), built);
					EXPECT_TRUE(end->GetConnection()->GetConnectorLocation().Equals(end->GetConnectorLocation(), 2));
					ports.AddUnique(end->GetConnection()->GetName());
					IQPDismantleInterface::Execute_Dismantle(built);
				}
				EXPECT_EQ(ports.Num(), isStart == (recipe == SplitterRecipe) ? 2 : 1);
			}
		}
	}
}

TEST_F(Lifts, MergersReplaceASplitterOnlyIfAllItsBeltsFit)
{
	AQPBuildable* const belt = DrawBelt(0);
	AQPHologram* hologram = Bench.Draw(SplitterRecipe, {{{-750, 0, 100}, belt}});
	EXPECT_TRUE(hologram->GetActorForwardVector().Equals(FVector(-1, 0, 0), 0.01)) << "where the items go";
	AQPBuildable* const splitter = Bench.Construct<AQPBuildable>(*hologram, Children);
	for (const bool hasSideBelt : {false, true})
	{
		if (hasSideBelt)
		{
			const FVector sideOutlet = splitter->GetActorLocation() + FVector(0, 110, 0);
			const FVector end(-750, 2000, 0);
			EXPECT_TRUE(Bench.Construct<AQPBuildableConveyorBelt>(
				*Bench.Draw(BeltRecipe, {{sideOutlet, splitter}, {end}, {end}}), Children));
		}
		hologram = Bench.HoldRecipe(MergerRecipe);
		hologram->SetSnapToGuideLines(true);
		Bench.AimAt(*hologram, splitter->GetActorLocation(), splitter);
		EXPECT_EQ(hologram->GetUpgradedActor(), splitter);
		EXPECT_EQ(Bench.CanStand(*hologram), !hasSideBelt) << "a merger has no outlet there";
		hologram->Destroy();
	}
}

TEST_F(Lifts, SplittersStackAboveAndBelowOthers)
{
	AQPBuildable* const first = Bench.Place(SplitterRecipe, FTransform(FRotator(0, 30, 0), FVector(0, 0, 600)));
	for (const double side : {1., -1.})
	{
		AQPHologram* const hologram = Bench.HoldRecipe(MergerRecipe);
		const FVector aim = first->GetActorLocation() + FVector(0, 0, 60 * side);
		Bench.AimAt(*hologram, aim, first);
		EXPECT_TRUE(hologram->GetActorLocation().Equals(first->GetActorLocation() + FVector(0, 0, 200 * side), 1));
		EXPECT_NEAR(hologram->GetActorRotation().Yaw, 30, 0.1);
		hologram->Scroll(1);
		Bench.AimAt(*hologram, aim, first);
		EXPECT_NEAR(hologram->GetActorRotation().Yaw, 120, 0.1);
		EXPECT_TRUE(Bench.CanStand(*hologram)) << Bench.GetReasons(*hologram);
		hologram->Destroy();
	}
}

/** Players put splitters side by side into parallel belts. */
TEST_F(Lifts, SplittersOnABeltLineUpWithOthers)
{
	Bench.Place(SplitterRecipe, FTransform(FVector(-700, 0, 100)));
	AQPBuildable* const belt = DrawBelt(1000);
	AQPHologram* const hologram = Bench.HoldRecipe(SplitterRecipe);
	for (const bool linesUp : {false, true})
	{
		hologram->SetSnapToGuideLines(linesUp);
		Bench.AimAt(*hologram, FVector(-725, 1000, 100), belt);
		EXPECT_NEAR(hologram->GetActorLocation().X, linesUp ? -700 : -725, 1);
	}
}
