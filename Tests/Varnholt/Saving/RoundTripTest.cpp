#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "Recipes/QPRecipe.h"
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
		const ASavedSmelter* smelter = nullptr;
		for (const ASavedSmelter* const other : TActorRange<ASavedSmelter>(world))
		{
			smelter = other->GetCurrentRecipe() ? other : smelter;
		}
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
