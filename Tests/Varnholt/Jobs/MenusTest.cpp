// What players use menus, options and gamepads for

#include "HAL/IConsoleManager.h"
#include "Misc/PlayerTerminal.h"
#include "TemporaryFolder.h"
#include "TypingPlayers.h"

namespace
{
	const FJob Jobs[] = {
		{"CameraPath", {}, {},
			{{"N Small Smelter"}, {"P"}, {"T"}, {"H", "0.00 s: 3 keys"}, {"Hold Right 9", "5.00 s: 0 keys"},
				{"H", "5.00 s: 3 keys"}, {"Delete", "5.00 s: 0 keys"}, {"H", "5.00 s: 3 keys"}, {"PlaySequence"}, {"Wait 2"},
				{"Click"}, {"P", "Took a photo"}}},
		{"OptionThatKeepsItems", {}, {{"Items/Desc_DryWood", 20}},
			{{"Escape"}, {"Feedback Good", "This game cannot send feedback"}, {"Okay"},
				{"Options", "\"Each player's own\"\nText \"What you keep when you die: "}, {"More What you keep when you die"},
				{"Apply"}, {"Okay"}, {"Respawn"}, {"Okay", "You keep all items"},
				{"N Ladder", "You are dead. Type \"Press E\" to continue"}, {"E", "Health \"50\""}, {"Tab", "\"20 Dry Wood\""},
				{"Close"},
				// Restores the option for other tests.
				{"Escape"}, {"Options"}, {"Less What you keep when you die", "Equipment (not applied)"}, {"Apply"}}},
		{"KeyCombinationOpensTheSearch", {}, {},
			{{"Escape"}, {"Options"}, {"Change Search", "press the new key"}, {"Left Shift + M", "Search: Left Shift + M"},
				{"Okay"}, {"Escape"}, {"Left Shift + M Small Smelter", "Builds Small Smelter"},
				{"Hold Y + 5", "Small Smelter is now on the hotbar at number 5"}, {"Q"}, {"Q", "Selected: Small Container; "},
				// Restores the keys for other tests.
				{"Q"}, {"Escape"}, {"Options"}, {"ResetKeys", "Search: N"}}},
		{"OtherKeysWalkAndDrive", {{"Vehicles/Build_Truck", {15, 0}}, {"Machines/Build_SmallContainer", {50, 0}}},
			{{"Items/Desc_DryWood", 20}},
			{{"Escape"}, {"Options"}, {"Close", "First answer the question \"Options\""}, {"Change Forward"},
				{"Up", "\"Forward: Up"}, {"Change Drive forward"}, {"I", "\"Drive forward: I"}, {"Okay"}, {"Escape"},
				{"WalkTo Trunk of Truck"}, {"E"}, {"Refuel with Dry Wood"}, {"Close"}, {"WalkTo Truck"}, {"E"},
				{"DriveTo Small Container"},
				// Restores the keys for other tests.
				{"Escape"}, {"Options"}, {"ResetKeys", "\"Drive forward: W"}}},
		{"CraftingNeedsNoJumpKey", {{"Machines/Build_CraftingBench", {6, 0}}}, {{"Items/Desc_IronIngot", 1}},
			{{"Escape"}, {"Options"}, {"Change Crouch"}, {"Space Bar", "\"Jump: no key"}, {"Okay"}, {"Escape"},
				{"WalkTo Crafting Bench"}, {"E"}, {"Choose Iron Plate"}, {"Hold Craft 3", "1 Iron Plate, 21 in total"}, {"Close"},
				// Restores the keys for other tests.
				{"Escape"}, {"Options"}, {"ResetKeys", "\"Jump: Space Bar"}}},
		{"CodexTellsWhatAnItemIsFor", {}, {},
			{{"O"}, {"Look up Iron Plate", " points for it"}, {"Wait 0", "1 Iron Plate out of 1 Iron Ingot"},
				{"Wait 0", "Buildings that need it: "}}},
		{"MapHidesWhatPlayersChoose", {}, {},
			{{"M"}, {"Hide Vehicle", "The map hides Vehicle"}, {"Hide Vehicle", "The map shows everything"}}},
		{"MapAndNotesKeepWhatPlayersWrite", {}, {},
			{{"O"}, {"Note for me Feed the burner"}, {"Close"}, {"M"}, {"Mark this place Camp", "Marker 1: Camp"},
				{"More about marker 1"}, {"Rename marker 1 Base", "Marker 1: Base"}, {"Icon Flag", "Icon \"Flag\""},
				{"Show marker 1", "shown to everybody"}, {"Close"}, {"Hold S 1", "Compass \"Base\""}, {"M"}, {"Mark this place"},
				{"Enter", "Marker 2: no name"}, {"Close"}, {"Hold S 1", "Compass \"Base, Marker\""}},
			{{"M", "Marker 1: Base"}, {"More about marker 1", "Icon \"Flag\""}, {"Close"}, {"O", "\"Feed the burner\""}}},
		{"GamepadPowersMachines", {{"Power/Build_WoodBurner", {10, -5}}, {"Machines/Build_SmallSmelter", {10, 5}}},
			{{"Items/Desc_DryWood", 20}},
			{{"Gamepad Right Thumbstick Power Line"}, {"LookAt Wood Burner"}, {"Gamepad Right Trigger"}, {"LookAt Small Smelter"},
				{"Gamepad Right Trigger"}, {"Gamepad DPad Up"}, {"WalkTo Wood Burner"}, {"Gamepad Face Button Left", "[Pause]"},
				{"Gamepad DPad Down"}, {"Gamepad DPad Down"}, {"Gamepad Face Button Bottom", "The fuel lasts"},
				{"Gamepad Face Button Right"}, {"WalkTo Small Smelter"},
				{"Gamepad Face Button Left", "The generators can make 30 MW"}}},
		{"GamepadClosesMessages", {}, {},
			{{"Gamepad Special Right"}, {"Gamepad DPad Down"}, {"Gamepad Face Button Bottom", "Only the host and admins"},
				{"Gamepad Face Button Bottom"}, {"Gamepad Special Right"}, {"Gamepad DPad Left", "inventory slots are used"},
				{"Gamepad Face Button Right", "Gamepad Special Left: Map"}}},
	};

