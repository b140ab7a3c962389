#include "BenchedBuilding.h"

#include "Content/ContentClassBuilder.h"
#include "Templates/Casts.h"

#include <benchmark/benchmark.h>

// Object model functions that factory ticks use: events that content may override, class tests, and finding functions by name.

int32 UBenchedBuilding::Produce_Implementation(int32 items)
{
	return items + 1;
}

namespace
{
	UBenchedBuilding* MakeNative()
	{
		return NewObject<UBenchedBuilding>();
	}

	/** Overrides an event, but not the one that is measured, as most content does. */
	UBenchedBuilding* MakeContent()
	{
		static UClass* const type = FContentClassBuilder(TEXT("/Game/Bench/BP_Building"), UBenchedBuilding::StaticClass())
										.Override(TEXT("Notice"), [](UBenchedBuilding*, int32 items) { return items + 2; })
										.Load();
		return NewObject<UBenchedBuilding>(nullptr, type);
	}

	template <typename Function>
	void Measure(benchmark::State& state, UBenchedBuilding* building, Function function)
	{
		int32 value = 0;
		for (auto _ : state)
		{
			benchmark::DoNotOptimize(building);
			value = function(building, value);
			benchmark::DoNotOptimize(value);
		}
	}
}

static void VirtualCall(benchmark::State& state)
{
	Measure(state, MakeNative(), [](auto* building, int32 value) { return building->Produce_Implementation(value); });
}
static void NativeEvent(benchmark::State& state)
{
	Measure(state, MakeNative(), [](auto* building, int32 value) { return building->Produce(value); });
}
static void NativeEventOfContent(benchmark::State& state)
{
	Measure(state, MakeContent(), [](auto* building, int32 value) { return building->Produce(value); });
}
static void OverriddenEvent(benchmark::State& state)
{
	Measure(state, MakeContent(), [](auto* building, int32 value) { return building->Notice(value); });
}
static void InterfaceEvent(benchmark::State& state)
{
	Measure(state, MakeNative(), [](auto* building, int32 value) { return IBenchedInterface::Execute_Use(building, value); });
}
static void CastToClass(benchmark::State& state)
{
	Measure(state, MakeContent(),
		[](UObject* building, int32 value) { return value + (Cast<UBenchedBuilding>(building) != nullptr); });
}
static void CastToInterface(benchmark::State& state)
{
	Measure(state, MakeContent(), [](UObject* building, int32 value) { return Cast<IBenchedInterface>(building)->Plain(value); });
}
static void ReadSubclassOf(benchmark::State& state)
{
	const TSubclassOf<UBenchedBuilding> type = MakeContent()->GetClass();
	Measure(state, MakeNative(), [&](auto*, int32 value) { return value + (type.Get() != nullptr); });
}
static void FindFunction(benchmark::State& state)
{
	const FName name("Produce");
	Measure(
		state, MakeContent(), [name](auto* building, int32 value) { return value + (building->FindFunction(name) != nullptr); });
}

BENCHMARK(VirtualCall);
BENCHMARK(NativeEvent);
BENCHMARK(NativeEventOfContent);
BENCHMARK(OverriddenEvent);
BENCHMARK(InterfaceEvent);
BENCHMARK(CastToClass);
BENCHMARK(CastToInterface);
BENCHMARK(ReadSubclassOf);
BENCHMARK(FindFunction);
BENCHMARK_MAIN();
