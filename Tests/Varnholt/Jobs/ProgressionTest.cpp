// What players use the buildings in Content/Progression for

#include "Misc/PlayerTerminal.h"
#include "Progression/QPTutorialIntroManager.h"
#include "TypingPlayers.h"

namespace
{
	const FJob Jobs[] = {
		{"ResearchDeskStudiesRelics", {{"Progression/Build_ResearchDesk", {10, 0}}},
			{{"Items/Desc_OldRelic", 1}, {"Items/Desc_IronPlate", 1}},
			{{"WalkTo Research Desk"}, {"E"}, {"Research Study the relic", "has to wait until you claim Study the relic"},
				{"Claim Study the relic", "New: Lore of the Relic"}}},
		{"DataDiskOffersRecipes", {{"Progression/Build_ResearchDesk", {10, 0}}}, {{"Progression/Desc_DataDisk", 1}},
			{{"WalkTo Research Desk"}, {"E"},
				{"Research Read a data disk", "Read a data disk is in progress. It is finished within 1 minute"},
				{"Wait 0", "[Claim Read a data disk]"}, {"Claim Read a data disk", "Choose one recipe from the data disk"}},
			{{"WalkTo Research Desk"}, {"E", " out of "}}},
		// Twenty frames from the belt give one voucher, and the voucher buys five frames.
		{"VouchersBuyThings",
			{{"Progression/Build_ExchangeSink", {15, 0}}, {"Progression/Build_VoucherShop", {0, 12}},
				{"Machines/Build_SmallContainer", {4, 4}}, {"Power/Build_WindWheel", {15, 12}}},
			{{"Items/Desc_PlateFrame", 20}},
			{{"N Power Line"}, {"WalkTo Wind Wheel"}, {"Click"}, {"WalkTo Exchange Sink"}, {"Click"}, {"N Slow Belt"},
				{"WalkTo Small Container"}, {"Click"}, {"WalkTo End of Exchange Sink"}, {"Hold S 1"},
				{"LookAt End of Exchange Sink"}, {"Click"}, {"Q"}, {"WalkTo Small Container"}, {"E"}, {"Put Plate Frame"},
				{"Close"}, {"Wait 30"}, {"WalkTo Exchange Sink"}, {"E", "Points for each item in your inventory: "},
				{"Print vouchers", "[Take Voucher]"}, {"Take Voucher"}, {"Close"}, {"WalkTo Voucher Shop"}, {"E"},
				{"Buy Five Plate Frames", "[Take Plate Frame]"}, {"Take Plate Frame", "5 in total"}}},
		// Players have 20 plates from the start, and keep the ten that the tower does not need.
		{"TowerTakesDeliveries", {{"Building/Build_DeliveryTower", {20, 0}}},
			{{"Items/Desc_PlateFrame", 20}, {"Items/Desc_IronPlate", 90}},
			{{"WalkTo Delivery Tower"}, {"E", "still needs 20 Plate Frame, 100 Iron Plate"},
				{"Deliver Iron Plate", "still needs 20 Plate Frame\""},
				{"Deliver half of Plate Frame", "still needs 10 Plate Frame\""}},
			{{"WalkTo Delivery Tower"}, {"E", "still needs 10 Plate Frame\""}, {"Deliver Plate Frame"},
				{"Send delivery", "The delivery for \"Building\" is on its way"},
				{"Wait 0", "\"10 Iron Plate\" [Deliver Iron Plate]"}}},
		// The tower needs 20 frames, so the next one stops the belt.
		{"TowerTellsWhatBlocksItsBelt", {{"Building/Build_DeliveryTower", {20, 0}}, {"Machines/Build_SmallContainer", {4, 4}}},
			{{"Items/Desc_PlateFrame", 21}},
			{{"N Slow Belt"}, {"WalkTo Small Container"}, {"Click"}, {"WalkTo End of Delivery Tower"}, {"Click"}, {"Q"},
				{"WalkTo Small Container"}, {"E"}, {"Put Plate Frame"}, {"Close"}, {"Wait 30"},
				{"Wait 0", "Plate Frame blocks the belt of the Delivery Tower"},
				{"LookAt Delivery Tower", "Delivery Tower: Plate Frame blocks its belt"}}},
		// The goals at the lake need a pipe and a belt, which have to end at the right side of a building.
		{"LakeGoalsLeadToInlets",
			{{"Machines/Build_MixingPlant", {14, 0}}, {"Cheats/Build_FluidSource", {14, 22}, 180},
				{"Vehicles/Build_TruckStation", {34, 0}}},
			{},
			{{"N Pipe"}, {"LookAt Fluid Source"}, {"Click"},
				{"WalkTo End of Mixing Plant", "leads from Fluid Source to the inlet of Mixing Plant"}, {"Q"}, {"N Slow Belt"},
				{"WalkTo Mixing Plant"}, {"Click"},
				{"WalkTo End of Truck Station", "leads from the outlet of Mixing Plant 1 to the inlet of Truck Station"}}},
	};

