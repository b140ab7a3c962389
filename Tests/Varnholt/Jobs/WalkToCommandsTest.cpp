// Where `Press WalkTo` leads players, and what it says if there is no way

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Components/BrushComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Decor/QPBuildableLadder.h"
#include "Environment/QPWaterVolume.h"
#include "PhysicsEngine/BodySetup.h"
#include "Recipes/QPRecipe.h"
#include "TypingPlayers.h"

namespace
{
	class WalkToCommands : public FTypingPlayersTest
	{
	protected:
		/** Builds a piece of a hall. The place is relative to the ground below Ann, in meters. */
		AQPBuildable* BuildPiece(const char* recipe, const FVector& place, float yaw = 0.f)
		{
			const auto type = LoadSample<UQPRecipe>(TEXT("Building"), UTF8_TO_TCHAR(recipe));
			const FTransform where(FRotator(0, yaw, 0), Start + place * 100);
			AQPBuildable* const piece =
				Bench.Server->SpawnActorDeferred<AQPBuildable>(AQPBuildable::GetBuildableClassFromRecipe(type), where);
			piece->SetBuiltWithRecipe(type);
			if (AQPBuildableLadder* const ladder = Cast<AQPBuildableLadder>(piece))
			{
				ladder->SetNumSegments(4, true);
			}
			piece->FinishSpawning(where);
			return piece;
		}
		/** Moves Ann. The place is relative to the ground below her first location, in meters. */
		void Put(const FVector& place)
		{
			FindBodyOnServer(Bench, Ann)->TeleportTo(Start + (place + FVector(0, 0, 1)) * 100, FRotator::ZeroRotator);
			Bench.Settle();
		}
		const FVector Start = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0);
		double GetFeet() const { return GetBody(Ann)->GetActorLocation().Z - GetBody(Ann)->GetSimpleCollisionHalfHeight(); }
	};
}

TEST_F(WalkToCommands, GatesOpenForTrucks)
{
	Build("Building/Build_LockedDoor", {12, 0});
	Build("Vehicles/Build_Truck", {4, -1});
	Give("Items/Desc_Coal", 20);
	Play({{"WalkTo Trunk of Truck"}, {"E"}, {"Refuel with Coal"}, {"Close"}, {"WalkTo Truck"}, {"E", "Truck: 0 km/h"},
		{"Hold W 4"}});
	EXPECT_GT(Ann.GetController()->GetPawn()->GetActorLocation().X, 2000);
}

TEST_F(WalkToCommands, LeadUpALadderOntoARoof)
{
	Play({{"N Pillar"}, {"Turn 0 -10"}, {"Click"}, {"N Floor", "m higher; mode One; connects to Pillar"}, {"Click"}, {"Q"},
		{"WalkTo Floor", "no way was found. It is 9 m ahead, 2 m higher. To get there, use stairs, a ramp or a ladder"},
		{"Hold W 0.7"}, {"N Ladder"}, {"Turn 0 6", "ends below it"},
		{"LookAt Floor", "sets its place, and another click builds it"}, {"Click", "m high: look up or down"}, {"Turn 0 -14"},
		{"Click"}, {"Q"}, {"WalkTo Ladder", "walk against it to climb"}, {"Hold W 2"}});
	EXPECT_NEAR(GetBody(Ann)->GetActorLocation().Z, 400, 10);
}

TEST_F(WalkToCommands, DoNotLeaveTheFloorOfTheTarget)
{
	const FVector feet = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0);
	const auto build = [&](const char* path, double x, double y, double z) {
		Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(UTF8_TO_TCHAR(path)), feet + FVector(x, y, z), FRotator::ZeroRotator);
	};
	for (int32 floor = 0; floor < 20; ++floor)
	{
		build("Building/Build_HallFloor", floor / 5 * 800, (floor % 5 - 2) * 800, 350);
	}
	// A wall of containers with a gap at one end. The way over the edge of the floor is shorter, but leads only below the smelter.
	for (double y = -1900; y < 1750; y += 200)
	{
		build("Machines/Build_SmallContainer", 1200, y, 400);
	}
	build("Machines/Build_SmallSmelter", 2200, -200, 400);
	FindBodyOnServer(Bench, Ann)->TeleportTo(feet + FVector(0, 0, 510), FRotator::ZeroRotator);
	Bench.Settle();
	Play({{"WalkTo Small Smelter"}, {"E", "Make Iron Ingot"}});
	EXPECT_NEAR(GetBody(Ann)->GetActorLocation().Z, 498, 10);
}

