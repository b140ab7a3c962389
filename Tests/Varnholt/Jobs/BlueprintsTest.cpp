// What players use the buildings in Content/Blueprints for

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "TypingPlayers.h"

namespace
{
	class Blueprints : public FTypingPlayersTest
	{
	};
}

TEST_F(Blueprints, CanBeDesignedReplacedSharedAndDismantled)
{
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true);
	Build("Blueprints/Build_DraftingRoom", {25, 0});
	Play({{"WalkTo Drafting Room"}, {"N Small Smelter"}, {"LookAt Drafting Room", "inside Drafting Room"}, {"Click"},
		{"N Small Container"}, {"Turn 25"}, {"Click"}, {"Q"}, {"WalkTo Small Smelter"}, {"E"},
		{"Make Iron Ingot", "Makes 1 Iron Ingot"}});
	const FString told = ReadScreen(Ann) + FNamedThings(*GetController(Ann)).TellOfNear();
	EXPECT_FALSE(told.Contains(TEXT("no power"))) << "machines need none, but do not work in the room: " << told;
	Play({{"Close"}, {"WalkTo Drafting Room"}, {"E", "2 buildings"}, {"Save as Kiln", "Load Kiln"}, {"Save as Oven", "Load Oven"},
		{"Move up Kiln", "[More about Kiln]\n\"Oven, "}});
	EXPECT_TRUE(FindAll<AQPHologram>(Ann).IsEmpty()) << "no preview is left in the room";
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			const auto* const blueprints = AQPBlueprintSubsystem::Get(Bench.Server.GetWorld());
			return blueprints->GetBlueprintsInMenuOrder()[0]->GetBlueprintNameAsString() == TEXT("Kiln");
		}))
		<< "for all players";
	Play({{"Close"}, {"F"}, {"LookAt Small Container", "Dismantles: Small Container"}, {"Hold Click 2", "Ready to dismantle"},
		{"F"}, {"WalkTo Drafting Room"}, {"E", "Oven, 1 building"}, {"Save", "\"Oven\" is being saved"}, {"Clear", "still empty"},
		{"Load Oven", "Oven, 1 building"}, {"Save as Kiln", "There is already a blueprint \"Kiln\""}, {"Cancel"},
		{"Clear", "still empty"}, {"Save as Kiln", "The drafting room is still empty"}, {"Okay"},
		{"Load Kiln", "Kiln, 2 buildings"}, {"Delete Oven"}, {"Close"}});
	const FNetMachine& ben = Join(TEXT("Ben"));
	ASSERT_TRUE(Bench.StepUntil([&] { return AQPBlueprintSubsystem::Get(ben)->GetBlueprintDescriptorByName(TEXT("Kiln")); }));
	Play(ben, {{"N Kiln"}, {"Turn 180 -3", "Builds Kiln, 31 m ahead"}});
	ben.GetScreen().Press(EKeys::Y);
	Bench.Step(2);
	ben.GetScreen().Tap(EKeys::Five);
	Bench.Step(2);
	ben.GetScreen().Release(EKeys::Y);
	ExpectOnScreen(Bench, ben, TEXT("Kiln is now on the hotbar at number 5"));
	// The list of the build gun offers blueprints, too, even if it has not shown any building yet.
	Play(
		ben, {{"Click"}, {"Right Mouse Button", "Selected: Kiln"}, {"Mouse Wheel Up", "Selected: Kiln"}, {"Click", "Builds Kiln"},
				 {"Right Mouse Button"}, {"Right Mouse Button"}, {"6", "Kiln is now on the hotbar at number 6"}});
	Play({{"WalkTo Drafting Room"}, {"E", "Delete Kiln"}, {"Delete Kiln"}, {"Close"}});
	SaveAndLoad();
	Play({{"WalkTo Small Smelter 4", "Small Smelter"}, {"E", "Makes 1 Iron Ingot"}, {"Close"}, {"F", "Dismantles: Small Smelter"},
		{"Hold R 1", "Dismantles: Kiln"}, {"Hold Click 2", "Ready to dismantle: look at a building; mode Whole blueprints"},
		{"F"}});
	EXPECT_EQ(FindAll<AQPBuildable>(Bench.Server).Num(), 3) << "the drafting room and the drawing";
}

