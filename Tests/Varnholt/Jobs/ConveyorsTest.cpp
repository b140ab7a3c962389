// What players use the buildings in Content/Conveyors for

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "GunState.h"
#include "NamedThings.h"
#include "Recipes/QPRecipe.h"
#include "TypingPlayers.h"

namespace
{
	const FJob Jobs[] = {
		{"SorterIgnoresASecondPress", {{"Conveyors/Build_Sorter", {6, 0}}}, {{"Items/Desc_IronOre", 1}},
			{{"WalkTo Sorter"}, {"E"}, {"Sort Iron Ore"}, {"Send to the right"}, {"Send to the right"},
				{"Send to the left",
					"\"Iron Ore goes to the right\" [Remove rule 2]\n\"Iron Ore goes to the left\" [Remove rule 3]"},
				{"Remove rule 2",
					"\"Anything goes straight ahead\" [Remove rule 1]\n\"Iron Ore goes to the left\" [Remove rule 2]"}}},
		{"BracketHoldsABeltInAWall", {{"Machines/Build_SmallSmelter", {6, -11}, 90}, {"Building/Build_HallWall", {6, 0}, 90}}, {},
			// The warning that it overlaps the wall would stand before the last quotation mark.
			{{"N Slow Belt"}, {"WalkTo End of Small Smelter"}, {"Click"},
				{"LookAt Wall", "connects to the outlet of Small Smelter 1, Wall; Left Mouse Button sets its end\""}}},
		// From here, an inlet of the press is nearer than its outlet.
		{"BeltBeginsAtAnOutlet", {{"Machines/Build_TwoBeltPress", {10, 0}, 90}, {"Machines/Build_SmallContainer", {10, 12}, 90}},
			{},
			{{"N Slow Belt"}, {"LookAt Two-Belt Press", "connects to the outlet of Two-Belt Press"}, {"Click"},
				{"LookAt Small Container", "the inlet of Small Container"}, {"Click", "Built Slow Belt"}}},
		{"EndIsWhereTheNextBeltCanBegin",
			{{"Machines/Build_TwoBeltPress", {10, 0}, 90}, {"Machines/Build_SmallContainer", {10, 12}, 90}}, {},
			{{"WalkTo End of Two-Belt Press"}, {"N Slow Belt"}, {"LookAt End of Two-Belt Press"},
				{"Click", "starts at the outlet"}, {"WalkTo End of Small Container"}, {"Click", "Built Slow Belt"}, {"Q"},
				{"WalkTo End of Two-Belt Press"}, {"N Slow Belt"}, {"LookAt End of Two-Belt Press"},
				{"Click", "inlet of Two-Belt Press"}}},
		// The eyes move when the player turns, and may then be behind a corner of the press.
		{"EndIsFoundAgainAfterATurn", {{"Machines/Build_TwoBeltPress", {25, 0}, 60}}, {},
			{{"N Slow Belt"}, {"WalkTo End of Two-Belt Press", "connects to"}, {"Turn 180"},
				{"WalkTo End of Two-Belt Press", "connects to"}, {"Turn 90"}, {"WalkTo End of Two-Belt Press", "connects to"},
				{"Turn -90"}, {"WalkTo End of Two-Belt Press", "connects to"}}},
		{"AnotherBeltCanBeChosenHalfway", {{"Machines/Build_SmallSmelter", {6, 0}, 90}}, {},
			{{"N Slow Belt"}, {"WalkTo End of Small Smelter"}, {"Click", "starts at the outlet"},
				{"N Fast Belt", "Builds Fast Belt"}, {"Turn 90 -10", "sets its end, and another click the height there"},
				{"Right Mouse Button", "Left Mouse Button sets its start"}}},
		{"FastBeltReplacesASlowOneWithItsItems",
			{{"Machines/Build_SmallContainer", {8, -9}, 90}, {"Power/Build_WoodBurner", {8, 9}, 90}},
			{{"Items/Desc_DryWood", 10}},
			{{"N Slow Belt"}, {"WalkTo End of Small Container"}, {"Click"}, {"WalkTo End of Wood Burner"}, {"Click"}, {"Q"},
				{"WalkTo Small Container"}, {"E"}, {"Put Dry Wood"}, {"Close"}, {"N Fast Belt"},
				{"LookAt Slow Belt", "replaces Slow Belt\""}, {"Click"}, {"Q"}, {"WalkTo Wood Burner"},
				{"E", "\"10 Dry Wood\" [Take Dry Wood]"}}},
		{"BeltTellsWhereItLeadsAndHowLongItCanBe",
			{{"Machines/Build_SmallSmelter", {8, -9}, 90}, {"Machines/Build_TwoBeltPress", {8, 9}, 90}}, {},
			{{"N Slow Belt"}, {"LookAt Two-Belt Press"},
				{"Click", "at most 56 m long; starts at the right inlet of Two-Belt Press"},
				{"LookAt Small Smelter", "leads from the outlet of Small Smelter 1 to the right inlet of Two-Belt Press"}}},
		{"LiftsLeadABeltOverhead", {{"Machines/Build_SmallContainer", {8, -9}, 90}, {"Power/Build_WoodBurner", {8, 9}, 90}},
			{{"Items/Desc_DryWood", 1}},
			{{"N Lift"}, {"WalkTo End of Small Container"},
				{"Click", "carries items up by 4 m: look up or down to change that; its upper end faces"}, {"Turn 0 15"},
				{"Wait 1", ", toward Small Container 1;"}, {"Mouse Wheel Up 2", ", away from Small Container 1;"}, {"Click"},
				{"WalkTo End of Wood Burner", "carries items down"}, {"Click"}, {"Turn 0 15"}, {"Click"}, {"N Fast Belt"},
				{"WalkTo End of Lift 1"}, {"Click"}, {"WalkTo End of Lift 2"}, {"Click"}, {"Q"},
				{"WalkTo Small Container", "Small Container: passes items to Wood Burner 1"}, {"E"}, {"Put Dry Wood"}, {"Close"},
				{"LookAt Fast Belt", "Fast Belt: gets items from Small Container 1, passes items to Wood Burner 1"},
				{"LookAt Lift 1", "Lift: gets items from Small Container 1, passes items to Wood Burner 1"},
				{"WalkTo Wood Burner"}, {"E", "\"1 Dry Wood\" [Take Dry Wood]"}}},
		// The container has two outlets side by side.
		{"OneOutletInFrontOfAnInletIsEnough", {{"Machines/Build_SmallSmelter", {12, 1}}}, {},
			{{"N Small Container"}, {"Turn 0 -15", "rotates it by 10 degrees\""},
				{"Turn 6 -15", "m farther away, or 0.7 m to the left, directly in front of it"},
				{"Turn -6 -12.8", "for a belt: place it 0.6 m farther away\""}, {"Turn 6 -12.8", "m farther away\""},
				{"Turn 0 -15"}, {"Mouse Wheel Up 3", "m farther away, or rotate it until the two face each other"}}},
		{"OtherOutletIsDirectlyInFront", {{"Machines/Build_SmallContainer", {6, 0}}, {"Machines/Build_SmallSmelter", {12, -1}}},
			{},
			{{"N Slow Belt"}, {"WalkTo End of Small Container"}, {"Click"},
				{"LookAt Small Smelter", "Use the far outlet of Small Container 1 instead, which is directly in front"}}},
		{"PreviewTellsWhatItOverlaps",
			{{"Machines/Build_SmallContainer", {14, -8}, 90}, {"Machines/Build_SmallSmelter", {14, 0}},
				{"Machines/Build_SmallContainer", {14, 8}, 90}},
			{},
			{{"N Slow Belt"}, {"LookAt Small Container 1"}, {"Click"},
				{"LookAt Small Container 2", "may look wrong, because it overlaps another building: Small Smelter"}}},
	};

