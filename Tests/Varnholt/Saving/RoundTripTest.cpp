#include "Engine/Level.h"
#include "Inventory/QPInventoryComponent.h"
#include "SavedGame.h"
#include "TestFactory.h"
#include "TestPlayer.h"

#include <gtest/gtest.h>

TEST(RoundTrip, ASavedWorldComesBackWhole)
{
	const FTestRecipes recipes;
	const FTestPlayer::FOptions login = {.Options = TEXT("?Name=Ann"), .Id = MakeTestId(TEXT("Ann"))};
	{
		FSavedWorld world(TEXT("Camp"));
		FTestPlayer ann(world, login);
		BuildTestFactory(world);
		world.Step(1.f / 16, 16 * 20);
		world.Save(TEXT("First"));
	}
	const FSavedGame first(TEXT("First"));
	{
		FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=First"));
		FTestPlayer ann(world, login);
		world.Save(TEXT("Second"));

		// And goes on from there.
		const ASavedSmelter* const smelter = FindObject<ASavedSmelter>(world->PersistentLevel, TEXT("SavedSmelter_0"));
		ASSERT_TRUE(smelter);
		const auto count = [smelter]
		{ return smelter->GetOutputInventory()->GetNumItems(nullptr) + smelter->GetInputInventory()->GetNumItems(nullptr); };
		const int32 before = count();
		world.Step(1.f / 16, 16 * 10);
		EXPECT_TRUE(smelter->IsProducing());
		EXPECT_NE(before, count());
	}
	for (const FString& difference : first.FindDifferences(FSavedGame(TEXT("Second"))))
	{
		ADD_FAILURE() << difference;
	}
}
