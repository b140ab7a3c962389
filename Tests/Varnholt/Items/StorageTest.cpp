#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/NetConnection.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "ItemsGame.h"
#include "NetBench.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPWorkBench.h"
#include "SampleContent.h"
#include "Storage/QPCentralStorageContainer.h"
#include "Storage/QPCentralStorageSettings.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	UClass* LoadContent(const TCHAR* folder, const TCHAR* name)
	{
		return LoadSample<UObject>(folder, name);
	}
	TSubclassOf<UQPItemDescriptor> LoadItem(const TCHAR* name)
	{
		return LoadContent(TEXT("Items"), name);
	}

	class Storages : public testing::Test
	{
	protected:
		template <typename T>
		T* Build(const TCHAR* name)
		{
			return World->SpawnActor<T>(LoadContent(TEXT("Machines"), name));
		}
		static UQPFactoryConnectionComponent* Find(const AActor* building, const TCHAR* name)
		{
			UQPFactoryConnectionComponent* found = nullptr;
			building->ForEachComponent<UQPFactoryConnectionComponent>(false,
				[&](UQPFactoryConnectionComponent* connection) { found = connection->GetFName() == name ? connection : found; });
			return found;
		}
		static int32 Count(const AQPBuildableStorage* storage) { return storage->GetStorageInventory()->GetNumItems(nullptr); }
		void TickFactory(float seconds, int32 times = 1)
		{
			for (int32 tick = 0; tick < times; ++tick)
			{
				AQPBuildableSubsystem::Get(static_cast<UWorld*>(World))->TickFactory(seconds, LEVELTICK_All);
				PumpGameThreadTasks();
			}
		}

		FTestWorld World{{.GameMode = AItemsGameMode::StaticClass()}};
		const TSubclassOf<UQPItemDescriptor> Plate = LoadItem(TEXT("Desc_IronPlate"));
		const TSubclassOf<UQPItemDescriptor> Ingot = LoadItem(TEXT("Desc_IronIngot"));
	};
}

TEST_F(Storages, PassItemsOnUntilTheyAreFull)
{
	AQPBuildableStorage* const source = Build<AQPBuildableStorage>(TEXT("Build_SmallContainer"));
	AQPBuildableStorage* const target = Build<AQPBuildableStorage>(TEXT("Build_SmallContainer"));
	ASSERT_EQ(target->GetStorageInventory()->GetSizeLinear(), 16);
	Find(source, TEXT("Output1"))->SetConnection(Find(target, TEXT("Input0")));

	source->GetStorageInventory()->AddStack(FInventoryStack(5, Plate));
	TickFactory(0.01f, 2);
	EXPECT_EQ(Count(source), 3);
	EXPECT_EQ(Count(target), 2);

	target->GetStorageInventory()->Resize(1);
	target->GetStorageInventory()->AddStack(FInventoryStack(10000, Plate), true);
	TickFactory(0.01f, 5);
	EXPECT_EQ(Count(source), 3);
	target->GetStorageInventory()->Remove(Plate, 1);
	TickFactory(0.01f, 5);
	EXPECT_EQ(Count(source), 2);

	// An output takes items from its last slot or from the selected one. Peeking does not remove them.
	UQPFactoryConnectionComponent* const output = Find(source, TEXT("Output0"));
	source->GetStorageInventory()->AddStackToIndex(7, FInventoryStack(1, Ingot));
	TArray<FInventoryItem> items;
	EXPECT_TRUE(output->Factory_PeekOutput(items) && output->Factory_PeekOutput(items, Plate));
	ASSERT_EQ(items.Num(), 2);
	EXPECT_EQ(items[0].GetItemClass(), Ingot);
	EXPECT_EQ(items[1].GetItemClass(), Plate);
	output->SetInventoryAccessIndex(3);
	EXPECT_FALSE(output->Factory_PeekOutput(items));
	EXPECT_EQ(Count(source), 3);
}

