#include "BenchWorld.h"
#include "Content/ContentClassBuilder.h"
#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Resources/QPResourceSettings.h"
#include "Serialization/ObjectWriter.h"

#include <benchmark/benchmark.h>

// Machines and belts ask for an item's data with every item that passes, on all workers at once.

namespace
{
	/** 64 kinds, as a large factory has them. */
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

	/** Half full of many kinds, like that of a player. */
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

	/** A machine's day: one item comes, one goes. */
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

	void SaveInventories(benchmark::State& state)
	{
		FBenchWorld world;
		TArray<UQPInventoryComponent*> inventories;
		for (int32 i = 0; i < 10000; ++i)
		{
			inventories.Add(MakeInventory(world.World->SpawnActor<AActor>()));
		}
		TArray<uint8> bytes;
		for (auto _ : state)
		{
			bytes.Reset();
			FObjectWriter writer(bytes);
			writer.ArIsSaveGame = true;
			for (UQPInventoryComponent* const inventory : inventories)
			{
				inventory->Serialize(writer);
			}
		}
		state.SetBytesProcessed(state.iterations() * bytes.Num());
	}
	BENCHMARK(SaveInventories)->Unit(benchmark::kMillisecond);
}

BENCHMARK_MAIN();
