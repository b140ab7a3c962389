#include "HostProcess.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>
#include <string>
#include <utility>

namespace
{
	struct FStep
	{
		const char* Line;
		/** Expected text in the log. If empty, the next line is entered at once. */
		const char* Answer = "";
	};

	// The steps of a player who has only the README, the log and the console. If it takes more than these steps, that is a fault.
	const FStep WholeRoad[] = {
		{"Press", "Mara: You have arrived safely."},
		{"Press", "Dismantle the arrival pod"},
		{"Press F", "Ready to dismantle: look at a building"},
		{"Press LookAt Arrival Pod", "Dismantles: Arrival Pod"},
		{"Press Hold Left Mouse Button 2", "Mine iron ore"},
		{"Press F"},
		{"Press WalkTo Iron Ore", "Hold E to mine Iron Ore (normal)"},
		{"Press Hold E 10", "Build the base center"},
		{"Press N", "Window_Search"},
		{"Press Enter Base Center", "Builds Base Center for 2 Iron Plate"},
		{"Press Turn 180 -6"},
		{"Press Left Mouse Button", "Buy \"Swept Floor\" at the terminal"},
		{"Press Q"},
		// The building exists, but is visible only after the third upgrade.
		{"Press WalkTo Washroom", "Nothing with this name was found"},

		// The first upgrades, from the items of the pod and by hand
		{"Press WalkTo Terminal", "Press E to use Terminal"},
		{"Press E", "[Buy Swept Floor]"},
		{"Press Buy Swept Floor", "Buy \"Second Burner\" at the terminal"},
		{"Press Buy Second Burner", "the milestone \"Satchels\""},
		{"Press Choose Satchels", "Chosen: Satchels"},
		{"Press Pay Satchels", "Partly paid. Missing: 16 Iron Plate"},
		{"Press Close"},

		{"Press WalkTo Iron Ore", "Hold E to mine Iron Ore (normal)"},
		{"Press Hold E 230"},
		{"Press WalkTo Crafting Bench", "Press E to use Crafting Bench"},
		{"Press E", "[Choose Forged Iron Ingot:"},
		{"Press Choose Forged Iron Ingot", "Hold Craft to make 1 Iron Ingot"},
		{"Press Hold Craft 140"},
		{"Press Choose Iron Plate", "Hold Craft to make 1 Iron Plate"},
		{"Press Hold Craft 240"},
		{"Press Close"},
		{"Press WalkTo Terminal", "Press E to use Terminal"},
		{"Press E", "[Pay Satchels]"},
		{"Press Pay Satchels", "[Send ship]"},
		{"Press Send ship", "The ship is on its way"},
		{"Press Close"},
		{"Press WalkTo Crafting Bench", "Press E to use Crafting Bench"},
		{"Press E", "[Choose Filed Iron Screw:"},
		{"Press Choose Filed Iron Screw", "Hold Craft to make 2 Iron Screw"},
		{"Press Hold Craft 80"},
		{"Press Close"},
		{"Press WalkTo Terminal", "Press E to use Terminal"},
		{"Press E", "[Buy Locker and Washroom]"},
		{"Press Buy Locker and Washroom", "Buy \"Maps on the Wall\" at the terminal"},
		{"Press Buy Maps on the Wall", "Build a two-belt press"},
		{"Press Close"},

		// A drill on the first ore, as the goal describes it. The base center leaves enough room.
		{"GiveItemsSingle Desc_IronPlate_C 27"},
		{"GiveItemsSingle Desc_IronScrew_C 40"},
		{"Press WalkTo Iron Ore", "Hold E to mine Iron Ore (normal)"},
		{"Press N Ground Drill", "Builds Ground Drill"},
		{"Press Click", " of Ground Drill, "},
		{"Press N Small Smelter"},
		{"Press WalkTo End of Ground Drill"},
		{"Press Turn 180 -15"},
		{"Press Mouse Wheel Up 9", "Rotated by 90 degrees to the right"},
		{"Press Mouse Wheel Down 9", "Rotated by 90 degrees to the left"},
		{"Press Click", " of Small Smelter, "},
		{"Press Hold A 1"},
		{"Press N Slow Belt"},
		{"Press LookAt Ground Drill"},
		{"Press Click"},
		{"Press LookAt Small Smelter", "leads from the outlet of Ground Drill 1 to the inlet of Small Smelter"},
		{"Press Click", " of Slow Belt, "},
		{"Press Q"},

		// A press, and power for it
		{"Press WalkTo Dry Wood", "Press E to pick up 25 Dry Wood"},
		{"Press E"},
		{"Press WalkTo Wood Burner", "Press E to use Wood Burner"},
		{"Press E", "[Put Dry Wood]"},
		{"Press Put Dry Wood", "[Take Dry Wood]"},
		{"Press Close"},
		{"Press N", "Window_Search"},
		{"Press Enter Two-Belt Press", "Builds Two-Belt Press for 15 Iron Plate, 10 Iron Screw"},
		{"Press Turn 180 -10"},
		{"Press Left Mouse Button"},
		{"Press N", "Window_Search"},
		{"Press Enter Power Line", "Builds Power Line"},
		{"Press LookAt Wood Burner"},
		{"Press Left Mouse Button"},
		{"Press LookAt Two-Belt Press"},
		{"Press Left Mouse Button"},
		{"Press Q"},

		// Items for the last upgrades
		{"Press WalkTo Iron Ore", "Hold E to mine Iron Ore (normal)"},
		{"Press Hold E 230"},
		{"Press WalkTo Crafting Bench", "Press E to use Crafting Bench"},
		{"Press E", "[Choose Forged Iron Ingot:"},
		{"Press Choose Forged Iron Ingot", "Hold Craft to make 1 Iron Ingot"},
		{"Press Hold Craft 280"},
		{"Press Close"},
		{"Press WalkTo Two-Belt Press", "Press E to use Two-Belt Press"},
		{"Press E", "[Make Iron Screw:"},
		{"Press Make Iron Screw", "Makes 4 Iron Screw"},
		{"Press Put Iron Ingot"},
		{"Press Wait 70"},
		{"Press Take Iron Screw"},
		{"Press Make Iron Plate", "Makes 1 Iron Plate"},
		{"Press Put Iron Ingot"},
		{"Press Wait 205"},
		{"Press Take Iron Plate"},
		{"Press Make Plate Frame", "Makes 1 Plate Frame"},
		{"Press Put Iron Screw"},
		{"Press Put Iron Plate"},
		{"Press Wait 70"},
		{"Press Take Plate Frame"},
		{"Press Take Iron Plate"},
		{"Press Close"},
		{"Press WalkTo Terminal", "Press E to use Terminal"},
		{"Press E", "[Buy Measuring Tools]"},
		{"Press Buy Measuring Tools", "Buy \"Proper Lights\" at the terminal"},
		{"Press Buy Proper Lights", "Build the delivery tower"},
		{"Press Close"},

		{"Press N", "Window_Search"},
		{"Press Enter Delivery Tower", "Builds Delivery Tower for 2 Iron Plate"},
		{"Press Turn 90 -5"},
		{"Press Left Mouse Button", "Deliver 20 Plate Frame, 100 Iron Plate at the delivery tower for the phase \"Building\""},
		{"Press Q"},

		// From here on, a factory would have to run for an hour or two. The screen says how to build it.
		{"GiveItemsSingle Desc_IronPlate_C 300"},
		{"GiveItemsSingle Desc_PlateFrame_C 340"},
		{"Press WalkTo Delivery Tower", "Press E to use Delivery Tower"},
		{"Press E", "[Deliver Iron Plate]"},
		{"Press Put Iron Plate", "Did you mean \"Deliver Iron Plate\""},
		{"Press Deliver Iron Plate", "still needs 20 Plate Frame\""},
		{"Press Send delivery", "is not possible now. The window says: \"The delivery for the next phase"},
		{"Press Deliver Plate Frame", "[Send delivery]"},
		{"Press", "Send the delivery for the phase \"Building\" at the delivery tower"},
		{"Press Send delivery", "Build a production line with three presses"},
		{"Press Deliver Iron Plate", "still needs 120 Plate Frame\""},
		{"Press Deliver Plate Frame", "[Send delivery]"},
		{"Press Send delivery", "the milestone \"Water\" at the terminal. Deliver 48 Heavy Brick, 200 Plate Frame"},
		// The press may have made more frames than were taken before, so half of them is not always the same number.
		{"Press Deliver half of Plate Frame", "still needs 48 Heavy Brick, "},
		{"Press Deliver Plate Frame", "still needs 48 Heavy Brick\""},
	};
}

