#include "EngineUtils.h"
#include "Environment/QPSkySphere.h"
#include "Environment/QPWeatherReaction.h"
#include "SavedGame.h"

#include <gtest/gtest.h>

TEST(SavedWeather, ContinuesAfterLoading)
{
	constexpr int32 Rain = 2;
	const auto getSky = [](UWorld* world) -> AQPSkySphere& { return **TActorIterator<AQPSkySphere>(world); };
	{
		FSavedWorld world(TEXT("Camp"));
		world.Step(0.5f, 4);
		getSky(world).SetWeatherState(Rain);
		world.Save(TEXT("Rainy"));
	}
	FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=Rainy"));
	world.Step(0.5f, 20);
	EXPECT_EQ(getSky(world).GetCurrentWeatherStateID(), Rain);
	EXPECT_TRUE(getSky(world).GetWeatherReaction(Rain));
	// The rain ends after a while.
	EXPECT_TRUE(world.StepUntil([&] { return getSky(world).GetCurrentWeatherStateID() != Rain; }, 310, 1));
}