TEST_F(WalkToCommands, LadderPreviewWarnsOfACeiling)
{
	BuildPiece("Recipe_HallFloor", {8, 0, 3.5});
	Bench.Settle();
	Play({{"N Ladder"}, {"Turn 0 -15"}, {"Click"}, {"Turn 0 5", "leads nowhere, because Floor is above it"}});
}

TEST_F(WalkToCommands, LeadToTheFrontOfALadder)
{
	AQPBuildableLadder* const ladder = CastChecked<AQPBuildableLadder>(Build("Building/Build_Ladder", {8, 0}));
	ladder->SetNumSegments(4, true);
	Play({{"WalkTo Ladder", "4 m high; walk against it to climb"}});
	EXPECT_GT(GetBody(Ann)->GetActorLocation().X, ladder->GetActorLocation().X);
}

TEST_F(WalkToCommands, NameTheObstacleIfThereIsNoWay)
{
	for (const FVector2D& place : {FVector2D(4, 0), FVector2D(0, 4), FVector2D(-4, 0), FVector2D(0, -4)})
	{
		Build("Machines/Build_SmallContainer", place);
	}
	Build("Power/Build_WoodBurner", {15, 0});
	Play({{"WalkTo Wood Burner", "no way was found. It is 15 m ahead. Small Container is in the way, 2 m ahead"}});
}

TEST_F(WalkToCommands, EndIfTheThingIsDismantledMeanwhile)
{
	constexpr float SomeSteps = 2;
	Build("Machines/Build_SmallContainer", {40, 0})->SetLifeSpan(SomeSteps);
	Play({{"WalkTo Small Container", "no way was found. It is no longer there"}});
}

TEST_F(WalkToCommands, StopWithinReachOfTheTarget)
{
	for (const double side : {-4., 4.})
	{
		Build("Building/Build_Railing", {side, 0});
		Build("Building/Build_Railing", {0, side}, 90);
	}
	Build("Machines/Build_SmallSmelter", {9.5, 0});
	// With frames of this length, Ann stops a little too far away, but her eyes are near enough.
	Frame = 0.05f;
	Play({{"WalkTo Small Smelter", "Press E to use Small Smelter"}, {"E", "Make Iron Ingot"}});
}

TEST_F(WalkToCommands, StopWithThePoleInViewAtHighGameSpeed)
{
	Build("Power/Build_LowPole", {8, -4});
	Build("Power/Build_LowPole", {14, 9});
	Build("Power/Build_LowPole", {-5, 9});
	Build("Machines/Build_SmallSmelter", {3, 9});
	// Time runs eight times as fast.
	Frame = 8.f / Second;
	Play({{"N Power Line"}, {"WalkTo Low Pole 1"}, {"Click"}, {"WalkTo Low Pole 2"}, {"Click", "Built Power Line"},
		{"WalkTo Low Pole 3"}, {"Click", "starts at Low Pole 3"}});
}

TEST_F(WalkToCommands, LeadOntoTheNamedFloor)
{
	// Ramps rise backward.
	const struct
	{
		const char* Recipe;
		float Yaw;
	} ascents[] = {{"Recipe_Stair", 90}, {"Recipe_DoubleRamp", -90}};
	double x = 12;
	for (const auto& [recipe, yaw] : ascents)
	{
		SCOPED_TRACE(recipe);
		// The lower floor is on the ground, and the upper one above it.
		BuildPiece("Recipe_HallFloor", {x, 0, 0});
		BuildPiece("Recipe_HallFloor", {x, 0, 3.5});
		BuildPiece(recipe, {x, -8, 2}, yaw);
		Bench.Settle();
		const int32 number = x < 20 ? 1 : 3;
		const std::string upper = "WalkTo Floor " + std::to_string(number + 1), lower = "WalkTo Floor " + std::to_string(number);
		Play({{upper.c_str()}});
		EXPECT_NEAR(GetFeet(), 400, 10);
		// The open window must not end the walk, although the floor is near.
		Play({{"Tab", "inventory slots"}, {lower.c_str()}});
		EXPECT_NEAR(GetFeet(), 50, 10);
		x += 20;
	}
	EXPECT_EQ(GetBody(Ann)->GetHealthPercentage(), 1);
}