	class Conveyors : public FJobsTest
	{
	};
	class BeltEnds : public FTypingPlayersTest
	{
	};
	class Storeys : public FTypingPlayersTest
	{
	protected:
		/** Places a building `place` meters from Ann and above the ground. With a recipe, floors have no actor. */
		void BuildAt(const TCHAR* path, const FVector& place, const TCHAR* recipe = nullptr) const
		{
			const FTransform transform(FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0) + place * 100);
			AQPBuildable* const building =
				Bench.Server->SpawnActorDeferred<AQPBuildable>(LoadSample<AQPBuildable>(path), transform);
			building->SetBuiltWithRecipe(recipe ? LoadSample<UQPRecipe>(recipe) : nullptr);
			building->FinishSpawning(transform);
		}
	};
	class BeltsNearPlayers : public FTypingPlayersTest
	{
	protected:
		/** Builds a straight belt without poles. It carries along the X axis of `start`. */
		void BuildBelt(const TCHAR* path, const FTransform& start, double length) const
		{
			const FVector way(length, 0, 0);
			AQPBuildableConveyorBelt* const belt =
				Bench.Server->SpawnActorDeferred<AQPBuildableConveyorBelt>(LoadSample<AQPBuildableConveyorBelt>(path), start);
			*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
			belt->FinishSpawning(start);
		}
		/** Builds four belts around Ann, `height` cm above the ground. */
		void Surround(double height) const
		{
			constexpr double Side = 800.;
			const FVector feet = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0);
			for (const double yaw : {0., 90., 180., 270.})
			{
				const FRotator turn(0, yaw, 0);
				BuildBelt(TEXT("Conveyors/Build_SlowBelt"),
					FTransform(turn, feet + turn.RotateVector(FVector(-Side / 2, -Side / 2, height))), Side);
			}
		}
	};
}

TEST_P(Conveyors, DoTheirJob)
{
	PlayJob();
}
INSTANTIATE_TEST_SUITE_P(Jobs, Conveyors, testing::ValuesIn(Jobs), FJobsTest::GetName);