TEST_F(Storages, ContainersInARowWorkTheSameOnAnyNumberOfThreads)
{
	const auto countEach = [&](bool isParallel)
	{
		IConsoleManager::Get().FindConsoleVariable(TEXT("t.UseParallelTick"))->Set(isParallel, ECVF_SetByConsole);
		TArray<AQPBuildableStorage*> row;
		for (int32 index = 0; index < 200; ++index)
		{
			row.Add(Build<AQPBuildableStorage>(TEXT("Build_SmallContainer")));
			row[index]->GetStorageInventory()->AddStack(FInventoryStack(index % 3 == 0 ? 40 : 0, Ingot));
		}
		for (int32 index = 1; index < row.Num(); ++index)
		{
			Find(row[index - 1], TEXT("Output0"))->SetConnection(Find(row[index], TEXT("Input0")));
		}
		TickFactory(0.05f, 60);
		TArray<int32> counts;
		for (AQPBuildableStorage* const storage : row)
		{
			counts.Add(Count(storage));
			storage->Destroy();
		}
		return counts;
	};
	const TArray<int32> counts = countEach(false);
	int32 sum = 0;
	for (const int32 count : counts)
	{
		sum += count;
	}
	EXPECT_EQ(sum, 67 * 40);
	EXPECT_EQ(counts[0], 0);
	EXPECT_EQ(countEach(true), counts);
}

TEST_F(Storages, UploadToTheCentralStorage)
{
	AQPCentralStorageSubsystem* const store = AQPCentralStorageSubsystem::Get(World);
	EXPECT_FALSE(store->IsCentralStorageBuilt());
	AQPCentralStorageContainer* const container = Build<AQPCentralStorageContainer>(TEXT("Build_SharedContainer"));
	EXPECT_TRUE(store->IsCentralStorageBuilt());
	TickFactory(0.05f);
	EXPECT_FALSE(container->IsUploadingToCentralStorage());

	container->GetStorageInventory()->AddStack(FInventoryStack(3, Plate));
	const float period = UQPCentralStorageSettings::Get()->mDefaultTimeToUpload;
	const int32 ticks = FMath::CeilToInt(period / 0.05f) + 1;
	TickFactory(0.05f, ticks / 2);
	EXPECT_NEAR(container->GetCentralStorageUploadProgress(), 0.5f, 0.01f);
	EXPECT_EQ(store->GetNumItemsFromCentralStorage(Plate), 0);
	TickFactory(0.05f, ticks / 2 + 2);
	EXPECT_EQ(store->GetNumItemsFromCentralStorage(Plate), 1);
	EXPECT_EQ(Count(container), 2);

	// Unlocks cannot shorten the period to less than half.
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(static_cast<UWorld*>(World));
	unlocks->UnlockCentralStorageUploadSpeed(30);
	EXPECT_FLOAT_EQ(store->GetCentralStorageTimeToUpload(), 0.7f * period);
	unlocks->UnlockCentralStorageUploadSpeed(40);
	EXPECT_FLOAT_EQ(store->GetCentralStorageTimeToUpload(), 0.5f * period);
	TickFactory(0.05f, ticks / 2 + 2);
	EXPECT_EQ(store->GetNumItemsFromCentralStorage(Plate), 2);

	// An item with a state is not uploaded, because the state would be lost.
	const FTestItemState state{7, FString()};
	FInventoryStack special(1, Ingot);
	special.Item.SetItemState(FQPDynamicStruct(FTestItemState::StaticStruct(), &state));
	container->GetStorageInventory()->Empty();
	TickFactory(0.05f);
	container->GetStorageInventory()->AddStack(special);
	TickFactory(0.05f, ticks);
	EXPECT_FALSE(container->IsUploadingToCentralStorage());
	EXPECT_EQ(Count(container), 1);
	container->GetStorageInventory()->AddStack(FInventoryStack(1, Plate));
	TickFactory(0.05f, ticks);
	EXPECT_EQ(store->GetNumItemsFromCentralStorage(Plate), 3);
	EXPECT_TRUE(container->GetStorageInventory()->GetStackFromIndex(0).Item.HasState());

	// Items that have reached their limit do not block the others.
	UQPInventoryComponent* const items = container->GetStorageInventory();
	items->Empty();
	items->AddStack(FInventoryStack(1000, Plate));
	while (store->UploadItemFromInventoryToCentralStorage(items, items->GetFirstIndexWithItem(), Plate))
	{
	}
	EXPECT_GT(items->GetNumItems(Plate), 0);
	items->AddStack(FInventoryStack(1, Ingot));
	TickFactory(0.05f, ticks);
	EXPECT_EQ(store->GetNumItemsFromCentralStorage(Ingot), 1);
	TickFactory(0.05f, ticks + 2);
	EXPECT_FALSE(container->IsUploadingToCentralStorage()) << "only plates are left";

	const int32 limit = store->GetCentralStorageItemStackLimit();
	unlocks->UnlockCentralStorageItemStackLimit(3);
	EXPECT_EQ(store->GetCentralStorageItemStackLimit(), limit + 3);
	container->Destroy();
	EXPECT_FALSE(store->IsCentralStorageBuilt());
}

