#include "Buildables/QPBuildableSubsystem.h"
#include "EngineUtils.h"
#include "Framework/QPSubsystem.h"
#include "SavedGame.h"
#include "TestPlayer.h"

#include <gtest/gtest.h>

TEST(RoundTrip, ASavedWorldComesBackWhole)
{
	{
		FSavedWorld world(TEXT("Camp"));
		FTestPlayer ann(world, {.Options = TEXT("?Name=Ann"), .Id = MakeTestId(TEXT("Ann"))});
		world.Step(0.1f, 80); // so that the factory is at work
		world.Save(TEXT("First"));
	}
	const FSavedGame first(TEXT("First"));
	{
		FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=First"));
		FTestPlayer ann(world, {.Options = TEXT("?Name=Ann"), .Id = MakeTestId(TEXT("Ann"))});
		// Machines would be further on by then.
		AQPBuildableSubsystem::Get(world)->RegisterFactoryTickFunction(false);
		for (AQPSubsystem* const service : TActorRange<AQPSubsystem>(world))
		{
			service->SetActorTickEnabled(false);
		}
		world.Step(0.1f, 30);
		world.Save(TEXT("Second"));
	}
	for (const FString& difference : first.FindDifferences(FSavedGame(TEXT("Second"))))
	{
		ADD_FAILURE() << difference;
	}
}