/** Half an hour of game time, in one or two minutes. */
TEST(Host, SampleGameCanBePlayedToTheLastPhase)
{
	FHostProcess ann({"Landing", "-FixedStep=0.1", "-Login=Ann", "-QPAllowCheats"});
	ASSERT_TRUE(ann.WaitFor("Type \"Press\" to see everything else")) << ann.GetLog();
	for (const auto& [line, answer] : WholeRoad)
	{
		ASSERT_TRUE(ann.Ask(line, answer)) << line << " has not led to " << answer << "\n" << ann.GetLog();
	}
	// Each slot of the inventory holds only one heavy brick.
	constexpr int Pockets = 12;
	for (int left = 48; left > 0; left -= Pockets)
	{
		ASSERT_TRUE(ann.Ask("GiveItemsSingle Desc_HeavyBrick_C " + std::to_string(Pockets), "[Deliver Heavy Brick]"))
			<< ann.GetLog();
		const std::string answer =
			left > Pockets ? "still needs " + std::to_string(left - Pockets) + " Heavy Brick" : "[Send delivery]";
		ASSERT_TRUE(ann.Ask("Press Deliver Heavy Brick", answer)) << ann.GetLog();
	}
	ASSERT_TRUE(ann.Ask("Press Send delivery", "You have completed the last phase. More to unlock at the terminal: "))
		<< ann.GetLog();
}

