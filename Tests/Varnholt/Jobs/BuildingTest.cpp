// What players use the buildings in Content/Building for

#include "Decor/QPBuildableLadder.h"
#include "TypingPlayers.h"

namespace
{
	const FJob Jobs[] = {
		{"SpringPadThrowsWhoeverStepsOnIt", {{"Power/Build_WoodBurner", {6, -8}}}, {{"Items/Desc_DryWood", 20}},
			{{"N Spring Pad"}, {"Turn 0 -15"}, {"Click"}, {"Click", "Spring Pad: has no power"}, {"N Power Line"},
				{"LookAt Wood Burner"}, {"Click"}, {"LookAt Spring Pad"}, {"Click"}, {"Q"}, {"WalkTo Wood Burner"}, {"E"},
				{"Put Dry Wood"}, {"Close"}, {"WalkTo Spring Pad", "ready: step on it to jump"},
				{"Hold W 1", "You are hurt: a fall"}}},
		{"RampLeadsWhereItsBuilderTurnsIt", {}, {},
			{{"N Ramp"}, {"Turn 0 -15", "rises toward you"}, {"Mouse Wheel Up 9"}, {"Mouse Wheel Up 9", "rises ahead"},
				{"N Thick Floor", "4 m high, so you need a ramp or stairs to get onto it"}}},
		{"MachineIsTurnedTowardItsBuilder", {}, {},
			{{"N Small Smelter"}, {"Turn 70 -10", "\"Press Mouse Wheel Up 7\" turns its inlet toward you"},
				{"Mouse Wheel Up 5",
					"its inlet faces toward you, its outlet faces ahead; Mouse Wheel Up rotates it by 10 degrees"},
				{"Mouse Wheel Up 2", "its inlet faces toward you"}, {"N Tube Entrance", "its opening for a tube faces "}}},
		{"ObstacleIsNamedWithItsSide", {{"Machines/Build_SmallContainer", {10, 3}}}, {},
			{{"N Small Smelter"}, {"Turn 0 -10", "in the way: Small Container on the right side"}}},
		{"FloorOfAnotherMaterial", {{"Building/Build_HallFloor", {8, 0}}}, {},
			{{"N Wall"}, {"LookAt Floor", "connects to Floor 1, on top of it, "}, {"Click"}, {"X"}, {"N Bricks"},
				{"LookAt Floor"}, {"Click", "Paints Bricks on Brick Floor"}, {"X"}, {"F"},
				{"LookAt Brick Floor", "Dismantles: Brick Floor"}}},
		{"WallFindsTheFloorBelowAPole", {}, {},
			{{"N Floor"}, {"Turn 0 -10"}, {"Click"}, {"N Low Pole"}, {"LookAt Floor"}, {"Click"}, {"N Wall"}, {"LookAt Floor"},
				{"Click", "Built Wall"}}},
		{"DoorReplacesAWall", {{"Building/Build_HallFloor", {8, 0}}}, {},
			{{"N Wall"}, {"LookAt Floor"}, {"Click"}, {"N Sliding Door"}, {"LookAt Wall", "hold Z to replace that Wall"},
				{"Hold Z + Click 1", "Built Sliding Door"}, {"LookAt Wall", "Nothing with this name was found"}}},
		{"HotbarTakesTheMaterialOfNewFloors", {}, {},
			{{"N Floor"}, {"Y + 5", "Floor is now on the hotbar at number 5"}, {"1", "Builds Small Smelter"}, {"Q"}, {"O"},
				{"Build with Bricks"}, {"Close", "Brick Floor is now on the hotbar at number 5"}, {"5", "Builds Brick Floor"}}},
		{"WireIsCopiedAndDismantled", {{"Power/Build_LowPole", {8, -4}}, {"Power/Build_LowPole", {8, 4}}}, {},
			{{"N Power Line"}, {"LookAt Low Pole 1"}, {"Click"}, {"LookAt Low Pole 2", "leads from Low Pole 1 to Low Pole 2"},
				{"Click"}, {"Q"}, {"LookAt Power Line"}, {"G", "Builds Power Line"}, {"F"},
				{"LookAt Power Line", "Dismantles: Power Line"}}},
		{"PaintIsTakenFromAnotherBuilding", {{"Machines/Build_SmallContainer", {8, 6}}, {"Vehicles/Build_Cart", {8, -6}}}, {},
			{{"N Floor"}, {"Turn 0 -15"}, {"Click"}, {"N Red"}, {"LookAt Cart"}, {"Click", "already looks the way you chose"},
				{"LookAt Floor"}, {"Click"}, {"N Green"}, {"LookAt Floor", "Paints Green on Floor"}, {"G"},
				{"LookAt Small Container", "Paints Red on Small Container"}}},
		{"PatternAndSkinAreTakenFromAnotherBuilding", {{"Machines/Build_SmallContainer", {8, -4}}}, {},
			{{"N Stripes"}, {"LookAt Small Container"}, {"Click"}, {"N Winter"}, {"LookAt Small Container"}, {"Click"},
				{"N No pattern"}, {"LookAt Small Container"}, {"G", "Paints Stripes on Small Container"}, {"N Standard"},
				{"LookAt Small Container"}, {"G", "Paints Winter on Small Container"}}},
		{"SelectedBuildingsAreDismantledTogether",
			{{"Machines/Build_SmallSmelter", {8, -4}}, {"Machines/Build_SmallContainer", {8, 4}}}, {},
			{{"F"}, {"LookAt Small Smelter", "Dismantles: Small Smelter"}, {"Y", "Small Smelter; only those of its kind"}, {"Y"},
				{"Z"}, {"LookAt Small Container", "Dismantles: Small Container; 2 in total with the selected ones"}, {"Z"},
				{"Turn 180", "Dismantles the 2 that are selected"}, {"Hold Click 2", "Ready to dismantle"}}},
		{"BaseCenterGoesWithItsBurner", {}, {},
			{{"N Base Center"}, {"Turn 0 -6"}, {"Click"}, {"F"},
				{"WalkTo Wood Burner", "Dismantles: Base Center; also everything that belongs to it: "}}},
		{"PreviewIsMovedFromItsPlace", {}, {},
			{{"N Small Smelter"}, {"Turn 0 -75", "look farther ahead, or step aside with"}, {"Turn 0 60"}, {"H"},
				{"Hold Up 5", "The preview is as far from its place as it can be moved"}}},
		{"WishListTakesTheExactName", {}, {},
			{{"O"}, {"Wish for Floor", "1 Floor"}, {"Wish for Floor", "2 Floor"}, {"One less Floor", "1 Floor"},
				{"One less Floor", "Your wish list is empty"}}},
		{"DoorStaysLocked", {{"Building/Build_LockedDoor", {8, 0}}}, {},
			{{"WalkTo Door with a Lock", "opens when somebody comes near"}, {"E", "stays closed"}, {"E", "stays open"}}},
	};