/** The floors are 1 m higher than the one of the room, so players have to jump. */
TEST_F(WalkToCommands, LeadOntoTheFloorsInADraftingRoom)
{
	auto* const room = CastChecked<AQPBuildableBlueprintDesigner>(Build("Blueprints/Build_DraftingRoom", {25, 0}));
	const auto draw = [&](const char* path, const FVector& place)
	{
		const FTransform where(Start + place * 100);
		AQPBuildable* const building =
			Bench.Server->SpawnActorDeferred<AQPBuildable>(LoadSample<AQPBuildable>(UTF8_TO_TCHAR(path)), where);
		building->SetInsideBlueprintDesigner(room);
		building->FinishSpawning(where);
	};
	for (const FVector2D& place : {FVector2D(21, -4), FVector2D(29, -4), FVector2D(21, 4), FVector2D(29, 4)})
	{
		draw("Building/Build_HallFloor", FVector(place, 1.5));
	}
	draw("Machines/Build_SmallSmelter", {25, 0, 2});
	for (const float frame : {0.016f, 0.15f})
	{
		SCOPED_TRACE(frame);
		Frame = frame;
		for (const FVector& place : {FVector(25, -25, 0), FVector(35, 12, 1)})
		{
			Put(place);
			Play({{"WalkTo Floor"}});
			EXPECT_NEAR(GetFeet(), 200, 10);
			Put(place);
			Play({{"WalkTo Small Smelter"}, {"E", "Make Iron Ingot"}, {"Close"}});
			EXPECT_NEAR(GetFeet(), 200, 10);
		}
	}
	EXPECT_EQ(GetBody(Ann)->GetHealthPercentage(), 1);
}

TEST_F(WalkToCommands, LeadUpAStairFromItsSide)
{
	BuildPiece("Recipe_HallFloor", {14, -8, 3.5});
	BuildPiece("Recipe_Stair", {14, -16, 2}, 90);
	Bench.Settle();
	for (const FVector2D& place : {FVector2D(18.6, -14), FVector2D(19.8, -12), FVector2D(20.6, -8)})
	{
		FindBodyOnServer(Bench, Ann)->TeleportTo(Start + FVector(place, 1) * 100, FRotator::ZeroRotator);
		Bench.Settle();
		Play({{"WalkTo Floor"}});
		EXPECT_NEAR(GetFeet(), 400, 10);
	}
}

/** The floor below the stair is already half a meter higher than the ground. */
TEST_F(WalkToCommands, LeadFromTheGroundUpAStairThatBeginsAtTheEdgeOfItsFloor)
{
	BuildPiece("Recipe_HallFloor", {12, 0, 0});
	BuildPiece("Recipe_Stair", {12, 0, 2.5}, 90);
	BuildPiece("Recipe_HallFloor", {12, 8, 4});
	Bench.Settle();
	Play({{"WalkTo Stair"}, {"WalkTo Floor 2"}});
	EXPECT_NEAR(GetFeet(), 450, 10);
}

/** The shortest way to the ground is a jump from the side of the stair. */
TEST_F(WalkToCommands, LeadDownAStairToADistantMachineBehindRailings)
{
	BuildPiece("Recipe_HallFloor", {12, 0, 0});
	BuildPiece("Recipe_Stair", {12, 0, 2.5}, 90);
	BuildPiece("Recipe_HallFloor", {12, 8, 4});
	Build("Machines/Build_SmallSmelter", {12, 35});
	for (const double side : {-4., 4.})
	{
		Build("Building/Build_Railing", {12 + side, 35});
		Build("Building/Build_Railing", {12, 35 + side}, 90);
	}
	Put({12, 8, 4.5});
	Play({{"WalkTo Small Smelter"}, {"E", "Make Iron Ingot"}});
	EXPECT_NEAR(GetFeet(), 0, 10);
	EXPECT_EQ(GetBody(Ann)->GetHealthPercentage(), 1);
}

/** The ramp is so high in the middle that there is room for the player below it. */
TEST_F(WalkToCommands, LeadUpARampInsteadOfBelowIt)
{
	BuildPiece("Recipe_HallFloor", {12, 0, 0});
	BuildPiece("Recipe_HallFloor", {32, 0, 3.5});
	BuildPiece("Recipe_DoubleRamp", {32, -8, 2}, -90);
	Bench.Settle();
	FindBodyOnServer(Bench, Ann)->TeleportTo(Start + FVector(995, -206, 150), FRotator::ZeroRotator);
	Bench.Settle();
	Play({{"WalkTo Floor 2"}});
	EXPECT_NEAR(GetFeet(), 400, 10);
}