/** A player who joins sees the current state, and makes progress for both. */
TEST(Host, JoiningPlayersShareTheCurrentGoal)
{
	const std::string port = std::to_string(FindFreePort());
	FHostProcess ann({"Landing?listen", "-port=" + port, "-Login=Ann", "-ExecCmds=slomo 4"});
	ASSERT_TRUE(ann.WaitFor("Others can join at port " + port)) << ann.GetLog();
	ASSERT_TRUE(ann.Ask("Press", "Dismantle the arrival pod")) << ann.GetLog();
	FHostProcess ben({"127.0.0.1:" + port, "-Login=Ben"});
	ASSERT_TRUE(ben.Ask("Press", "Dismantle the arrival pod")) << ben.GetLog();
	ASSERT_TRUE(ben.Ask("Press F", "Ready to dismantle: look at a building")) << ben.GetLog();
	ASSERT_TRUE(ben.Ask("Press LookAt Arrival Pod", "Dismantles: Arrival Pod")) << ben.GetLog();
	ASSERT_TRUE(ben.Ask("Press Hold Left Mouse Button 8", "Mine iron ore")) << ben.GetLog();
	ASSERT_TRUE(ann.WaitFor("Mine iron ore")) << ann.GetLog();
	ASSERT_TRUE(ann.Ask("Press WalkTo Iron Ore", "Hold E to mine")) << ann.GetLog();
	ASSERT_TRUE(ann.Ask("Press Hold E 20", "Build the base center")) << ann.GetLog();
	EXPECT_TRUE(ben.WaitFor("Build the base center")) << ben.GetLog();
}

/** Types all code blocks of the pages for players from top to bottom. */
TEST(Host, CommandsInThePlayerDocsWork)
{
	const struct
	{
		const char* Page;
		const char* Map;
		/** Steps after the page, which show that the page has led to its goal. */
		std::vector<FStep> Steps;
	} cases[] = {
		{"README.md", "Landing", {{"Press", "Build the base center"}}},
		{"Docs/Playing.md", "Camp",
			{
				{"Press WalkTo Truck Station 1", "Press E to use Truck Station"},
				{"Press E", "[Put Iron Plate]"},
				{"Press Put Iron Plate"},
				{"Press Close"},
				{"Press WalkTo Truck Station 2", "Press E to use Truck Station"},
				{"Press E", "[Unload trucks]"},
				// The truck continues by itself, and brings the plates.
				{"Press Unload trucks", "[Take Iron Plate]"},
			}},
	};
	for (const auto& [page, map, steps] : cases)
	{
		FHostProcess ann({map, "-FixedStep=0.05", "-Login=Ann"});
		std::ifstream file(page);
		bool isInBlock = false;
		for (std::string line; std::getline(file, line);)
		{
			if (line.starts_with("Press"))
			{
				ann.Say(line);
				isInBlock = true;
			}
			else if (std::exchange(isInBlock, false))
			{
				ASSERT_TRUE(ann.Ask("Press", "Near: ")) << ann.GetLog();
			}
		}
		for (const auto& [line, answer] : steps)
		{
			ASSERT_TRUE(ann.Ask(line, answer)) << line << " has not led to " << answer << "\n" << ann.GetLog();
		}
		std::istringstream log(ann.GetLog());
		for (std::string line; std::getline(log, line);)
		{
			// Some blocks take materials that an earlier block has taken already.
			EXPECT_TRUE(line.find("LogScreen: Warning: ") == std::string::npos || line.find("to take here") != std::string::npos)
				<< line;
		}
	}
}

