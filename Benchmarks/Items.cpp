#include "BenchWorld.h"
#include "Content/ContentClassBuilder.h"
#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Resources/QPResourceSettings.h"
#include "Serialization/ObjectReader.h"
#include "Serialization/ObjectWriter.h"

#include <benchmark/benchmark.h>

// Machines and belts read the descriptor of every item that passes, on all worker threads at once.

namespace
{
	/** Returns 64 item classes, as many as a large factory has. */
	const TArray<TSubclassOf<UQPItemDescriptor>>& GetKinds()
	{
		static const TArray<TSubclassOf<UQPItemDescriptor>> kinds = []
		{
			ProcessNewlyLoadedUObjects();
			TArray<TSubclassOf<UQPItemDescriptor>> made;
			for (int32 i = 0; i < 64; ++i)
			{
				const FString package = FString::Printf(TEXT("/Game/Benchmark/Desc_%i"), i);
				made.Add(FContentClassBuilder(*package, UQPItemDescriptor::StaticClass()).Load());
			}
			return made;
		}();
		return kinds;
	}

	template <auto Ask>
	void AskForData(benchmark::State& state)
	{
		const TArray<TSubclassOf<UQPItemDescriptor>>& kinds = GetKinds();
		int32 next = 0;
		for (auto _ : state)
		{
			benchmark::DoNotOptimize(Ask(kinds[next++ & 63]));
		}
	}
	BENCHMARK(AskForData<UQPItemDescriptor::GetForm>)->Name("GetForm")->ThreadRange(1, 4);
	BENCHMARK(AskForData<UQPItemDescriptor::GetStackSize>)->Name("GetStackSize")->ThreadRange(1, 4);

	void CopyStack(benchmark::State& state)
	{
		const FInventoryStack source(5, GetKinds()[0]);
		FInventoryStack target;
		for (auto _ : state)
		{
			target = source;
			benchmark::DoNotOptimize(target);
		}
	}
	BENCHMARK(CopyStack);

	void SaveItem(benchmark::State& state)
	{
		FInventoryItem item(GetKinds()[0]);
		TArray<uint8> bytes;
		for (auto _ : state)
		{
			bytes.Reset();
			FObjectWriter writer(bytes);
			item.Serialize(writer);
			benchmark::DoNotOptimize(bytes.GetData());
		}
	}
	BENCHMARK(SaveItem);

	/** Creates an inventory like a player's: every other slot holds a stack, each of another item. */
	UQPInventoryComponent* MakeInventory(AActor* owner)
	{
		UQPInventoryComponent* const inventory = UQPInventoryLibrary::CreateInventoryComponent(owner, FName());
		inventory->Resize(48);
		for (int32 i = 0; i < 24; ++i)
		{
			inventory->AddStackToIndex(i * 2, FInventoryStack(40, GetKinds()[i]));
		}
		return inventory;
	}

	/** Adds one item and removes one, as machines do all the time. */
	void AddAndRemove(benchmark::State& state)
	{
		FBenchWorld world;
		UQPInventoryComponent* const inventory = MakeInventory(world.World->SpawnActor<AActor>());
		const FInventoryStack stack(1, GetKinds()[12]);
		for (auto _ : state)
		{
			inventory->AddStack(stack);
			inventory->Remove(stack.Item.ItemClass, 1);
		}
	}
	BENCHMARK(AddAndRemove);

	void MoveStack(benchmark::State& state)
	{
		FBenchWorld world;
		UQPInventoryComponent* const inventory = MakeInventory(world.World->SpawnActor<AActor>());
		for (auto _ : state)
		{
			UQPInventoryLibrary::MoveInventoryItem(inventory, 0, inventory, 1);
			UQPInventoryLibrary::MoveInventoryItem(inventory, 1, inventory, 0);
		}
	}
	BENCHMARK(MoveStack);

	/** The members that an inventory saves, without an object around them. */
	struct FPlainInventory
	{
		int32 AdjustedSizeDiff = 0;
		TArray<FInventoryStack> Stacks;
		TArray<int32> SlotSizes;
		TArray<UObject*> AllowedItems;
		bool bCanBeRearranged = true;

		explicit FPlainInventory(const UQPInventoryComponent* inventory)
		{
			inventory->GetInventoryStacks(Stacks, true);
			SlotSizes.SetNumZeroed(Stacks.Num());
			for (int32 index = 0; index < Stacks.Num(); ++index)
			{
				AllowedItems.Add(inventory->GetAllowedItemOnIndex(index));
			}
		}

		void Serialize(FArchive& archive)
		{
			int32 count = Stacks.Num();
			archive << AdjustedSizeDiff << count;
			for (FInventoryStack& stack : Stacks)
			{
				UObject* itemClass = stack.Item.ItemClass;
				bool hasState = stack.Item.HasState();
				archive << itemClass << hasState << stack.NumItems;
			}
			archive << SlotSizes << count;
			for (UObject*& item : AllowedItems)
			{
				archive << item;
			}
			archive << bCanBeRearranged;
		}
	};

	FPlainInventory& ToRef(FPlainInventory& inventory)
	{
		return inventory;
	}
	UQPInventoryComponent& ToRef(UQPInventoryComponent* inventory)
	{
		return *inventory;
	}

	/** Saves the same values as tagged properties or with plain code, depending on T. */
	template <typename T>
	void SaveInventories(benchmark::State& state)
	{
		FBenchWorld world;
		TArray<T> inventories;
		for (int32 i = 0; i < 10000; ++i)
		{
			inventories.Add(T(MakeInventory(world.World->SpawnActor<AActor>())));
		}
		TArray<uint8> bytes;
		for (auto _ : state)
		{
			bytes.Reset();
			FObjectWriter writer(bytes);
			writer.ArIsSaveGame = true;
			for (T& inventory : inventories)
			{
				ToRef(inventory).Serialize(writer);
			}
		}
		state.counters["MB"] = bytes.Num() / 1e6;
	}
	BENCHMARK(SaveInventories<UQPInventoryComponent*>)->Name("SaveInventories")->Unit(benchmark::kMillisecond);
	BENCHMARK(SaveInventories<FPlainInventory>)->Name("SaveInventoriesByHand")->Unit(benchmark::kMillisecond);

	void LoadInventories(benchmark::State& state)
	{
		FBenchWorld world;
		UQPInventoryComponent* const inventory = MakeInventory(world.World->SpawnActor<AActor>());
		TArray<uint8> bytes;
		FObjectWriter writer(bytes);
		writer.ArIsSaveGame = true;
		inventory->Serialize(writer);
		for (auto _ : state)
		{
			for (int32 i = 0; i < 10000; ++i)
			{
				FObjectReader reader(bytes);
				reader.ArIsSaveGame = true;
				inventory->Serialize(reader);
			}
		}
	}
	BENCHMARK(LoadInventories)->Unit(benchmark::kMillisecond);
}

BENCHMARK_MAIN();