TEST_F(WalkToCommands, LeadDownARampWithoutTurningBack)
{
	BuildPiece("Recipe_HallFloor", {12, 0, 0});
	BuildPiece("Recipe_HallFloor", {12, 0, 3.5});
	BuildPiece("Recipe_DoubleRamp", {12, -8, 2}, -90);
	Bench.Settle();
	for (const FVector2D& place : {FVector2D(9.5, 3.5), FVector2D(11.5, 1.5), FVector2D(13.5, -2.5)})
	{
		FindBodyOnServer(Bench, Ann)->TeleportTo(Start + FVector(place, 5) * 100, FRotator::ZeroRotator);
		Bench.Settle();
		Play({{"WalkTo Floor 1"}});
		EXPECT_NEAR(GetFeet(), 50, 10);
	}
}

TEST_F(WalkToCommands, LeadPlayersWhoFlyThroughTheAir)
{
	FindBodyOnServer(Bench, Ann)->GetControllingPlayerState()->SetFlightMode(true);
	Build("Machines/Build_SmallSmelter", {15, 0});
	BuildPiece("Recipe_HallFloor", {15, 15, 3.5});
	Bench.Settle();
	Play({{"Space Bar 2"}, {"Hold Space Bar 0.1"}, {"WalkTo Small Smelter", "4 m lower. To get there, type \"Press Hold C 1\""},
		{"Hold C 1"}, {"WalkTo Small Smelter"}, {"E", "Make Iron Ingot"}, {"Close"}, {"Space Bar 2"},
		{"WalkTo Floor", "3 m higher. To get there, type \"Press Hold Space Bar 1\""}, {"Hold Space Bar 1"},
		{"WalkTo Floor", "lower. To get there, type \"Press Hold C 1\""}, {"Hold C 2"}});
	EXPECT_NEAR(GetFeet(), 400, 10);
}

TEST_F(WalkToCommands, LeadToEitherEndOfALadder)
{
	for (const double y : {-8., 0., 8.})
	{
		BuildPiece("Recipe_HallFloor", {12, y, 3.5});
	}
	BuildPiece("Recipe_Ladder", {7.9, 0, 0}, 180);
	Build("Power/Build_WoodBurner", {-6, 0});
	Build("Machines/Build_SmallContainer", {0, 9});
	Bench.Settle();
	const double start = Bench.Server->GetTimeSeconds();
	Play({{"WalkTo Floor 3", "m higher. To get there, type \"Press WalkTo Ladder 1\", then \"Press Hold W 2\""}});
	EXPECT_LT(Bench.Server->GetTimeSeconds() - start, 1.5);
	Play({{"WalkTo Ladder", "with \"Press Hold W 2\""}, {"Hold W 2"}, {"WalkTo Floor 3"}});
	EXPECT_NEAR(GetFeet(), 400, 10);
	Play({{"WalkTo Wood Burner", "4 m lower. To get there, type \"Press WalkTo Ladder 1\", then \"Press Hold S 2\""},
		{"WalkTo Ladder"}, {"Hold S 2"}, {"WalkTo Wood Burner"}, {"E", "[Close]"}});
	EXPECT_EQ(GetBody(Ann)->GetHealthPercentage(), 1);
}

TEST_F(WalkToCommands, DoNotLeadAroundTheBuildingToALadderWhoseUpperEndIsBlocked)
{
	BuildPiece("Recipe_HallFloor", {12, 0, 3.5});
	BuildPiece("Recipe_Ladder", {7.9, 0, 0}, 180);
	Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Machines/Build_SmallContainer")), Start + FVector(1000, 0, 400), FRotator::ZeroRotator);
	// From here, players can drop to the ground without being hurt.
	BuildPiece("Recipe_HallFloor", {20, 0, 1.5});
	Put({14, 0, 4});
	Play({{"WalkTo Ladder", "Small Container is in the way at the ladder's upper end"}});
	EXPECT_NEAR(GetFeet(), 400, 10);
}

TEST_F(WalkToCommands, DoNotLeadAlongTheTopOfAWall)
{
	BuildPiece("Recipe_HallFloor", {12, 0, 3.5});
	BuildPiece("Recipe_HallWall", {20, 0, 0}, 90);
	BuildPiece("Recipe_HallFloor", {28, 0, 3.5});
	Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Machines/Build_SmallSmelter")), Start + FVector(2900, 0, 400), FRotator::ZeroRotator);
	Put({12, 0, 4});
	Play({{"WalkTo Small Smelter", "no way was found"}});
	EXPECT_LT(GetBody(Ann)->GetActorLocation().X - Start.X, 1600);
	EXPECT_NEAR(GetFeet(), 400, 10);
}