TEST(Host, PressCommandsFindTargetsAndExplainFailures)
{
	FHostProcess ann({"Camp", "-FixedStep=0.05", "-Login=Ann", "-QPAllowCheats"});
	ann.Say("Press Hold E 100000");
	ann.Say("Press Wait 100000");
	ann.Say("Press Stop");
	for (const auto& [line, answer] : {
			 FStep{"Press WalkTo Low Pole"},
			 {"Press F", "Dismantles"},
			 {"Press LookAt Power Line", "Dismantles: Power Line"},
			 {"Press F"},
			 // A drill stands on the nearest node, so Ann has to walk to another one.
			 {"Press WalkTo Iron Ore", "Hold E to mine Iron Ore"},
			 {"Press WalkTo Red Berry", "pick up"},
			 // Players talk while they work.
			 {"Press Hold E 100000", "Gained"},
			 {"Press Enter Hello all + E", "Chat \"Ann: Hello all + E\""},
			 {"Press Stop"},
			 {"GiveItemsSingle Desc_IronPlate_C 100"},
			 {"GiveItemsSingle Desc_IronScrew_C 100"},
			 {"GiveAllSchematics"},
			 // The name on the compass comes before other names that contain it.
			 {"Press WalkTo Meadow", "Press E to use Portal"},
			 {"Press WalkTo Lake"},
			 // The shore is a valid place for the pump, and no pipe connection is nearby.
			 {"Press Turn 0 -15"},
			 {"Press N Water Pump", "7 m ahead; needs 10 MW; its pipe outlet faces"},
			 {"Press Q"},
			 {"Press Turn 180 -3.5"},
			 {"Press N Drafting Room", "Builds Drafting Room for 30 Iron Plate, 15 Iron Screw, 2"},
			 {"Press Click"},
			 {"Press E", "You cannot use anything while you hold the build gun"},
			 {"Press Q"},
			 // This building has a wide floor, and nothing in its center.
			 {"Press WalkTo Drafting Room", "Press E to use Drafting Room"},
			 // Steps lead to the room's floor. Floors in the room are actors, others are not. Both have to be found.
			 {"Press Hold W 1.5"},
			 {"Press N Rocking Horse", "You have no building"},
			 {"Press N Floor", "inside Drafting Room"},
			 {"Press Turn 0 -12"},
			 {"Press Click", "inside Drafting Room; connects to Floor"},
			 {"Press WalkTo Workshop Meadow"},
			 {"Press Turn 0 -89", "A player is in the way"},
			 {"Press Click", "The click has no effect: A player is in the way"},
			 {"Press Turn 0 -15"},
			 {"Press Click"},
			 {"Press Choose Truck Station", "To build it, type \"Press N Truck Station\""},
			 // Entering the same lines again starts the same clicks again.
			 {"Press N Slow Belt", "Left Mouse Button sets its start"},
			 {"Press Click", "Left Mouse Button sets"},
			 {"Press N Slow Belt", "Left Mouse Button sets its start"},
			 {"Press F", "Dismantles"},
			 {"Press Turn 180 30", "Ready to dismantle: look at a building"},
			 {"Press LookAt Floor", "Dismantles: Floor"},
			 {"Press Q"},
			 // Replacing a belt takes only one click, which does not set the start of a new belt.
			 {"Press WalkTo Slow Belt", "Heard: Drill Stroke of Ground Drill"},
			 {"Press N Fast Belt"},
			 {"Press LookAt Slow Belt", "replaces Slow Belt"},
			 {"Press Q"},
			 {"Press WalkTo Ground Drill", "Press E to use Ground Drill"},
			 {"Press", "Near: "},
			 {"Press DriveTo Lake", "You are not in a vehicle"},
			 {"Press E", "The batteries are"},
			 {"Press Empty batteries", "The window says: \"The batteries are"},
			 {"Press Put Coal", "You have no \"Coal\""},
			 {"Press Put Iron Plate", "\"Iron Plate\" cannot be put in here"},
			 {"Press Change speed", "Did you mean \"Set speed\"?"},
			 {"Press Close", "Gone from the screen: Window_Thing"},
			 {"Press Close", "No window is open"},
			 // After a failure, the following lines are left out, because their effect is unknown.
			 {"Press Wait 100"},
			 {"Press Turn 0 89"},
			 {"Press E"},
			 {"Press Tab", "Cancelled the commands after it (1): Tab"},
			 // The pole has connections only for wires.
			 {"Press WalkTo End of Low Pole", "It has no end"},
			 {"Press Escape", "Window_Pause"},
			 // A key that has no effect in menus can still become the new key of an action.
			 {"Press Options", "Inventory: Tab"},
			 // The first menu still exists after it was closed.
			 {"Press Okay"},
			 {"Press Options", "Inventory: Tab"},
			 {"Press Change Inventory"},
			 {"Press E"},
			 {"Press ResetKeys", "Inventory: Tab"},
			 {"Press Okay"},
			 {"Press N Floor", "Another window with a text field is open"},
			 {"Press Respawn", "Your character dies"},
			 {"Press Save", "First answer the question \"Respawn\""},
			 {"Press Cancel"},
			 {"Press Close", "Gone from the screen: Window_Pause"},
			 // Entering the same line twice does not put the build gun away.
			 {"Press N Floor"},
			 {"Press N Floor"},
			 {"Press E", "You cannot use anything while you hold the build gun"},
			 {"Press Q"},
			 {"Press", "Near: "},
			 {"Press WalkTo Ground Drill 3"},
			 {"Press Stop"},
			 // Other windows besides the main screen
			 {"Cheats", "CheatBoard: #Dumps"},
			 {"Press Enter fly", "CheatBoard: [Player Fly] [Off]"},
			 {"Press Player Fly", "CheatBoard: [Player Fly] [On]"},
			 {"Press Escape", "Gone from the screen: CheatBoard"},
			 {"ToggleDebugOverlay", "Screen_Debug: Lines"},
		 })
	{
		ASSERT_TRUE(ann.Ask(line, answer)) << line << " has not led to " << answer << "\n" << ann.GetLog();
	}
	EXPECT_EQ(std::string::npos, ann.GetLog().find("This key has no effect while the menu is open"));
}