TEST_F(Blueprints, StayIfTheRoomIsClearedBeforeTheyAreReplaced)
{
	Build("Blueprints/Build_DraftingRoom", {25, 0});
	const FNetMachine& ben = Join(TEXT("Ben"));
	Play({{"WalkTo Drafting Room"}, {"N Small Smelter"}, {"LookAt Drafting Room", "inside Drafting Room"}, {"Click"}, {"Q"},
		{"WalkTo Drafting Room"}, {"E", "1 building"}, {"Save as Kiln", "Load Kiln"}, {"Save as Oven", "Load Oven"},
		{"Save as Kiln", "There is already a blueprint \"Kiln\""}});
	Play(ben, {{"WalkTo Drafting Room"}, {"E"}, {"Clear", "still empty"}});
	Play({{"Okay", "The drafting room is still empty"}});
}

TEST_F(Blueprints, ClearingTheRoomPutsMaterialsIntoAContainer)
{
	Build("Machines/Build_SmallContainer", {5, 5});
	Play({{"N Drafting Room"},
		{"Turn 0 -3", "42 m wide, 42 m deep, 33 m high; what you build inside can be 32 m wide, 32 m deep, 32 m high"}, {"Click"},
		{"Q"}, {"WalkTo Drafting Room"}, {"N Small Smelter"}, {"LookAt Drafting Room", "inside Drafting Room"}, {"Click"}, {"Q"},
		{"WalkTo Drafting Room"}, {"E", "[Clear]"}});
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(false);
	Bench.Settle();
	Play({{"Clear", "The materials are in Small Container 2 beside the room"}, {"Close"}, {"WalkTo Small Container 2"},
		{"E", "[Take Iron Screw]"}});
}

TEST_F(Blueprints, PreviewNamesSizeAndOpenInletsAndOutlets)
{
	Build("Blueprints/Build_DraftingRoom", {25, 0});
	// The inlet of the smelter and an outlet of the container are not named, because the belt uses them.
	Play({{"WalkTo Drafting Room"}, {"N Small Smelter"}, {"Turn 15 -2", "inside Drafting Room"}, {"Click"}, {"N Small Container"},
		{"Turn -20 -6"}, {"Click"}, {"N Slow Belt"}, {"LookAt Small Smelter"}, {"Click"}, {"LookAt Small Container"}, {"Click"},
		{"Q"}, {"WalkTo Drafting Room"}, {"E", "3 buildings"}, {"Save as Kiln", "Load Kiln"}, {"Close"}, {"N Kiln"},
		{"Turn 180 -5", "10 m wide, 16 m deep, 4 m high; its outlet faces toward you, its inlet faces ahead; "
						"\"Press Mouse Wheel Up 18\" turns its inlet toward you"}});
}

/** The first inlet in the file faces away. */
TEST_F(Blueprints, SuggestNoRotationIfAnEndFacesTheBuilder)
{
	Build("Blueprints/Build_DraftingRoom", {25, 0});
	Play({{"WalkTo Drafting Room"}, {"N Small Smelter"}, {"Turn 15 -2", "inside Drafting Room"}, {"Click"}, {"Mouse Wheel Up 2"},
		{"Turn -30 -2"}, {"Click"}, {"Q"}, {"WalkTo Drafting Room"}, {"E", "2 buildings"}, {"Save as Kiln", "Load Kiln"},
		{"Close"}, {"N Kiln"},
		{"Turn 180 -5", "its inlet faces ahead, its outlet faces toward you; Mouse Wheel Up rotates it by 10 degrees"}});
}
