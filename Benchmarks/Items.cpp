#include "Content/ContentClassBuilder.h"
#include "Items/QPInventoryTypes.h"
#include "Items/QPResourceSettings.h"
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
}

BENCHMARK_MAIN();