TEST(Host, PlayersCanFlyIfTheRulesAllowIt)
{
	FHostProcess ann({"FlatGround", "-FixedStep=0.05", "-Login=Ann"});
	for (const auto& [line, answer] : std::initializer_list<FStep>{
			 {"Press Escape"},
			 {"Press Options"},
			 {"Press More You can fly", "Did you mean \"More You can fly (press the jump key twice)\"?"},
			 {"Press More You can fly (press the jump key twice)"},
			 {"Press Apply"},
			 {"Press Okay"},
			 {"Press Escape"},
			 {"Press Tab", "Window_Inventory"},
			 {"Press Space Bar 2", "You cannot move while a window is open"},
			 {"Press Tab"},
			 {"Press Space Bar", "To fly, type \"Press Space Bar 2\""},
			 {"Press Space Bar 2"},
			 {"Press Hold Space Bar 3"},
			 // Ends the flight high above the ground.
			 {"Press Space Bar 2", "Cause: a fall"},
		 })
	{
		ASSERT_TRUE(ann.Ask(line, answer)) << line << " has not led to " << answer << "\n" << ann.GetLog();
	}
}

TEST(Host, DriveToCommandsLeadAroundTheCampFactory)
{
	FHostProcess ann({"Camp", "-FixedStep=0.05", "-Login=Ann", "-QPAllowCheats"});
	for (const auto& [line, answer] : std::initializer_list<FStep>{
			 {"GiveItemsSingle Desc_Coal_C 50"},
			 {"Press WalkTo Trunk of Truck", "Press E to use the trunk"},
			 {"Press E", "[Refuel with Coal]"},
			 {"Press Refuel with Coal"},
			 {"Press Close"},
			 {"Press WalkTo Truck", "Press E to drive the Truck"},
			 {"Press E", "50 Coal in the tank"},
			 {"Press DriveTo Truck Yard", "Arrived: Truck Yard"},
			 {"Press DriveTo Drafting Yard", "Arrived: Drafting Yard"},
			 // The factory stands between the yard and the shooting range.
			 {"Press DriveTo Shooting Range", "Arrived: Shooting Range"},
		 })
	{
		ASSERT_TRUE(ann.Ask(line, answer)) << line << " has not led to " << answer << "\n" << ann.GetLog();
	}
}

