// What players use the buildings in Content/Building for

#include "Engine/Engine.h"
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
		{"ObstacleIsNamedWithItsSide", {{"Machines/Build_SmallContainer", {10, 3}}, {"Power/Build_LowPole", {10, -1}}}, {},
			{{"N Small Smelter"},
				{"Turn 0 -10", "10 degrees; Something else is in the way; in the way: Small Container on the right side"}}},
		{"FloorOfAnotherMaterial", {{"Building/Build_HallFloor", {8, 0}}}, {},
			{{"N Wall"}, {"LookAt Floor", "connects to Floor 1, on top of it, "}, {"Click"}, {"X"}, {"N Bricks"},
				{"LookAt Floor"}, {"Click", "Paints Bricks on Brick Floor"}, {"X"}, {"F"},
				{"LookAt Brick Floor", "Dismantles: Brick Floor"}}},
		{"WallFindsTheFloorBelowAPole", {}, {},
			{{"N Floor"}, {"Turn 0 -10"}, {"Click"}, {"N Low Pole"}, {"LookAt Floor"}, {"Click"}, {"N Wall"}, {"LookAt Floor"},
				{"Click", "Built Wall"}}},
		{"SocketHangsOnAWall", {{"Building/Build_HallFloor", {8, 0}}}, {},
			{{"N Wall"}, {"LookAt Floor"}, {"Click"}, {"N Wall Socket"}, {"LookAt Wall", "connects to Wall\""}}},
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
		{"PoleIsBuiltIntoAWire", {{"Power/Build_LowPole", {8, -8}}, {"Power/Build_LowPole", {8, 8}}}, {},
			{{"N Power Line"}, {"LookAt Low Pole 1"}, {"Click"}, {"LookAt Low Pole 2"}, {"Click"}, {"N High Pole"},
				{"LookAt Power Line", "selects the wire, and another click at its place builds it"}, {"Click"},
				{"Turn 0 -12", "Left Mouse Button builds it here"}, {"Click", "Built High Pole"},
				{"LookAt High Pole", "room for 8 more wires"}}},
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
		{"BaseCenterNeedsRoomBesideADrill", {{"World/Node_Iron", {14, 0}}}, {},
			{{"N Ground Drill"}, {"WalkTo Iron Ore"}, {"Click"}, {"N Base Center"},
				{"Turn 60 -10", "leaves no room for machines at Iron Ore"}}},
		{"DrillAndWireAreReplacedAsTheyAre",
			{{"World/Node_Iron", {14, 0}}, {"Power/Build_LowPole", {8, -6}}, {"Power/Build_LowPole", {8, 6}}}, {},
			{{"N Ground Drill"}, {"WalkTo Iron Ore"}, {"Click"}, {"N Fast Drill"},
				{"LookAt Ground Drill", "its outlet faces ahead; replaces Ground Drill\""}, {"N Power Line"},
				{"LookAt Low Pole 1"}, {"Click"}, {"LookAt Low Pole 2"}, {"Click"}, {"N Black Power Line"},
				{"LookAt Power Line", "replaces Power Line\""}}},
		{"SignNeedsTwoClicks", {}, {},
			{{"N Small Sign"}, {"Turn 0 -10", "Left Mouse Button sets its place, and another click builds it"},
				{"Click", "Left Mouse Button builds it"}, {"Click", "Built Small Sign"}}},
		{"PreviewIsMovedFromItsPlace", {}, {},
			{{"N Small Smelter"}, {"Turn 0 -75", "look farther ahead, or step aside with"}, {"Turn 0 60"}, {"H"},
				{"Hold Up 5", "The preview is as far from its place as it can be moved"}}},
		{"WishListTakesTheExactName", {}, {},
			{{"O"}, {"Wish for Floor", "1 Floor"}, {"Wish for Floor", "2 Floor"}, {"One less Floor", "1 Floor"},
				{"One less Floor", "Your wish list is empty"}}},
		{"SearchForAnItemNamesItsMachine", {}, {}, {{"N Iron Plate", "Two-Belt Press makes Iron Plate"}}},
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
			{{"WalkTo Floor"}, {"N Floor"}, {"Turn 180 -30", "connects to Floor 1, beside it, ahead"}}, "HallFloor",
			{-800, 0, 0}},
		{"WallOnFloor", "HallFloor", 0, {{"N Wall"}, {"LookAt Floor", "connects to Floor 1, on top of it, at its edge ahead"}},
			"HallWall", {400, 0, 50}},
		{"WallBelowFloor", "HallFloor", 1,
			{{"N Wall"},
				{"Turn 0 -10", "connects to Floor 1, below it, at its edge toward you; to build on top of it, look higher"}},
			"HallWall", {-400, 0, -350}},
		{"RowOfFloors", "HallFloor", 0,
			{{"N Floor"}, {"Hold R 1"}, {"Turn 40 -10"}, {"Click", "look where the row should end"},
				{"Turn 25 -5", "2 in a row, the last one 19 m ahead"}},
			"HallFloor", {0, 1600, 0}},
		{"FloorAtTheFootOfAWall", "HallWall", 0,
			{{"N Floor"},
				{"Turn 0 -5", "connects to the foot of Wall 1, beside it, toward you; to build the next storey, look higher"}},
			"HallFloor", {-400, 0, -50}},
		{"FloorOfTheNextStorey", "HallWall", 0,
			{{"N Floor"}, {"Turn 0 10", "connects to the top of Wall 1, beside it, toward you"}}, "HallFloor", {-400, 0, 350}},
	};

	class FloorsAndWalls : public FTypingPlayersTest, public testing::WithParamInterface<FPieceCase>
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