TEST_F(BeltEnds, CannotSnapToMachinesWithoutAnInlet)
{
	Build("Machines/Build_SmallContainer", {8, -9}, 90);
	Build("Machines/Build_GroundDrill", {8, 9}, -90);
	Play({{"N Slow Belt"}, {"LookAt Small Container"}, {"Click"}, {"LookAt Ground Drill", "in the way: Ground Drill"}});
	EXPECT_TRUE(TellWhyClickFails(*GetBody(Ann)->GetBuildGun(), false).Contains(TEXT("in the way: Ground Drill")));
}

TEST_F(BeltsNearPlayers, CanBePassedBelow)
{
	// As high as the belts that lead to machines on the base center. They are 9 cm too low for a standing player.
	Surround(198);
	Build("Machines/Build_SmallContainer", {12, 0});
	Bench.Settle();
	// The belts begin in the corners, but their middles are nearer.
	const FString nearest = FNamedThings(*GetController(Ann)).TellOfNear();
	EXPECT_TRUE(nearest.StartsWith(TEXT("Slow Belt ")) && nearest.Contains(TEXT(" (4 m "))) << nearest;
	Play({{"Hold W 2", "Slow Belt is in the way, 1 m ahead. To get below it, look there and type \"Press Hold W + C 2\""},
		{"WalkTo Small Container"}, {"E", "[Close]"}});
}

TEST_F(BeltsNearPlayers, AreJumpedOverWithoutDelay)
{
	Surround(100);
	Build("Machines/Build_SmallContainer", {12, 0});
	Bench.Settle();
	const double start = Bench.Server->GetTimeSeconds();
	// At a lake, players with a building in hand would stop here.
	Play({{"N Small Smelter"}, {"WalkTo Small Container"}, {"Q"}, {"E", "[Close]"}});
	// Players who do not see the way at once try for 8 seconds.
	EXPECT_LT(Bench.Server->GetTimeSeconds() - start, 8);
}

TEST_F(BeltsNearPlayers, SuggestedJumpCommandsLeadOverThem)
{
	Surround(100);
	const FVector start = GetBody(Ann)->GetActorLocation();
	// Distances to the belt, in cm. From farther away, Ann has to jump more than once.
	for (const auto& [distance, command] : {std::pair(0., "Hold W + Space Bar 2"), {45., "Hold W + Space Bar 2"},
			 {55., "Hold W + Space Bar 4"}, {290., "Hold W + Space Bar 4"}})
	{
		FindBodyOnServer(Bench, Ann)->TeleportTo(start + FVector(265 - distance, 0, 0), FRotator::ZeroRotator);
		Bench.Settle();
		Play({{command}});
		EXPECT_GT(GetBody(Ann)->GetActorLocation().X - start.X, 400) << distance;
	}
}

TEST_F(BeltsNearPlayers, CanBeLeftBySprintingAgainstThem)
{
	// The belt carries Ann backward to the wall, faster than she walks.
	constexpr double Height = 100., Start = 1000.;
	AQPCharacterPlayer* const body = FindBodyOnServer(Bench, Ann);
	const FVector feet = body->GetActorLocation() * FVector(1, 1, 0);
	BuildBelt(TEXT("Conveyors/Build_FastBelt"), FTransform(FRotator(0, 180, 0), feet + FVector(Start, 0, Height)), 1500);
	Build("Building/Build_HallWall", {-3, 0});
	body->TeleportTo(feet + FVector(0, 0, Height + 120), FRotator::ZeroRotator);
	Bench.Step(2 * Second);
	Play({{"Hold W 1", "Fast Belt carries you back. To run against it, look there and type \"Press Hold W + Left Shift 15\""}});
	// By default, the key turns sprinting on until the player stops.
	GetBody(Ann)->GetQPMovementComponent()->ToggleWantsToSprintAndSetAutoRelease(false, true);
	Play({{"Hold W 15"}});
	EXPECT_GT(body->GetActorLocation().X, feet.X + Start);
}

TEST_F(Storeys, AreReachedByLiftsOfTheRightHeight)
{
	Build("Machines/Build_SmallContainer", {8, -9}, 90);
	BuildAt(TEXT("Building/Build_HallFloor"), FVector(8, 0, 7.5), TEXT("Building/Recipe_HallFloor"));
	Play({{"N Lift"}, {"WalkTo End of Small Container"},
		{"Click", "carries items up by 4 m: look up or down to change that; Floor is 4 m higher"}});
	BuildAt(TEXT("Machines/Build_SmallSmelter"), FVector(8, 0, 8));
	Play({{"Wait 1", "the inlet of Small Smelter 1 is 4 m higher"}, {"Turn 0 50", "level with the inlet of Small Smelter 1"}});
}

/** No belt can lead there, so the distance does not matter. */
TEST_F(Storeys, MachinesAboveCauseNoTooCloseWarning)
{
	BuildAt(TEXT("Machines/Build_SmallSmelter"), FVector(12, 2, 8));
	Play({{"N Small Smelter"}, {"Turn 0 -12"}, {"Wait 1", "rotates it by 10 degrees\""}});
}
