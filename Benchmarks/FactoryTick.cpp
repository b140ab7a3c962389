// Cost of the factory tick per building, and of a plain loop of virtual calls over objects of the same size for comparison.

#include "BenchMachine.h"
#include "BenchWorld.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "HAL/IConsoleManager.h"

#include <benchmark/benchmark.h>

int32 ABenchMachine::Work = 0;

namespace
{
	/** Each division depends on the one before, so that the processor cannot run them in parallel. */
	double DoWork(double number, int32 amount)
	{
		for (int32 index = 0; index < amount; ++index)
		{
			number = 1. + 1. / number;
		}
		return number;
	}

	/** Number of divisions that take about one microsecond. */
	constexpr int32 SomeWork = 150;

	struct FPlainMachine
	{
		virtual ~FPlainMachine() = default;
		virtual void Tick(float dt);

		char Rest[sizeof(ABenchMachine) - sizeof(double) - sizeof(void*)];
		double Ticks = 0.;
	};

	void PlainLoop(benchmark::State& state)
	{
		TArray<FPlainMachine*> machines;
		for (int32 index = 0; index < state.range(0); ++index)
		{
			machines.Add(new FPlainMachine);
		}
		for (auto _ : state)
		{
			for (FPlainMachine* const machine : machines)
			{
				machine->Tick(0.01f);
			}
			benchmark::ClobberMemory();
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
		for (FPlainMachine* const machine : machines)
		{
			delete machine;
		}
	}

	void RunFactory(benchmark::State& state, int32 work, bool parallel)
	{
		FBenchWorld world;
		world.Spawn<ABenchMachine>(state.range(0));
		AQPBuildableSubsystem* const factory = AQPBuildableSubsystem::Get(static_cast<const UWorld*>(world.World));
		IConsoleManager::Get().FindConsoleVariable(TEXT("t.UseParallelTick"))->Set(parallel, ECVF_SetByConsole);
		ABenchMachine::Work = work;
		for (auto _ : state)
		{
			factory->TickFactory(0.01f, LEVELTICK_All);
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}

	void IdleOneThread(benchmark::State& state)
	{
		RunFactory(state, 0, false);
	}
	void IdleAllThreads(benchmark::State& state)
	{
		RunFactory(state, 0, true);
	}
	void WorkOneThread(benchmark::State& state)
	{
		RunFactory(state, SomeWork, false);
	}
	void WorkAllThreads(benchmark::State& state)
	{
		RunFactory(state, SomeWork, true);
	}
}

void FPlainMachine::Tick(float)
{
	Ticks += DoWork(1., ABenchMachine::Work);
}

void ABenchMachine::Factory_Tick(float)
{
	Ticks += DoWork(1., Work);
}

BENCHMARK(PlainLoop)->Arg(1000)->Arg(10000)->Arg(100000)->UseRealTime();
BENCHMARK(IdleOneThread)->Arg(1000)->Arg(10000)->Arg(100000)->UseRealTime();
BENCHMARK(IdleAllThreads)->Arg(1000)->Arg(10000)->Arg(100000)->UseRealTime();
BENCHMARK(WorkOneThread)->Arg(1000)->Arg(10000)->Arg(100000)->UseRealTime();
BENCHMARK(WorkAllThreads)->Arg(1000)->Arg(10000)->Arg(100000)->UseRealTime();

BENCHMARK_MAIN();
