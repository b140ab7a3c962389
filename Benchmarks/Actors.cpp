#include "BenchActors.h"
#include "BenchWorld.h"
#include "Components/SplineComponent.h"
#include "TimerManager.h"

#include <benchmark/benchmark.h>

namespace
{
	void SpawnActors(benchmark::State& state)
	{
		for (auto _ : state)
		{
			state.PauseTiming();
			{
				FBenchWorld world;
				state.ResumeTiming();
				world.Spawn<ABuilding>(state.range(0));
				state.PauseTiming();
			}
			state.ResumeTiming();
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}

	void DestroyActors(benchmark::State& state)
	{
		for (auto _ : state)
		{
			state.PauseTiming();
			{
				FBenchWorld world;
				const TArray<ABuilding*> actors = world.Spawn<ABuilding>(state.range(0));
				state.ResumeTiming();
				for (ABuilding* const actor : actors)
				{
					actor->Destroy();
				}
				state.PauseTiming();
			}
			state.ResumeTiming();
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}

	template <typename T>
	void Frame(benchmark::State& state)
	{
		FBenchWorld world;
		world.Spawn<T>(state.range(0));
		for (auto _ : state)
		{
			world.Frame();
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}

	void MoveActors(benchmark::State& state)
	{
		FBenchWorld world;
		const TArray<ABuilding*> actors = world.Spawn<ABuilding>(state.range(0));
		for (auto _ : state)
		{
			for (ABuilding* const actor : actors)
			{
				actor->SetActorLocation(actor->GetActorLocation() + FVector(0, 0, 1));
			}
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}

	/** Runs timers that make 1,000 calls per second altogether, however many timers there are. */
	void RunTimers(benchmark::State& state)
	{
		FBenchWorld world;
		FTimerManager& timers = world.World->GetTimerManager();
		int64 numCalls = 0;
		TArray<FTimerHandle> handles;
		handles.SetNum(int32(state.range(0)));
		for (int32 index = 0; index < handles.Num(); ++index)
		{
			const float period = float(handles.Num()) / 1000;
			timers.SetTimer(
				handles[index], [&numCalls] { ++numCalls; }, period, true, period * float(index) / float(handles.Num()));
		}
		for (auto _ : state)
		{
			world.Frame();
		}
		state.counters["calls"] = double(numCalls);
	}

	USplineComponent* MakeBelt()
	{
		USplineComponent* const spline = NewObject<USplineComponent>();
		spline->ClearSplinePointsData();
		for (int32 index = 0; index < 5; ++index)
		{
			spline->AddSplinePointFromData({FVector(index * 800., index % 2 * 500., 0), FVector(600, 0, 0), FVector(600, 0, 0)},
				ESplineCoordinateSpace::Local, false);
		}
		spline->UpdateSpline();
		return spline;
	}

	void FindPlaceAlongSpline(benchmark::State& state)
	{
		const USplineComponent* const spline = MakeBelt();
		float distance = 0.f;
		for (auto _ : state)
		{
			distance = distance > 4000.f ? 0.f : distance + 77.f;
			benchmark::DoNotOptimize(spline->GetTransformAtDistanceAlongSpline(distance, ESplineCoordinateSpace::World));
		}
	}

	void FindNearestOnSpline(benchmark::State& state)
	{
		const USplineComponent* const spline = MakeBelt();
		double x = 0;
		for (auto _ : state)
		{
			x = x > 3000 ? 0 : x + 77;
			benchmark::DoNotOptimize(spline->FindDistanceClosestToWorldLocation(FVector(x, 100, 50)));
		}
	}

	void UpdateSpline(benchmark::State& state)
	{
		USplineComponent* const spline = MakeBelt();
		for (auto _ : state)
		{
			spline->UpdateSpline();
		}
	}
}

BENCHMARK(SpawnActors)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(DestroyActors)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(Frame<ABuilding>)->Arg(0)->Arg(100'000);
BENCHMARK(Frame<ATicker>)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(MoveActors)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(RunTimers)->Arg(1000)->Arg(100'000);
BENCHMARK(FindPlaceAlongSpline);
BENCHMARK(FindNearestOnSpline);
BENCHMARK(UpdateSpline);
BENCHMARK_MAIN();
