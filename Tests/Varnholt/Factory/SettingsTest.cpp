#include "Settings/QPFactorySettings.h"

#include <gtest/gtest.h>

TEST(FactorySettings, PuddleDepthDependsOnViscosity)
{
	constexpr float puddles[][2] = {{0.5f, 0.f}, {1.f, 0.1f}, {2.f, 0.2f}, {6.5f, 0.45f}, {10.f, 0.6f}, {99.f, 0.6f}};
	for (const auto& [viscosity, puddle] : puddles)
	{
		EXPECT_FLOAT_EQ(UQPFactorySettings::GetPuddleRequirementForViscosity(viscosity), puddle) << viscosity;
	}
}