	class Menus : public FJobsTest
	{
	protected:
		Menus() { IgnoresGamepad->Set(false); }
		~Menus() override { IgnoresGamepad->Set(true); }

	private:
		const FTemporarySavedDir Saved;
		IConsoleVariable* const IgnoresGamepad =
			IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"));
	};

	class MenuWindows : public FTypingPlayersTest
	{
	};

	class HostsMenus : public FTypingPlayersTest
	{
	protected:
		HostsMenus() : FTypingPlayersTest(TEXT("FlatGround"), EHost::Playing) {}

		const FTemporarySavedDir Saved;
	};

	/** Collects what a player's terminal shows of windows. */
	class FWindowsInTerminal final : public IPlayerTerminal
	{
	public:
		void Show(const FString& heading, const FString& text) override
		{
			if (heading == TEXT("Window"))
			{
				Texts.Add(text);
			}
		}

		TArray<FString> Texts;
	};
}

TEST_P(Menus, DoTheirJob)
{
	PlayJob();
}
INSTANTIATE_TEST_SUITE_P(Jobs, Menus, testing::ValuesIn(Jobs), FJobsTest::GetName);

TEST_F(MenuWindows, LetPlayersChat)
{
	Play({{"Escape", "[Feedback]"}, {"Enter Hello all", "Ann: Hello all"}, {"Escape"}, {"N"},
		{"Enter Who needs wood", "Ann: Who needs wood"}, {"Line Pole", "High Pole"}, {"Enter I do", "Ann: I do"},
		{"Enter Low Pole", "Builds Low Pole"}});
}

TEST_F(MenuWindows, SearchClosesWhenAnotherWindowOpens)
{
	Play({{"N"}, {"Line Pole", "High Pole"}, {"Close"}, {"Tab", "inventory slots are used"}, {"Close"}, {"N"},
		{"Line Pole", "High Pole"}, {"N Low Pole", "Builds Low Pole"}});
}

TEST_F(MenuWindows, FindBuildingsByTheirPurpose)
{
	Play({{"N"}, {"Line Stairs", "Found \"Similar names: Stair\""},
		{"Line Freight", "Found \"Similar names: Goods Platform, Goods Car\""}, {"Line Train", "Engine Car"},
		{"N Freight", "Similar names: Goods Platform, Goods Car"}});
}

TEST_F(MenuWindows, WorkAtHighGameSpeed)
{
	Bench.Server.GetWorld()->GetWorldSettings()->SetTimeDilation(10);
	Play({{"Tab"}, {"Close"}, {"Escape"}, {"Options", "[ResetKeys]"}});
}

TEST_F(MenuWindows, TerminalListsAnOpenWindowOnlyOnce)
{
	Tap(Ann, EKeys::Tab);
	ExpectOnScreen(Bench, Ann, TEXT("inventory slots are used"));
	const FWindowsInTerminal terminal;
	Play({{""}, {"Wait 1"}});
	const TArray<FString> inventories =
		terminal.Texts.FilterByPredicate([](const FString& text) { return text.Contains(TEXT("inventory slots are used")); });
	EXPECT_EQ(inventories.Num(), 1) << FString::Join(terminal.Texts, TEXT("\n"));
}

TEST_F(MenuWindows, OpenAfterASlowTravel)
{
	FPressQueue queue;
	const auto hasTraveled = [&, before = Ann.GetWorld()]
	{
		const TGuardValue<UWorld*> world(GWorld, Ann.GetWorld());
		Ann.Do([&] { queue.Tick(1.f / Bench.Second); });
		return Ann.GetWorld() != before;
	};
	queue.Add({TEXT("Wait"), TEXT("8")});
	queue.Add({TEXT("Tab")});
	EXPECT_FALSE(Bench.StepUntil(hasTraveled, 1));
	Bench.Server->ServerTravel(TEXT("memory://") + Bench.Server->GetOutermost()->GetName() + TEXT("?listen"));
	ASSERT_TRUE(Bench.StepUntil(hasTraveled));
	// Her controller arrives 12 seconds later.
	Bench.Network.SetConditions({.Delay = 12.f});
	EXPECT_TRUE(Bench.StepUntil([&] { return hasTraveled() && queue.IsEmpty(); }, 30));
	ExpectOnScreen(Bench, Ann, TEXT("inventory slots are used"));
}

TEST_F(HostsMenus, LoadAndDeleteOnlySavesWhoseWholeNameIsTyped)
{
	Play(Bench.Server, {{"Escape"}, {"Save Evening", "The game is saved"}, {"Okay"}, {"Administer", "[Delete Evening]"},
						   {"Delete Evening Walk", "\"Press Delete Evening Walk\" is not possible now"},
						   {"Load Evening Walk", "\"Press Load Evening Walk\" is not possible now"},
						   {"Wait 4", "[Delete Evening]"}, {"Close"}, {"Leave", "SavedGames"}, {"SavedGames", "[Load Evening]"},
						   {"Load Evening Walk", "There is no saved game called \"Evening Walk\""}});
}