TEST(Host, DriveToCommandsLeadOutOfGapsAndIntoDocks)
{
	FHostProcess ann({"Camp", "-FixedStep=0.05", "-Login=Ann", "-QPAllowCheats"});
	const auto play = [&ann](std::initializer_list<FStep> steps)
	{
		for (const auto& [line, answer] : steps)
		{
			ASSERT_TRUE(ann.Ask(line, answer)) << line << " has not led to " << answer << "\n" << ann.GetLog();
		}
	};
	ASSERT_NO_FATAL_FAILURE(play({
		{"GiveAllSchematics"},
		{"NoCost 1"},
		{"GiveItemsSingle Desc_Coal_C 50"},
		{"Press WalkTo Workshop Meadow"},
		{"Press Turn 0 -9"},
		{"Press N Truck", "Builds Truck, 11 m ahead"},
		{"Press Click", "Built Truck"},
		{"Press N Wood Burner"},
		{"Press Turn 0 -16", "Builds Wood Burner, 6 m ahead"},
		{"Press Click"},
		{"Press Turn -90 -6"},
		{"Press N Truck Station", "Builds Truck Station, 16 m ahead"},
		{"Press Click"},
		// The dock of the other station lies on this side of the road, and is occupied.
		{"Press Turn 180 -6"},
		{"Press Click"},
		{"Press Turn -15 -8.5"},
		{"Press N Wood Burner"},
		{"Press Click"},
		{"Press Turn 30 -8.5"},
		{"Press Click"},
		{"Press Q"},
		{"Press WalkTo Truck", "Press E to drive the Truck"},
		{"Press E", "directly ahead: Wood Burner"},
		{"Press DriveTo Lake", "The tank is empty"},
		{"Press E"},
		{"Press WalkTo Trunk of Truck", "Press E to use the trunk"},
		{"Press E", "[Refuel with Coal]"},
		{"Press Refuel with Coal"},
		{"Press Close"},
		{"Press WalkTo Truck", "Press E to drive the Truck"},
		{"Press E", "50 Coal in the tank"},
		// The truck must not roll on at the shore.
		{"Press DriveTo Lake", "Arrived: Lake"},
		{"Press DriveTo Truck Station", "; in the dock of Truck Station"},
		// From the other direction, the truck stops farther back in the dock. The route still ends where it began.
		{"Press R", "In the dock of Truck Station"},
		{"Press Record", "[Stop recording]"},
		{"Press DriveTo Railway Yard", "Arrived: Railway Yard"},
		{"Press DriveTo Truck Station 1", "Arrived: Truck Station 1"},
		{"Press R", "Recorded route"},
		{"Press Close"},
	}));

	// A route that begins beside the dock still has to lead into it, and back to its start. A container stands on one side of the dock, so the
	// truck can only leave on the other side.
	const auto findLastState = [&ann] { return ann.GetLog().rfind("Display_State: \"Truck: "); };
	const auto wasInDockSince = [&ann](size_t start) { return ann.GetLog().find("in the dock of", start) != std::string::npos; };
	for (const char* const line : {"Press Hold W 1.6", "Press Hold S 2.5"})
	{
		if (wasInDockSince(findLastState()))
		{
			ASSERT_NO_FATAL_FAILURE(play({{line}, {"Press Hold Space Bar 3"}, {"Press", "Near: "}}));
		}
	}
	const size_t stateBefore = findLastState();
	ASSERT_NO_FATAL_FAILURE(play({
		{"Press R", "[Record]"},
		{"Press Record", "[Stop recording]"},
		{"Press DriveTo Truck Station", "Arrived: Truck Station"},
	}));
	ASSERT_TRUE(wasInDockSince(stateBefore)) << ann.GetLog();
	ASSERT_NO_FATAL_FAILURE(play({
		{"Press DriveTo Lake", "Arrived: Lake"},
		{"Press DriveTo Truck Station", "Arrived: Truck Station"},
		{"Press R", "Recorded route"},
		{"Press Close"},
		{"Press DriveTo Truck Station 2", "\" failed: no way was found"},
		{"Press E"},
		{"Press WalkTo Truck Station 2", "Press E to use Truck Station"},
		{"Press E", " is in its dock. Dismantle it\""},
		// The station is empty, and the coal in Ann's inventory is no reason to suggest "Put Coal".
		{"GiveItemsSingle Desc_Coal_C 5", "[Put Coal]"},
		{"Press Take Coal", "There is no \"Coal\" to take here"},
	}));
}
