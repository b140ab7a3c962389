// What players use the buildings in Content/Pipes for

#include "Character/QPCharacterMovementComponent.h"
#include "TypingPlayers.h"

namespace
{
	const FJob Jobs[] = {
		{"GaugeShowsTheFlow", {{"Cheats/Build_FluidSource", {20, -14}, 90}, {"Pipes/Build_Tank", {20, 8}, 90}}, {},
			{{"WalkTo Fluid Source"}, {"E"}, {"Give Water"}, {"Close"}, {"N Wide Pipe"}, {"LookAt Fluid Source"}, {"Click"},
				{"LookAt Tank"}, {"Click"}, {"Q"}, {"WalkTo Flow Gauge", "m³ Water per minute flow through, of at most 600"},
				{"WalkTo Tank"}, {"E", " m³ per minute flow in, 0 out"}, {"Wait 45", "500 of 500 m³ Water"}},
			{{"WalkTo Flow Gauge", "Flow Gauge: "}}},
		{"TanksGiveBackWhatTheyStore",
			{{"Cheats/Build_FluidSource", {14, -22}, 90}, {"Pipes/Build_RoundTank", {14, -4}, 90},
				{"Pipes/Build_Tank", {14, 12}, 90}},
			{},
			{{"WalkTo Fluid Source"}, {"E"}, {"Give Water"}, {"Close"}, {"N Pipe"}, {"LookAt Fluid Source"}, {"Click"},
				{"LookAt Round Tank"}, {"Click"}, {"WalkTo Tank"}, {"LookAt Tank"}, {"Click"}, {"LookAt Round Tank"}, {"Click"},
				{"Q"}, {"WalkTo Tank"}, {"E", " of 500 m³ Water"},
				{"Flush all pipes", "Empty. Stores up to 500 m³ of any fluid"}}},
		{"ValveLimitsTheFlow", {{"Cheats/Build_FluidSource", {14, -14}, 90}, {"Pipes/Build_Tank", {14, 14}, 90}}, {},
			{{"WalkTo Fluid Source"}, {"E"}, {"Give Water"}, {"Close"}, {"N Pipe"}, {"LookAt Fluid Source"}, {"Click"},
				{"LookAt Tank"}, {"Click"}, {"N Pipe Valve"}, {"LookAt Pipe"}, {"Click"}, {"Click"}, {"Q"}, {"WalkTo Pipe Valve"},
				{"E"}, {"Wait 10", "300 m³ per minute flow through"}, {"Limit flow to 0 m³ per minute"},
				{"Wait 4", "\"0 m³ per minute flow through"}},
			{{"WalkTo Pipe Valve"}, {"E", "Limit flow to \"0 m³ per minute\""}}},
		{"BoosterTellsThatItFacesTheWrongWay", {{"Cheats/Build_FluidSource", {14, -14}, 90}, {"Pipes/Build_Tank", {14, 14}, 90}},
			{},
			{{"N Pipe"}, {"LookAt Fluid Source"}, {"Click"}, {"LookAt Tank"}, {"Click"}, {"N Pipe Booster"}, {"LookAt Pipe"},
				{"Mouse Wheel Up"}, {"Click"}, {"Click"}, {"Q"}, {"WalkTo Fluid Source"}, {"E"}, {"Give Water"}, {"Close"},
				{"WalkTo Pipe Booster"}, {"E", "Maybe it faces the wrong way"}, {"Flush", "It was emptied"}}},
		{"CrossFeedsAnotherTank",
			{{"Cheats/Build_FluidSource", {14, -14}, 90}, {"Pipes/Build_Tank", {14, 14}, 90}, {"Pipes/Build_RoundTank", {30, 0}}},
			{},
			{{"WalkTo Fluid Source"}, {"E"}, {"Give Water"}, {"Close"}, {"N Pipe"}, {"LookAt Fluid Source"}, {"Click"},
				{"LookAt Tank"}, {"Click"}, {"WalkTo Round Tank"}, {"N Pipe Cross"}, {"LookAt Pipe"}, {"Click"}, {"N Pipe"},
				{"LookAt Pipe Cross"}, {"Click"}, {"LookAt Round Tank"}, {"Click"}, {"Q"}, {"WalkTo Round Tank"},
				{"E", " of 500 m³ Water"}}},
		{"BeginsAtTheInletOfAMachineThatMakesNoFluid", {{"Machines/Build_MixingPlant", {14, 0}}}, {},
			{{"N Pipe"}, {"WalkTo End of Mixing Plant", "connects to the outlet of Mixing Plant 1"}, {"Q"},
				{"WalkTo Mixing Plant"}, {"E"}, {"Make Poured Concrete"}, {"Close"}, {"N Pipe"},
				{"WalkTo End of Mixing Plant", "connects to the inlet of Mixing Plant 1"}}},
		// At the first place that she finds, Ann would stand in the way of the pipe.
		{"LeadsPastWhoeverBuildsIt", {{"Pipes/Build_Tank", {14, -14}, 90}, {"Machines/Build_MixingPlant", {14, 10}, -60}}, {},
			{{"N Pipe"}, {"LookAt Tank"}, {"Click"},
				{"WalkTo End of Mixing Plant", "leads from Tank to the inlet of Mixing Plant 1"}, {"Click"}, {"Q"},
				{"WalkTo Pipe", "Pipe: empty"}}},
		{"LeadsPastWhoeverStandsAtTheBuilding",
			{{"Pipes/Build_Tank", {14, -14}, 90}, {"Machines/Build_MixingPlant", {14, 14}, 135}}, {},
			{{"N Pipe"}, {"LookAt Tank"}, {"Click"}, {"WalkTo Mixing Plant", "leads from the outlet of Mixing Plant 1 to Tank"},
				{"Click"}, {"Q"}, {"WalkTo Pipe", "Pipe: empty"}}},
	};

