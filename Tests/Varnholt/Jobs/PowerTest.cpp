// What players use the buildings in Content/Power for

#include "TypingPlayers.h"

namespace
{
	const FJob Jobs[] = {
		{"WoodBurnerPowersMachines", {{"Power/Build_WoodBurner", {10, -5}}, {"Machines/Build_SmallSmelter", {10, 5}}},
			{{"Items/Desc_DryWood", 20}},
			{{"N Power Line"}, {"LookAt Wood Burner"}, {"Click"}, {"LookAt Small Smelter"}, {"Click"}, {"Q"},
				{"WalkTo Wood Burner"}, {"E"}, {"Put Dry Wood", "Makes up to 30 MW. The fuel lasts"}, {"Close"},
				{"WalkTo Small Smelter"}, {"E", "The generators can make 30 MW"}}},
	};

	class Power : public FJobsTest
	{
	};
}

TEST_P(Power, DoesItsJob)
{
	PlayJob();
}
INSTANTIATE_TEST_SUITE_P(Jobs, Power, testing::ValuesIn(Jobs), FJobsTest::GetName);