/** Players who run over the edge of the upper floor would also run over the walkway below it, and fall 4 m. */
TEST_F(WalkToCommands, LeadDownOverANarrowWalkwayWithoutAnInjury)
{
	BuildPiece("Recipe_HallFloor", {4, 0, 3.5});
	for (const double y : {-3., -1., 1., 3.})
	{
		BuildPiece("Recipe_Walkway", {9, y, 2});
	}
	Build("Machines/Build_SmallSmelter", {25, 0});
	for (const float frame : {1.f / Second, 0.15f})
	{
		SCOPED_TRACE(frame);
		Frame = frame;
		Put({4, 0, 4});
		Play({{"WalkTo Small Smelter"}});
		EXPECT_NEAR(GetFeet(), 0, 10);
		EXPECT_EQ(GetBody(Ann)->GetHealthPercentage(), 1);
	}
}

TEST_F(WalkToCommands, DoNotLeadOverAnEdgeIntoWater)
{
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld()})
	{
		FActorSpawnParameters parameters;
		parameters.bDeferConstruction = true;
		const FVector place = Start + FVector(1500, 0, 150);
		AQPWaterVolume* const water =
			world->SpawnActor<AQPWaterVolume>(LoadSample<AActor>(TEXT("World/Lake")), place, FRotator::ZeroRotator, parameters);
		UBodySetup* const shape = NewObject<UBodySetup>(water);
		FKBoxElem& box = shape->AggGeom.BoxElems.AddDefaulted_GetRef();
		box.X = box.Y = 2000;
		box.Z = 300;
		water->GetBrushComponent()->BrushBodySetup = shape;
		water->GetBrushComponent()->ReregisterComponent();
		water->FinishSpawning(FTransform(place));
	}
	BuildPiece("Recipe_HallFloor", {10, 0, 7.5});
	BuildPiece("Recipe_HallFloor", {22, 0, 7.5});
	Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Machines/Build_SmallSmelter")), Start + FVector(2300, 0, 800), FRotator::ZeroRotator);
	Put({10, 0, 8});
	Play({{"WalkTo Small Smelter", "no way was found"}});
	EXPECT_NEAR(GetFeet(), 800, 10);
}

TEST_F(WalkToCommands, ExplainWhyAFloorCannotBeEntered)
{
	BuildPiece("Recipe_HallFloor", {12, 0, 0});
	for (const double side : {-4., 4.})
	{
		BuildPiece("Recipe_HallWall", {12, side, 0.5}, 90);
		BuildPiece("Recipe_HallWall", {12 + side, 0, 0.5});
	}
	Bench.Settle();
	for (const double y : {-0.8, 0., 0.3, 2.5})
	{
		Put({0, y, 0});
		const double start = Bench.Server->GetTimeSeconds();
		Play({{"WalkTo Floor", "You cannot get onto Floor. It is"}});
		EXPECT_LT(Bench.Server->GetTimeSeconds() - start, 4);
	}
	Play({{"WalkTo Floor", "Wall is in the way"}});
}

/** Ann is so far away that the first search ends before it has checked everything. */
TEST_F(WalkToCommands, ExplainThatAContainerStandsInTheDoorToAFloor)
{
	BuildPiece("Recipe_HallFloor", {12, 0, 0});
	BuildPiece("Recipe_SlidingDoor", {8, 0, 0.5});
	BuildPiece("Recipe_HallWall", {16, 0, 0.5});
	for (const double side : {-4., 4.})
	{
		BuildPiece("Recipe_HallWall", {12, side, 0.5}, 90);
	}
	Build("Machines/Build_SmallContainer", {7, 0});
	Put({9, -45, 0});
	Play({{"WalkTo Floor", "You cannot get onto Floor"}});
}

TEST_F(WalkToCommands, SuggestALadderToAMachineAbove)
{
	BuildPiece("Recipe_HallFloor", {12, 0, 3.5});
	// The first ladder is nearer, but leads nowhere.
	BuildPiece("Recipe_Ladder", {3, 3, 0}, 180);
	BuildPiece("Recipe_Ladder", {7.9, 0, 0}, 180);
	Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Machines/Build_SmallSmelter")), Start + FVector(1200, 0, 400), FRotator::ZeroRotator);
	Bench.Settle();
	Play({{"WalkTo Small Smelter", "type \"Press WalkTo Ladder 2\", then \"Press Hold W 2\""}});
}