TEST_F(Storages, PlayersCanUploadItemsToTheCentralStorage)
{
	FTestPlayer player(World);
	const AQPCharacterPlayer* const ann = CastChecked<AQPCharacterPlayer>(player->GetPawn());
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(static_cast<UWorld*>(World));
	UQPInventoryComponent* const slots = ann->GetUploadInventory();
	const int32 numSlots = slots->GetSizeLinear();
	const int32 numPockets = ann->GetInventory()->GetSizeLinear();
	unlocks->UnlockCentralStorageUploadSlots(1);
	unlocks->UnlockInventorySlots(3);
	unlocks->UnlockInventorySlots(5);
	EXPECT_EQ(slots->GetSizeLinear(), numSlots + 1);
	EXPECT_EQ(ann->GetInventory()->GetSizeLinear(), numPockets + 8);
	EXPECT_EQ(ann->GetInventory()->AddStack(FInventoryStack(1, LoadItem(TEXT("Desc_Water")))), 0) << "a fluid in a pocket";

	const AQPCentralStorageSubsystem* const store = AQPCentralStorageSubsystem::Get(World);
	EXPECT_LT(ann->GetCentralStorageUploadProgress(), 0.f);
	slots->AddStackToIndex(1, FInventoryStack(2, Plate));
	const float tenth = store->GetCentralStorageTimeToUpload() / 10;
	World.Step(tenth, 9);
	EXPECT_NEAR(ann->GetCentralStorageUploadProgress(), 0.9f, 0.01f);
	EXPECT_EQ(store->GetNumItemsFromCentralStorage(Plate), 0);
	World.Step(tenth, 2);
	EXPECT_EQ(store->GetNumItemsFromCentralStorage(Plate), 1);
	World.Step(tenth, 11);
	EXPECT_EQ(store->GetNumItemsFromCentralStorage(Plate), 2);
	EXPECT_FALSE(ann->IsUploadingToCentralStorage());
}

TEST_F(Storages, CraftingBenchUsesTheCentralStorage)
{
	FTestPlayer player(World);
	AQPCharacterPlayer* const ann = CastChecked<AQPCharacterPlayer>(player->GetPawn());
	UQPInventoryComponent* const items = ann->GetInventory();
	items->SetDefaultSize(3);
	UQPWorkBench* const bench = Build<AActor>(TEXT("Build_CraftingBench"))->FindComponentByClass<UQPWorkBench>();
	const TSubclassOf<UQPRecipe> recipe = LoadContent(TEXT("Recipes"), TEXT("Recipe_PressPlate"));
	bench->SetWorkBenchUser(ann);
	bench->SetRecipe(recipe);
	EXPECT_FLOAT_EQ(bench->GetCurrentDuration(), 2.5f);
	EXPECT_FALSE(bench->CanProduce(recipe, items));

	// One ingredient is in the player's inventory, the other in the central storage.
	items->AddStack(FInventoryStack(2, Ingot));
	AQPCentralStorageSubsystem* const store = AQPCentralStorageSubsystem::Get(World);
	EXPECT_TRUE(store->UploadItemFromInventoryToCentralStorage(items, 0, Ingot));
	bench->Produce(2.f);
	EXPECT_FLOAT_EQ(bench->GetManufacturingProgress(), 0.8f);
	bench->Produce(0.6f);
	EXPECT_EQ(bench->GetManufacturingProgress(), 0.f);
	EXPECT_EQ(bench->GetCurrentFatigue(), 1.f);
	for (int32 craft = 1; craft <= 3; ++craft)
	{
		bench->RemoveIngredientsAndAwardRewards(items, recipe);
		EXPECT_EQ(items->GetNumItems(Plate), FMath::Min(craft, 2));
	}
	EXPECT_EQ(items->GetNumItems(Ingot) + store->GetNumItemsFromCentralStorage(Ingot), 0);

	AQPPlayerState* const wishes = World->SpawnActor<AQPPlayerState>();
	ann->SetPlayerState(wishes);
	for (const bool prefersPockets : {true, false})
	{
		wishes->SetTakeFromInventoryBeforeCentralStorage(prefersPockets);
		items->Empty();
		store->TryRemoveItemsFromCentralStorage(Ingot, 1);
		items->AddStack(FInventoryStack(2, Ingot));
		EXPECT_TRUE(store->UploadItemFromInventoryToCentralStorage(items, 0, Ingot));
		bench->RemoveIngredientsAndAwardRewards(items, recipe);
		EXPECT_EQ(items->GetNumItems(Ingot), prefersPockets ? 0 : 1);
	}
}