TEST_P(FloorsAndWalls, AreBuiltWhereThePreviewSays)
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
INSTANTIATE_TEST_SUITE_P(Jobs, FloorsAndWalls, testing::ValuesIn(Pieces), FloorsAndWalls::GetName);

namespace
{
	class Builders : public FTypingPlayersTest
	{
	};
}

TEST_F(Builders, AreToldIfAnotherPlayerWasFaster)
{
	Play({{"N Small Container"}, {"Turn 0 -20", "Builds Small Container"}});
	// Ann's computer does not know the other container yet.
	Bench.HoldActor(Ann, Build("Machines/Build_SmallContainer", {5, 0}));
	Play({{"Click", "Small Container was not built"}});
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(Ann).Contains(TEXT("Built Small Container")); })) << ReadScreen(Ann);
}

TEST_F(Builders, AreToldWhetherAnObstacleIsAboveOrBelow)
{
	const FVector feet = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0);
	Place(LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor")), feet + FVector(1200, 0, 350));
	Build("Machines/Build_SmallContainer", {4.5, 3.5});
	Bench.Settle();
	Play({{"N Small Container"}, {"Turn 0 -10", "in the way: Floor above"}, {"N Floor"},
		{"Turn 0 12", "in the way: Small Container below"}});
}

TEST_F(Builders, SeeNoPowerDemandIfPowerIsOff)
{
	Play({{"N Small Smelter"}, {"Turn 0 -10", "; needs 4 MW"}});
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true);
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(Ann).Contains(TEXT(" MW")); })) << ReadScreen(Ann);
}

TEST_F(Builders, LearnThatTheStartOfTheirLineIsGone)
{
	for (const char* const line : {"N Power Line", "N Slow Belt", "N Pipe"})
	{
		AActor* const start = Build("Machines/Build_MixingPlant", {12, -6});
		Play({{line}, {"LookAt Mixing Plant"}, {"Click", "now look at its end"}});
		IQPDismantleInterface::Execute_Dismantle(start);
		Play({{"Wait 3"}, {"Turn 30 -10", "the building at its start is gone: Right Mouse Button goes back one step"}});
		// Removes the building from memory.
		GEngine->CollectGarbageSoon();
		Play({{"Wait 1"}, {"Turn 1", "the building at its start is gone"}, {"Right Mouse Button"}, {"Wait 1"}});
		EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("is gone"))) << ReadScreen(Ann);
		Play({{"Turn -30"}, {"Q"}});
	}
}

TEST_F(Builders, AreToldOnWhichSideAnOverlappingLiftStands)
{
	const FVector feet = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0);
	Build("Machines/Build_SmallContainer", {12, 0});
	Bench.Settle();
	Play({{"N Lift"}, {"WalkTo End of Small Container"}, {"Click"}, {"Turn 0 15"}, {"Click"}, {"Q"}});
	Place(LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor")), feet + FVector(1500, 600, 350));
	FindBodyOnServer(Bench, Ann)->TeleportTo(feet + FVector(1300, 900, 520), FRotator::ZeroRotator);
	Bench.Settle();
	Play({{"N Small Smelter"}, {"LookAt Lift"}, {"Turn -10 -17", "overlaps another building: Lift on the far side"}});
}
