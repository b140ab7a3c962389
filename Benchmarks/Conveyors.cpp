// One step of a million items on 100,000 belts in 5,000 lines, on one thread; and a plain loop over as many numbers for comparison.

#include "BenchBelt.h"
#include "BenchWorld.h"
#include "Conveyors/QPConveyorChainActor.h"
#include "Items/QPItemDescriptor.h"

#include <benchmark/benchmark.h>

namespace
{
	constexpr int32 NumLines = 5'000;
	constexpr int32 BeltsOfLine = 20;
	constexpr int32 ItemsOfBelt = 10;
	constexpr float Step = 1.f / 60;

	/** Steps lines that are full of items. `wayToGo` is the distance in cm that the first item of each line can still move. */
	void StepLines(benchmark::State& state, float wayToGo)
	{
		FBenchWorld world;
		const TArray<ABenchBelt*> belts = world.Spawn<ABenchBelt>(NumLines * BeltsOfLine);
		TArray<AQPConveyorChainActor*> chains;
		for (int32 line = 0; line < NumLines; ++line)
		{
			TArray<AQPBuildableConveyorBase*> conveyors;
			for (int32 index = 0; index < BeltsOfLine; ++index)
			{
				ABenchBelt* const belt = belts[line * BeltsOfLine + index];
				TArray<FConveyorBeltItem> items;
				for (int32 item = 0; item < ItemsOfBelt; ++item)
				{
					items.Emplace(FInventoryItem(UQPItemDescriptor::StaticClass()),
						belt->GetLength() + 1 - wayToGo - float(item) * ABenchBelt::ITEM_SPACING);
				}
				belt->SetItems(MoveTemp(items));
				conveyors.Add(belt);
			}
			chains.Add(world.World->SpawnActor<AQPConveyorChainActor>());
			chains.Last()->AddConveyors(conveyors, EConveyorLineEnd::Input);
		}
		for (auto _ : state)
		{
			for (AQPConveyorChainActor* const chain : chains)
			{
				chain->Factory_Tick(Step);
			}
		}
		state.SetItemsProcessed(state.iterations() * NumLines * BeltsOfLine * ItemsOfBelt);
	}

	void Moving(benchmark::State& state)
	{
		StepLines(state, 100);
	}
	void Full(benchmark::State& state)
	{
		StepLines(state, 0);
	}

	/** Removes belts from one end of a line of 4,000 full belts, and adds them again. */
	void ChangeLongLine(benchmark::State& state)
	{
		FBenchWorld world;
		TArray<AQPBuildableConveyorBase*> conveyors;
		for (ABenchBelt* const belt : world.Spawn<ABenchBelt>(4'000))
		{
			TArray<FConveyorBeltItem> items;
			for (int32 item = 0; item < ItemsOfBelt; ++item)
			{
				items.Emplace(FInventoryItem(UQPItemDescriptor::StaticClass()), 1100 - float(item) * 110);
			}
			belt->SetItems(MoveTemp(items));
			conveyors.Add(belt);
		}
		const int32 count = int32(state.range(0));
		AQPConveyorChainActor* const chain = world.World->SpawnActor<AQPConveyorChainActor>();
		chain->AddConveyors(conveyors, EConveyorLineEnd::Input);
		for (auto _ : state)
		{
			chain->ReleaseConveyors(count, EConveyorLineEnd::Output);
			chain->AddConveyors(TConstArrayView<AQPBuildableConveyorBase*>(conveyors).Left(count), EConveyorLineEnd::Output);
		}
	}

	void PlainLoop(benchmark::State& state)
	{
		TArray<float> offsets;
		for (int32 index = 0; index < NumLines * BeltsOfLine * ItemsOfBelt; ++index)
		{
			offsets.Add(float(-index) * ABenchBelt::ITEM_SPACING);
		}
		for (auto _ : state)
		{
			float limit = TNumericLimits<float>::Max();
			for (float& offset : offsets)
			{
				offset = FMath::Min(offset + Step, limit);
				limit = offset - ABenchBelt::ITEM_SPACING;
			}
			benchmark::ClobberMemory();
		}
		state.SetItemsProcessed(state.iterations() * offsets.Num());
	}
}

BENCHMARK(PlainLoop)->Unit(benchmark::kMillisecond);
BENCHMARK(Moving)->Unit(benchmark::kMillisecond);
BENCHMARK(Full)->Unit(benchmark::kMillisecond);
BENCHMARK(ChangeLongLine)->Arg(1)->Arg(2'000)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
