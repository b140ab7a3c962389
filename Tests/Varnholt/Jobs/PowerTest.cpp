// What players use the buildings in Content/Power for

#include "TypingPlayers.h"

namespace
{
	const FJob Jobs[] = {
		{"WoodBurnerPowersMachines", {{"Power/Build_WoodBurner", {10, -5}}, {"Machines/Build_SmallSmelter", {10, 5}}},
			{{"Items/Desc_DryWood", 20}},
			{{"N Power Line"}, {"LookAt Wood Burner"}, {"Click"},
				{"LookAt Small Smelter", "each takes only one line: to connect more machines, lead it to a pole instead"},
				{"Click", "Built Power Line. Look elsewhere to build another one"},
				{"LookAt Wood Burner", "Dismantle that line, and connect all machines to a pole"}, {"Q"}, {"WalkTo Wood Burner"},
				{"E"}, {"Put half of Dry Wood", "\"10 Dry Wood\" [Put Dry Wood]"},
				{"Put Dry Wood", "Makes up to 30 MW. The fuel lasts for 1.1 minutes"},
				{"Put half of Dry Wood", "You have no \"Dry Wood\""}, {"Close"}, {"WalkTo Small Smelter"},
				{"E", "The generators can make 30 MW"}}},
		{"SteamBurnerNeedsWater",
			{{"Power/Build_SteamBurner", {20, 0}, -90}, {"Cheats/Build_FluidSource", {20, 12}, -90},
				{"World/Build_RadarMast", {10, -6}}},
			{{"Items/Desc_Coal", 20}},
			{{"WalkTo Steam Burner"}, {"E"}, {"Put Coal", "Stopped: it also needs Water, but no pipe is connected"}, {"Close"},
				{"N Power Line"}, {"LookAt Steam Burner"}, {"Click"}, {"LookAt Radar Mast"}, {"Click"}, {"N Pipe"},
				{"LookAt Fluid Source"}, {"Click"}, {"LookAt Steam Burner"}, {"Click"}, {"Q"}, {"WalkTo Steam Burner"},
				{"E", "Stopped: it also needs Water. A new pipe has to fill first"}, {"Close"}, {"WalkTo Fluid Source"}, {"E"},
				{"Give Water"}, {"Close"}, {"WalkTo Radar Mast"}, {"E", "Works"}},
			{{"WalkTo Radar Mast"}, {"E", "Works"}, {"Wait 0", "There is nothing to find nearby"}}},
		// The drill hides the pole from the first place that is near enough.
		{"LineEndsAtThePoleThatThePlayerWentTo",
			{{"Machines/Build_TwoBeltPress", {8, 10}}, {"Machines/Build_GroundDrill", {25, 0}, 90},
				{"Power/Build_LowPole", {27.4, -1.4}}},
			{}, {{"N Power Line"}, {"LookAt Two-Belt Press"}, {"Click"}, {"WalkTo Low Pole", "to Low Pole"}}},
		{"FuseIsReset", {{"Power/Build_WoodBurner", {10, -5}}, {"World/Build_RadarMast", {10, 5}}}, {{"Items/Desc_DryWood", 20}},
			{{"N Power Line"}, {"LookAt Wood Burner"}, {"Click"}, {"LookAt Radar Mast"}, {"Click"}, {"Q"}, {"WalkTo Wood Burner"},
				{"E"}, {"Put Dry Wood", "Current power use: 8 MW"}, {"Wait 0", "minutes at the current load"},
				{"Pause",
					"The fuse has blown, because the machines needed more power than there was. The generators can make 0 MW"},
				{"Start", "[Pause]"}, {"Reset fuse", "Current power use: 8 MW"}}},
		{"PrioritySwitchTurnsOff",
			{{"Power/Build_WoodBurner", {10, -6}}, {"Power/Build_HighPole", {10, 0}}, {"Power/Build_PrioritySwitch", {9, 4}, 90},
				{"World/Capsule_ForPower", {9, 14}}, {"World/Capsule_ForPower", {18, 3}}},
			{{"Items/Desc_DryWood", 20}},
			{{""}, {"N Power Line"}, {"LookAt Wood Burner"}, {"Click"}, {"LookAt High Pole"}, {"Click"}, {"Click"},
				{"LookAt Priority Switch"}, {"Turn -3"}, {"Click"}, {"LookAt Priority Switch"}, {"Turn 3"}, {"Click"},
				{"LookAt Capsule 1"}, {"Click"}, {"Q"}, {"WalkTo Wood Burner"}, {"E"}, {"Put Dry Wood"}, {"Close"},
				{"WalkTo Priority Switch"}, {"E"}, {"Goes off in group 1"}, {"Turn on", "Current power use: 20 MW"}, {"Close"},
				{"N Power Line"}, {"LookAt High Pole"}, {"Click"}, {"LookAt Capsule 2"},
				{"Click", "There is not enough power: all priority switches of group 1 were turned off"}}},
		{"SwitchesOfAGroupAreTurnedTogether", {{"Power/Build_PrioritySwitch", {8, -4}}, {"Power/Build_PrioritySwitch", {8, 4}}},
			{},
			{{"WalkTo Priority Switch 1"}, {"E"}, {"Goes off in group 2"}, {"Close"}, {"WalkTo Priority Switch 2"}, {"E"},
				{"Goes off in group 2", "All switches in group 2"}, {"Turn all on", "Another switch is on, goes off in group 2"},
				{"Turn all off", "Another switch is off, goes off in group 2"}}},
		{"BatteryHelpsOut",
			{{"Power/Build_WindWheel", {5, -6}}, {"Power/Build_Battery", {12, 0}}, {"World/Build_RadarMast", {8, 8}}}, {},
			{{"N Power Line"}, {"LookAt Wind Wheel"}, {"Click"}, {"LookAt Battery"}, {"Click"}, {"Click"}, {"LookAt Radar Mast"},
				{"Click"}, {"Q"}, {"WalkTo Battery"}, {"E", "Charging with 8 MW"}, {"Close"}, {"WalkTo Wind Wheel"}, {"F"},
				{"LookAt Wind Wheel"}, {"Hold Click 1"}, {"F"}, {"WalkTo Battery"}, {"E", "Giving 8 MW"}},
			{{"WalkTo Battery"}, {"E", "Giving 8 MW"}}},
		{"GridBoosterBurnsCells", {{"Power/Build_GridBooster", {10, 5}}, {"Power/Build_WindWheel", {10, -5}}},
			{{"Items/Desc_BoostCell", 5}},
			{{"N Power Line"}, {"LookAt Wind Wheel"}, {"Click"}, {"LookAt Grid Booster"}, {"Click"}, {"Q"},
				{"WalkTo Grid Booster"}, {"E", "The generators can make 77 MW"},
				{"Put Boost Cell", "The generators can make 112 MW"}},
			{{"WalkTo Grid Booster"}, {"E", "The generators can make 112 MW"}}},
		{"MastsReachFar",
			{{"Power/Build_PowerMast", {-20, 0}}, {"Power/Build_PowerMast", {90, 5}}, {"Power/Build_WindWheel", {6, -8}},
				{"World/Build_RadarMast", {85, 15}}},
			{},
			{{""}, {"N Power Line"}, {"LookAt Power Mast 1"}, {"Click"}, {"LookAt Power Mast 2"}, {"Click"},
				{"LookAt Wind Wheel"}, {"Click"}, {"LookAt Power Mast 1"}, {"Click"}, {"LookAt Radar Mast"}, {"Click"},
				{"LookAt Power Mast 2"}, {"Click"}, {"Q"}, {"WalkTo Wind Wheel"}, {"E", "Current power use: 8 MW"}}},
	};