	class Building : public FJobsTest
	{
	};
}

TEST_P(Building, DoesItsJob)
{
	PlayJob();
}
INSTANTIATE_TEST_SUITE_P(Jobs, Building, testing::ValuesIn(Jobs), FJobsTest::GetName);

namespace
{
	/** A piece that Ann builds at another one, what she reads before, and where it stands then. */
	struct FPieceCase
	{
		const char* Name;
		/** Recipe in Content/Building of the piece that is there already, 10 m ahead of Ann, and its height above the ground in meters. */
		const char* Neighbor;
		double Height;
		TArray<FTyped> Commands;
		const char* Recipe;
		/** Place of the new piece, relative to the other one, in cm. */
		FVector Place;
	};
	void PrintTo(const FPieceCase& piece, std::ostream* out)
	{
		*out << piece.Name;
	}
	const FPieceCase Pieces[] = {
		{"FloorOnFloor", "HallFloor", 0,
			{{"N Floor"}, {"LookAt Floor", "connects to Floor 1, on top of it; to build beside it, look at the ground there"}},
			"HallFloor", {0, 0, 100}},
		{"FloorBesideFloor", "HallFloor", 0, {{"N Floor"}, {"Turn 40 -10", "connects to Floor 1, beside it, ahead to the right"}},
			"HallFloor", {0, 800, 0}},
		{"FloorAheadOfWhoeverStandsOnFloor", "HallFloor", 0,
			{{"WalkTo Floor"}, {"Hold W 1"}, {"N Floor"}, {"Turn 0 -30", "connects to Floor 1, beside it, ahead"}}, "HallFloor",
			{800, 0, 0}},
		{"FloorBehindWhoeverStandsOnFloor", "HallFloor", 0,
			{{"WalkTo Floor"}, {"Hold W 0.5"}, {"N Floor"}, {"Turn 180 -40", "connects to Floor 1, beside it, ahead"}},
			"HallFloor", {-800, 0, 0}},
		{"WallOnFloor", "HallFloor", 0, {{"N Wall"}, {"LookAt Floor", "connects to Floor 1, on top of it, ahead"}}, "HallWall",
			{400, 0, 50}},
		{"WallBelowFloor", "HallFloor", 1,
			{{"N Wall"}, {"Turn 0 -10", "connects to Floor 1, below it, toward you; to build on top of it, look higher"}},
			"HallWall", {-400, 0, -350}},
		{"RowOfFloors", "HallFloor", 0,
			{{"N Floor"}, {"Hold R 1"}, {"Turn 40 -10"}, {"Click", "look where the row should end"},
				{"Turn 25 -5", "2 in a row, the last one 19 m ahead"}},
			"HallFloor", {0, 1600, 0}},
		{"FloorOfTheNextStorey", "HallWall", 0,
			{{"N Floor"}, {"Turn 0 10", "connects to the top of Wall 1, beside it, toward you"}}, "HallFloor", {-400, 0, 350}},
	};