TEST(SharedStorages, ContentsAreReplicatedToPlayersWhoOpenThem)
{
	FNetBench bench({.GameMode = AItemsGameMode::StaticClass()});
	FNetMachine& annsMachine = bench.AddClient();
	FNetMachine& bensMachine = bench.AddClient();
	const auto getBody = [&](const FNetMachine& machine)
	{ return CastChecked<AQPCharacterPlayer>(bench.GetConnection(machine)->PlayerController->GetPawn()); };
	AQPCharacterPlayer* const ann = getBody(annsMachine);
	AQPCharacterPlayer* const ben = getBody(bensMachine);
	AQPBuildableStorage* const storage = bench.Server->SpawnActor<AQPBuildableStorage>(
		LoadContent(TEXT("Machines"), TEXT("Build_SmallContainer")), FVector::ZeroVector, FRotator::ZeroRotator);
	const TSubclassOf<UQPItemDescriptor> plate = LoadItem(TEXT("Desc_IronPlate"));
	UQPInventoryComponent* const items = storage->GetStorageInventory();
	items->AddStack(FInventoryStack(50, plate));
	const auto countAt = [&](const FNetMachine& machine)
	{
		const AQPBuildableStorage* const copy = bench.FindCopy(machine, storage);
		return copy ? copy->GetStorageInventory()->GetNumItems(plate) : -1;
	};
	ASSERT_TRUE(bench.StepUntil([&] { return countAt(annsMachine) == 0 && countAt(bensMachine) == 0; }));

	IQPUseableInterface::Execute_RegisterInteractingPlayer(storage, ann);
	EXPECT_TRUE(bench.StepUntil([&] { return countAt(annsMachine) == 50; }));
	EXPECT_EQ(countAt(bensMachine), 0);
	IQPUseableInterface::Execute_RegisterInteractingPlayer(storage, ben);
	EXPECT_TRUE(bench.StepUntil([&] { return countAt(bensMachine) == 50; }));

	// Clients show the progress of an upload at the speed of the server.
	AQPUnlockSubsystem::Get(bench.Server.GetWorld())->UnlockCentralStorageUploadSpeed(50);
	AQPCentralStorageContainer* const container = bench.Server->SpawnActor<AQPCentralStorageContainer>(
		LoadContent(TEXT("Machines"), TEXT("Build_SharedContainer")), FVector::ZeroVector, FRotator::ZeroRotator);
	EXPECT_TRUE(bench.StepUntil(
		[&]
		{
			const AQPCentralStorageContainer* const copy = bench.FindCopy(annsMachine, container);
			return copy && !copy->IsUploadingToCentralStorage() &&
				   copy->GetCentralStorageUploadProgress() == container->GetCentralStorageUploadProgress();
		}));

	// Both players take the same stack in the same frame.
	ann->GetInventory()->SetDefaultSize(1);
	ben->GetInventory()->SetDefaultSize(1);
	UQPInventoryLibrary::MoveInventoryItem(items, 0, ann->GetInventory(), 0);
	UQPInventoryLibrary::MoveInventoryItem(items, 0, ben->GetInventory(), 0);
	EXPECT_TRUE(bench.StepUntil([&] { return countAt(annsMachine) == 0 && countAt(bensMachine) == 0; }));
	EXPECT_EQ(ann->GetInventory()->GetNumItems(plate) + ben->GetInventory()->GetNumItems(plate), 50);
	IQPUseableInterface::Execute_UnregisterInteractingPlayer(storage, ben);
	items->AddStack(FInventoryStack(7, plate));
	EXPECT_TRUE(bench.StepUntil([&] { return countAt(annsMachine) == 7; }));
	EXPECT_EQ(countAt(bensMachine), 0);
}