	class Power : public FJobsTest
	{
	};
	class DropPods : public FTypingPlayersTest
	{
	};
}

TEST_P(Power, DoesItsJob)
{
	PlayJob();
}
INSTANTIATE_TEST_SUITE_P(Jobs, Power, testing::ValuesIn(Jobs), FJobsTest::GetName);

TEST_F(DropPods, OpenOnlyWithPower)
{
	Build("Power/Build_WindWheel", {10, -5});
	Build("Power/Build_PowerSwitch", {8, 0}, 90);
	Build("World/Capsule_ForPower", {10, 6});
	Play({{"N Power Line"}, {"LookAt Capsule"}, {"Click"}, {"LookAt Power Switch"}, {"Turn 3"}, {"Click"}, {"LookAt Wind Wheel"},
		{"Click"}, {"LookAt Power Switch"}, {"Turn -3"}, {"Click"}, {"Q"}});
	// Otherwise, everybody could open the capsule.
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(false);
	Play({{"WalkTo Capsule"}, {"E", "The generators can make 0 MW, and the machines need up to 20 MW"}});
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("[Open capsule]")));
	Play({{"Close"}, {"WalkTo Power Switch"}, {"E"}, {"Turn on", "[Turn off]"}, {"Close"}});
	SaveAndLoad();
	Play({{"WalkTo Capsule"}, {"E", "[Open capsule]"}, {"Open capsule", "1 Data Disk"}, {"Take Data Disk", "Is empty"}});
}