	class Piece : public FTypingPlayersTest, public testing::WithParamInterface<FPieceCase>
	{
	public:
		static std::string GetName(const testing::TestParamInfo<FPieceCase>& info) { return info.param.Name; }

	protected:
		static TSubclassOf<UQPRecipe> GetRecipe(const char* name)
		{
			return LoadSample<UQPRecipe>(*(TEXT("Building/Recipe_") + FString(UTF8_TO_TCHAR(name))));
		}
	};
}

TEST_P(Piece, StandsWhereThePreviewSays)
{
	const FVector feet = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0);
	const FVector neighbor = feet + FVector(10, 0, GetParam().Height) * 100;
	FTypingPlayersTest::Place(GetRecipe(GetParam().Neighbor), neighbor);
	Bench.Settle();
	Play(GetParam().Commands);
	Play({{"Click"}});
	const auto isThere = [&](const FTransform& place) { return place.GetLocation().Equals(neighbor + GetParam().Place, 1); };
	EXPECT_TRUE(
		Bench.StepUntil([&] { return FindPlaces(Bench.Server, GetRecipe(GetParam().Recipe)).ContainsByPredicate(isThere); }));
}
INSTANTIATE_TEST_SUITE_P(Jobs, Piece, testing::ValuesIn(Pieces), Piece::GetName);

namespace
{
	class Ways : public FTypingPlayersTest
	{
	};
	class Builders : public FTypingPlayersTest
	{
	};
}

TEST_F(Ways, LeadThroughGatesInATruck)
{
	Build("Building/Build_LockedDoor", {12, 0});
	Build("Vehicles/Build_Truck", {4, -1});
	Give("Items/Desc_Coal", 20);
	Play({{"WalkTo Trunk of Truck"}, {"E"}, {"Refuel with Coal"}, {"Close"}, {"WalkTo Truck"}, {"E", "Truck: 0 km/h"},
		{"Hold W 4"}});
	EXPECT_GT(Ann.GetController()->GetPawn()->GetActorLocation().X, 2000);
}

TEST_F(Ways, LeadUpALadderOntoARoof)
{
	Play({{"N Pillar"}, {"Turn 0 -10"}, {"Click"}, {"N Floor", "m higher; mode One; connects to Pillar"}, {"Click"}, {"Q"},
		{"WalkTo Floor", "found no way up or down. Floor is 6 m ahead, 2 m higher. To get there, use stairs, a ramp or a ladder"},
		{"N Ladder"}, {"Turn 0 6", "ends below it"}, {"LookAt Floor", "sets its place, and another click builds it"},
		{"Click", "m high: look up or down"}, {"Turn 0 -14"}, {"Click"}, {"Q"}, {"WalkTo Ladder", "walk against it to climb"},
		{"Hold W 2"}});
	EXPECT_NEAR(GetBody(Ann)->GetActorLocation().Z, 400, 10);
}

TEST_F(Ways, StayOnAnUpperFloor)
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

TEST_F(Ways, LeadToTheFrontOfALadder)
{
	AQPBuildableLadder* const ladder = CastChecked<AQPBuildableLadder>(Build("Building/Build_Ladder", {8, 0}));
	ladder->SetNumSegments(4, true);
	Play({{"WalkTo Ladder", "4 m high; walk against it to climb"}});
	EXPECT_GT(GetBody(Ann)->GetActorLocation().X, ladder->GetActorLocation().X);
}

TEST_F(Ways, AreMissingBecauseOfSomethingThatIsNamed)
{
	for (const FVector2D& place : {FVector2D(4, 0), FVector2D(0, 4), FVector2D(-4, 0), FVector2D(0, -4)})
	{
		Build("Machines/Build_SmallContainer", place);
	}
	Build("Power/Build_WoodBurner", {15, 0});
	Play({{"WalkTo Wood Burner", "no way was found. It is 14 m ahead. Small Container is in the way, 1 m ahead"}});
}

TEST_F(Ways, EndWhereTheThingCanJustBeReached)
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

TEST_F(Builders, LearnThatSomebodyElseHasBuiltThereBefore)
{
	Play({{"N Small Container"}, {"Turn 0 -20", "Builds Small Container"}});
	// Ann's computer does not know the other container yet.
	Bench.HoldActor(Ann, Build("Machines/Build_SmallContainer", {5, 0}));
	Play({{"Click", "Small Container was not built"}});
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(Ann).Contains(TEXT("Built Small Container")); })) << ReadScreen(Ann);
}

TEST_F(Ways, EndWithAPoleInViewWhileTimeRunsFast)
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