	class Progression : public FJobsTest
	{
	};

	class SharedProgression : public FTypingPlayersTest
	{
	};

	/** Collects the goals that a player's terminal shows. */
	class FGoalsInTerminal final : public IPlayerTerminal
	{
	public:
		void Show(const FString& heading, const FString& text) override
		{
			if (heading == TEXT("Goal"))
			{
				Goals.Add(text);
			}
		}

		TArray<FString> Goals;
	};
}

TEST_P(Progression, DoesItsJob)
{
	PlayJob();
}
INSTANTIATE_TEST_SUITE_P(Jobs, Progression, testing::ValuesIn(Jobs), FJobsTest::GetName);

TEST_F(SharedProgression, KeepsPartialPaymentsAfterLoading)
{
	const FNetMachine& ben = Join(TEXT("Ben"));
	Give("Items/Desc_IronPlate", 24);
	Play({{"N Base Center"}, {"Turn 0 -6"}, {"Click"}, {"Q"}, {"WalkTo Terminal"}, {"E", "Later, in tier 1: "},
		{"Buy Swept Floor", "[Buy Second Burner]"}, {"Buy Second Burner", "[Buy Locker and Washroom]"},
		{"Buy Locker and Washroom", "Partly paid. Missing: 20 Iron Screw"},
		{"Buy Locker and Washroom", "Not enough materials for Locker and Washroom. Missing: 20 Iron Screw"},
		{"Choose Satchels", "[Pay Satchels]"}, {"Pay Satchels", "Partly paid. Missing: 10 Iron Plate"}});
	SaveAndLoad();
	Play(ben, {{"WalkTo Terminal"}, {"E"}, {"Pay Satchels", "[Send ship]"}, {"Send ship", "New: Satchels"}});
	ExpectOnScreen(Bench, Ann, TEXT("New: Satchels"));
	ExpectOnScreen(Bench, Ann, TEXT("You can now make: Filed Iron Screw"));
}

/** Belts that end at the tower change the numbers of the goal all the time. */
TEST_F(SharedProgression, DoesNotRepeatGoalsWhenOnlyAmountsChange)
{
	AQPTutorialIntroManager::Get(Bench.Server)->CompleteTutorial();
	Build("Building/Build_DeliveryTower", {20, 0});
	Give("Items/Desc_IronPlate", 90);
	const FGoalsInTerminal terminal;
	Play({{"WalkTo Delivery Tower"}, {"E", "still needs 20 Plate Frame, 100 Iron Plate"}, {"Deliver half of Iron Plate"},
		{"Wait 1"}, {"Deliver Iron Plate", "still needs 20 Plate Frame\""}, {"Wait 1"}});
	const FString goals = FString::Join(terminal.Goals, TEXT("\n"));
	EXPECT_TRUE(goals.Contains(TEXT("Deliver 20 Plate Frame, 100 Iron Plate")) && !goals.Contains(TEXT("45 Iron Plate")) &&
				goals.Contains(TEXT("Deliver 20 Plate Frame at")))
		<< goals;
}

/** Their computers do not know all buildings yet, so they would show a goal that has been reached. */
TEST_F(SharedProgression, ShowsNoGoalToPlayersWhoAreStillJoining)
{
	AQPTutorialIntroManager::Get(Bench.Server)->CompleteTutorial();
	Bench.HoldCalls(Bench.Server, TEXT("Client_WaitForLevelStreaming"));
	const FNetMachine& ben = Bench.StartClient(TEXT("?Name=Ben"));
	ExpectOnScreen(Bench, ben, TEXT("Health"));
	Bench.Step(Second);
	EXPECT_FALSE(ReadScreen(ben).Contains(TEXT("Build the delivery tower"))) << ReadScreen(ben);
	Bench.ReleaseCalls(Bench.Server);
	ExpectOnScreen(Bench, ben, TEXT("Build the delivery tower"));
}

TEST_F(SharedProgression, TwoPlayersDeliverNoMoreThanNeeded)
{
	const FNetMachine& ben = Join(TEXT("Ben"));
	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	Build("Building/Build_DeliveryTower", {20, 0});
	for (const TCHAR* const player : {TEXT("Ann"), TEXT("Ben")})
	{
		GetPockets(player)->AddStack(FInventoryStack(60, plate));
	}
	const TArray<FTyped> opening = {{"WalkTo Delivery Tower"}, {"E", "[Deliver Iron Plate]"}};
	Play(Ann, opening);
	Play(ben, opening);
	// Both press the button in the same frame.
	PressOnScreen(Bench, Ann, TEXT("Deliver Iron Plate"));
	PressOnScreen(Bench, ben, TEXT("Deliver Iron Plate"));
	ExpectOnScreen(Bench, ben, TEXT("still needs 20 Plate Frame\""));
	Bench.Step(Second);
	EXPECT_EQ(GetPockets(TEXT("Ann"))->GetNumItems(plate) + GetPockets(TEXT("Ben"))->GetNumItems(plate), 60);
}
