#include "SavedGame.h"
#include "TestPlayer.h"

#include <gtest/gtest.h>

TEST(RoundTrip, ASavedWorldComesBackWhole)
{
	{
		FSavedWorld world(TEXT("Camp"));
		FTestPlayer ann(world, {.Options = TEXT("?Name=Ann"), .Id = MakeTestId(TEXT("Ann"))});
		world.Step(0.1f, 30);
		world.Save(TEXT("First"));
	}
	const FSavedGame first(TEXT("First"));
	{
		FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=First"));
		FTestPlayer ann(world, {.Options = TEXT("?Name=Ann"), .Id = MakeTestId(TEXT("Ann"))});
		world.Step(0.1f, 30);
		world.Save(TEXT("Second"));
	}
	for (const FString& difference : first.FindDifferences(FSavedGame(TEXT("Second"))))
	{
		ADD_FAILURE() << difference;
	}
}
