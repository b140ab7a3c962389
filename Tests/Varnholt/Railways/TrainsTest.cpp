#include "Core/TestHooks.h"
#include "GameFramework/GameModeBase.h"
#include "RailwayRing.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	class Trains : public testing::Test
	{
	protected:
		Trains() : World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))}) {}
		~Trains() override { TestHooks::ResetAll(); }

		void Step() { World.Step(1.f / 30); }

		FTestWorld World;
	};
}

TEST_F(Trains, ShareJunctionsByTimeTable)
{
	FRailwayRing ring(World, 2, 1);
	ring.AddTrains(2, 1);
	EXPECT_TRUE(ring.RunUntilAllArrive(3, 400, [this] { Step(); })) << ring.Describe();
}