TEST_F(WalkToCommands, CrossBeltsOnlyWhereNobodyFallsFromAnEdge)
{
	for (const double x : {12., 20.})
	{
		for (const double y : {-8., 0., 8.})
		{
			BuildPiece("Recipe_HallFloor", {x, y, 3.5});
		}
	}
	// A belt runs along the edge, with a narrow strip of floor between them.
	const FTransform place(Start + FVector(1030, -1190, 500));
	auto* const belt = Bench.Server->SpawnActorDeferred<AQPBuildableConveyorBelt>(
		LoadSample<AQPBuildableConveyorBelt>(TEXT("Conveyors/Build_SlowBelt")), place);
	const FVector way(0, 2380, 0);
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
	belt->FinishSpawning(place);
	BuildPiece("Recipe_Ladder", {7.9, 0, 0}, 180);
	Build("Machines/Build_SmallContainer", {-6, 0});
	Bench.Settle();
	for (const float frame : {1.f / Second, 0.1f})
	{
		SCOPED_TRACE(frame);
		Frame = frame;
		Play({{"WalkTo Ladder 1"}, {"Hold W 2"}, {"WalkTo Floor 5"}});
		EXPECT_NEAR(GetFeet(), 400, 10);
		if (frame < 0.1f)
		{
			Play({{"WalkTo Ladder 1", "use or build another ladder. Slow Belt is in the way at the ladder's upper end"},
				{"LookAt Slow Belt"}, {"Hold W 3", "Do not jump over it"}});
			BuildPiece("Recipe_Ladder", {24.1, 0, 0});
			Bench.Settle();
		}
		Play({{"WalkTo Ladder 1", "type \"Press WalkTo Ladder 2\", then \"Press Hold S 2\""}, {"WalkTo Ladder 2"}, {"Hold S 2"},
			{"WalkTo Small Container"}});
		EXPECT_NEAR(GetFeet(), 0, 10);
	}
	EXPECT_EQ(GetBody(Ann)->GetHealthPercentage(), 1);
}

TEST_F(WalkToCommands, LeadThroughDoorsThatOpen)
{
	for (const double side : {-4., 4.})
	{
		BuildPiece("Recipe_HallWall", {0, side, 0}, 90);
	}
	BuildPiece("Recipe_HallWall", {-4, 0, 0});
	Build("Power/Build_WoodBurner", {-12, 0});
	Build("Machines/Build_SmallContainer", {-2.5, 2});
	for (const char* const recipe : {"Recipe_SlidingDoor", "Recipe_LockedDoor"})
	{
		SCOPED_TRACE(recipe);
		AQPBuildable* const door = BuildPiece(recipe, {4, 0, 0});
		Bench.Settle();
		Play({{"WalkTo Wood Burner"}, {"E", "[Close]"}, {"Close"}, {"WalkTo Small Container"}, {"E", "[Close]"}, {"Close"}});
		door->Destroy();
	}
	BuildPiece("Recipe_HallWall", {4, 0, 0});
	Bench.Settle();
	Play({{"WalkTo Wood Burner", "There is no open door nearby"}});
}

TEST_F(WalkToCommands, EndWhereTheEndOfALiftIsInView)
{
	const FTransform place(Start + FVector(500, 500, 100));
	auto* const lift = Bench.Server->SpawnActorDeferred<AQPBuildableConveyorLift>(
		LoadSample<AQPBuildableConveyorLift>(TEXT("Conveyors/Build_Lift")), place);
	lift->SetTopTransform(FTransform(FVector(0, 0, 600)));
	lift->FinishSpawning(place);
	Bench.Settle();
	Play({{"WalkTo Inlet of Lift"}});
	EXPECT_LT(FVector::Dist2D(GetBody(Ann)->GetActorLocation(), Start), 150);
}

TEST_F(WalkToCommands, EndInFrontOfTheOpeningOfADoor)
{
	// The door is wider than its opening.
	BuildPiece("Recipe_SlidingDoor", {6, 3, 0});
	Bench.Settle();
	Play({{"WalkTo Sliding Door", "Press E to use Sliding Door"}, {"Hold W 2"}});
	EXPECT_GT(GetBody(Ann)->GetActorLocation().X - Start.X, 800);
}