	class Pipes : public FJobsTest
	{
	};

	class TubeRides : public FTypingPlayersTest
	{
	protected:
		/** Waits until the player stands near the place, which is given like the places of Build(). */
		void ExpectNear(const FNetMachine& player, const FVector2D& place)
		{
			constexpr double SomeSteps = 1500;
			const FVector there = Origin + FVector(place, 0) * 100;
			EXPECT_TRUE(Bench.StepUntil(
				[&]
				{
					const AQPCharacterPlayer* const body = FindBodyOnServer(Bench, player);
					return !body->GetQPMovementComponent()->IsInHyperPipe() &&
						   FVector::Dist2D(there, body->GetActorLocation()) < SomeSteps;
				}))
				<< FindBodyOnServer(Bench, player)->GetActorLocation().ToString();
		}

		const FVector Origin = FindBodyOnServer(Bench, Ann)->GetActorLocation();
	};
}

TEST_P(Pipes, DoTheirJob)
{
	PlayJob();
}
INSTANTIATE_TEST_SUITE_P(Jobs, Pipes, testing::ValuesIn(Jobs), FJobsTest::GetName);

TEST_F(TubeRides, EachPlayerCanChooseAnotherExit)
{
	const FVector2D ahead(54, -10), aside(44, 15);
	Build("Pipes/Build_TubeEntrance", {10, -10});
	Build("Pipes/Build_TubeEntrance", ahead, 180);
	Build("Pipes/Build_TubeEntrance", aside, -90);
	Build("Power/Build_WindWheel", {5, -15});
	Build("Power/Build_HighPole", {12, -3});
	Play({{""}, {"N Travel Tube"}, {"LookAt Tube Entrance 1"}, {"Click"}, {"LookAt Tube Entrance 2"}, {"Click"},
		{"N Tube Booster"}, {"LookAt Travel Tube"}, {"Click"}, {"Click"}, {"Wait 1"}, {""}, {"N Tube Fork"},
		{"LookAt Travel Tube 3"}, {"Click"}, {"Click"}, {"Wait 1"}, {"N Travel Tube"}, {"LookAt End of Tube Fork"}, {"Click"},
		{"LookAt Tube Entrance 3"}, {"Click"}, {"N Power Line"}, {"LookAt Tube Booster"}, {"Click"}, {"LookAt High Pole"},
		{"Click"}, {"Click"}, {"LookAt Wind Wheel"}, {"Click"}, {"LookAt High Pole"}, {"Click"}, {"LookAt Tube Entrance"},
		{"Click"}, {"Q"}});
	const FNetMachine& ben = Join(TEXT("Ben"));
	SaveAndLoad();
	Play(ben, {{"WalkTo Tube Entrance"}});
	// Exit 3 has no tube.
	Play({{"WalkTo Tube Entrance"}, {"E", "1 leads to Exit 2 (chosen); 3 leads to Exit 4"}});
	Play(ben, {{"E"}, {"3", "3 leads to Exit 4 (chosen)"}, {"WalkTo Tube Entrance 3"}});
	ExpectNear(Ann, ahead);
	ExpectNear(ben, aside);
}
