#include "Core/TestHooks.h"
#include "EngineUtils.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeNetwork.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "SavedGame.h"
#include "Saving/QPSaveSession.h"
#include "TestFactory.h"
#include "TestPlayer.h"
#include "UObject/GarbageCollection.h"
#include "Vehicles/QPVehicle.h"

#include <gtest/gtest.h>

TEST(RoundTrip, SavingAndLoadingLosesNothing)
{
	const FTestRecipes recipes;
	const FTestPlayer::FOptions login = {.Options = TEXT("?Name=Ann"), .Id = MakeTestId(TEXT("Ann"))};
	{
		FSavedWorld world(TEXT("Camp"));
		// The factory comes first. Otherwise Ann would stand inside it, and beside it after the load.
		BuildTestFactory(world);
		FTestPlayer ann(world, login);
		// Removes all vehicles, because those near a player are saved differently from those far away.
		for (AQPVehicle* const vehicle : TActorRange<AQPVehicle>(world))
		{
			vehicle->Destroy();
		}
		world.Step(1.f / 16, 16 * 20);
		world.Save(TEXT("First"));
	}
	const FSavedGame first(TEXT("First"));
	{
		FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=First"));
		FTestPlayer ann(world, login);
		world.Save(TEXT("Second"));

		// The smelter continues after the load.
		const ASavedSmelter* smelter = nullptr;
		for (const ASavedSmelter* const other : TActorRange<ASavedSmelter>(world))
		{
			smelter = other->GetCurrentRecipe() ? other : smelter;
		}
		ASSERT_TRUE(smelter);
		const auto count = [smelter]
		{ return smelter->GetOutputInventory()->GetNumItems(nullptr) + smelter->GetInputInventory()->GetNumItems(nullptr); };
		const int32 before = count();
		TArray<ASavedPipe*> pipes;
		double water = 0;
		for (ASavedPipe* const pipe : TActorRange<ASavedPipe>(world))
		{
			pipes.Add(pipe);
			water += double(pipe->GetFluidBox()->Content);
		}
		const float first = pipes[0]->GetFluidBox()->Content;
		world.Step(1.f / 16, 16 * 10);
		EXPECT_TRUE(smelter->IsProducing());
		EXPECT_NE(before, count());
		EXPECT_NE(first, pipes[0]->GetFluidBox()->Content) << "it flows";
		for (ASavedPipe* const pipe : pipes)
		{
			water -= double(pipe->GetFluidBox()->Content);
		}
		EXPECT_NEAR(0, water, 1e-4);
	}
	for (const FString& difference : first.FindDifferences(FSavedGame(TEXT("Second"))))
	{
		ADD_FAILURE() << difference;
	}
}

/** Only a damaged save lacks the network of its pipes. */
TEST(RoundTrip, PipesThatHaveLostTheirNetworkGetANewOne)
{
	const FTestRecipes recipes;
	{
		FSavedWorld world(TEXT("Camp"));
		BuildTestFactory(world);
		world.Step();
		for (AQPPipeNetwork* const network : TActorRange<AQPPipeNetwork>(world))
		{
			network->Destroy();
		}
		world.Save(TEXT("Loose"));
	}
	FSavedWorld world(TEXT("Camp"), TEXT("?loadgame=Loose"));
	world.Step();
	TSet<const AQPPipeNetwork*> networks;
	for (const ASavedPipe* const pipe : TActorRange<ASavedPipe>(world))
	{
		networks.Add(AQPPipeSubsystem::Get(world)->FindPipeNetwork(pipe->GetPipeConnection0()->GetPipeNetworkID()));
	}
	EXPECT_EQ(networks.Num(), 1);
	EXPECT_FALSE(networks.Contains(nullptr));
}

TEST(RoundTrip, SavesAreIdenticalWithAnyNumberOfThreads)
{
	const FTestRecipes recipes;
	FSavedWorld world(TEXT("Camp"));
	BuildTestFactory(world);
	world.Step(1.f / 16, 16 * 5);
	const auto set = [](const TCHAR* name, const TCHAR* value)
	{ IConsoleManager::Get().FindConsoleVariable(name)->Set(value, ECVF_SetByConsole); };
	world.Save(TEXT("Shared"));
	const FSavedGame shared(TEXT("Shared"));
	set(TEXT("QP.SaveSession.ParallelSerializeChunkSize"), TEXT("3"));
	world.Save(TEXT("Shared"));
	EXPECT_EQ(shared.Bytes, FSavedGame(TEXT("Shared")).Bytes);
	set(TEXT("QP.SaveSession.EnableParallelSerialize"), TEXT("0"));
	world.Save(TEXT("Shared"));
	EXPECT_EQ(shared.Bytes, FSavedGame(TEXT("Shared")).Bytes);
	TestHooks::ResetConsole();

	// The game continues while a file is being written.
	set(TEXT("QP.SaveSession.ParallelSerializeChunkSize"), TEXT("3"));
	int32 numSaved = 0;
	const FOnSaveGameComplete onComplete =
		FOnSaveGameComplete::CreateLambda([&](bool success, const FText&, void*) { numSaved += success; });
	const auto hasSaved = [&]
	{
		world.GetSession().SaveGame(TEXT("Beside"), onComplete);
		CollectGarbage();
		return numSaved >= 3;
	};
	EXPECT_TRUE(world.StepUntil(hasSaved, 60, 1.f / 16));
	TestHooks::ResetConsole();
	FSavedGame(TEXT("Beside"));
}
