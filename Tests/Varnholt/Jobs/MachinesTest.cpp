// What players use the buildings in Content/Machines for

#include "TypingPlayers.h"

namespace
{
	const FJob Jobs[] = {
		{"RobotBenchUsesSpeedChips", {{"Machines/Build_RobotBench", {8, 0}}},
			{{"Items/Desc_IronPlate", 20}, {"Items/Desc_SpeedChip", 3}},
			{{"WalkTo Robot Bench"}, {"E"}, {"Make Drill Case", "Makes 1 Drill Case"}, {"Put Iron Plate"},
				{"Put Speed Chip", "The maximum is 250%"}, {"Set speed 250", "Makes up to 37.5 Drill Case per minute"},
				{"Wait 2"}, {"Take Drill Case", "1 Drill Case, 1 in total"}}},
		{"CraftingBenchMakesPlates", {{"Machines/Build_CraftingBench", {6, 0}}}, {{"Items/Desc_IronIngot", 2}},
			{{"WalkTo Crafting Bench"}, {"E"}, {"Choose Iron Plate"}, {"Hold Craft 5", "1 Iron Plate, 21 in total"},
				{"Hold Craft 3", "1 Iron Plate, 22 in total"}}},
		{"DrillFeedsASmelterByBelt", {{"World/Node_Iron", {10, -10}}, {"Machines/Build_SmallSmelter", {10, 2}, 90}}, {},
			{{"N Ground Drill"}, {"WalkTo Iron Ore"}, {"Mouse Wheel Up 9"}, {"Click"}, {"N Slow Belt"},
				{"WalkTo End of Ground Drill"}, {"Click"}, {"WalkTo End of Small Smelter"}, {"Click"}, {"Q"},
				{"WalkTo Small Smelter"}, {"E"}, {"Make Iron Ingot", "Take Iron Ingot"},
				{"Take Iron Ingot", "1 Iron Ingot, 1 in total"}}},
	};

	/** Machines work without power, because PowerTest.cpp tests power. */
	class Machines : public FJobsTest
	{
	protected:
		Machines() { AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true); }
	};
}

TEST_P(Machines, DoTheirJob)
{
	PlayJob();
}
INSTANTIATE_TEST_SUITE_P(Jobs, Machines, testing::ValuesIn(Jobs), FJobsTest::GetName);

class MachineChain : public FTypingPlayersTest
{
};
TEST_F(MachineChain, WorksOnAfterLoading)
{
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true);
	Build("Machines/Build_SmallContainer", {10, -12}, 90);
	Build("Machines/Build_SmallSmelter", {10, 0}, 90);
	Build("Machines/Build_TwoBeltPress", {10, 12}, 90);
	Give("Items/Desc_IronOre", 5);
	Play({{"N Slow Belt"}, {"WalkTo End of Small Container"}, {"Click"}, {"WalkTo End of Small Smelter"}, {"Click"},
		{"WalkTo End of Small Smelter"}, {"Click"}, {"WalkTo End of Two-Belt Press"}, {"Click"}, {"Q"}, {"WalkTo Two-Belt Press"},
		{"E"}, {"Make Iron Plate"}, {"Close"}, {"WalkTo Small Smelter"}, {"E"}, {"Make Iron Ingot"}, {"Close"},
		{"WalkTo Small Container"}, {"E"}, {"Put Iron Ore"}, {"Close"}, {"Wait 8"}});
	SaveAndLoad();
	// All five plates arrive: no item was lost on a belt or in a machine.
	Play({{"WalkTo Two-Belt Press"}, {"E"}, {"Wait 10", "\"5 Iron Plate\" [Take Iron Plate]"}});
}
