#include "Async/TaskGraphInterfaces.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Core/TestHooks.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "Inventory/QPInventoryComponent.h"
#include "Modules/ModuleManager.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "Storage/QPBuildableStorage.h"
#include "TemporaryFolder.h"
#include "TestWorld.h"
#include "ThreadClock.h"

#include <benchmark/benchmark.h>

// Saves and loads a factory of filled containers, and saves floors, which have no actors. Saving measures the game thread only; the rest
// runs in the background. `game_thread_ms` is the processor time of a load, which other processes do not distort.

namespace
{
	FTestWorld::FOptions GetOptions(const TCHAR* options = TEXT(""))
	{
		FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
		return {.Map = TEXT("FlatGround"), .Options = options, .GameInstance = UQPGameInstance::StaticClass()};
	}

	void BuildContainers(FTestWorld& world, int32 count)
	{
		UClass* const type = LoadSample<AActor>(TEXT("Machines/Build_SmallContainer"));
		const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
		for (int32 index = 0; index < count; ++index)
		{
			const FTransform place(FVector(index % 300 * 400, index / 300 * 400, 0));
			AQPBuildableStorage* const container = CastChecked<AQPBuildableStorage>(world->SpawnActor(type, &place));
			container->GetStorageInventory()->AddStack(FInventoryStack(1000, plate));
		}
		world.Step();
	}

	void BuildFloors(FTestWorld& world, int32 count)
	{
		AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(world);
		const TSubclassOf<AQPBuildable> type = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
		FRuntimeBuildableInstanceData floor;
		floor.BuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
		for (int32 index = 0; index < count; ++index)
		{
			floor.Transform.SetLocation(FVector(index % 1000 * 800, index / 1000 * 800, 0));
			records->AddFromBuildableInstanceData(type, floor);
		}
	}

	void Save(benchmark::State& state, void (*build)(FTestWorld& world, int32 count))
	{
		FTestWorld world(GetOptions());
		build(world, int32(state.range(0)));
		AQPGameMode* const gameMode = world->GetAuthGameMode<AQPGameMode>();
		for (auto _ : state)
		{
			gameMode->TriggerWorldSave(TEXT("Bench"));
			state.PauseTiming();
			WaitForBackgroundTasks();
			state.ResumeTiming();
		}
		state.counters["per building"] = benchmark::Counter(
			double(state.range(0)), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
	}

	void Load(benchmark::State& state)
	{
		{
			FTestWorld world(GetOptions());
			BuildContainers(world, int32(state.range(0)));
			world->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Bench"));
			WaitForBackgroundTasks();
		}
		double threadTime = 0;
		for (auto _ : state)
		{
			threadTime -= GetThreadMilliseconds();
			TUniquePtr<FTestWorld> world = MakeUnique<FTestWorld>(GetOptions(TEXT("?loadgame=Bench")));
			threadTime += GetThreadMilliseconds();
			state.PauseTiming();
			world.Reset();
			state.ResumeTiming();
		}
		state.counters["game_thread_ms"] = threadTime / double(state.iterations());
		state.counters["per building"] = benchmark::Counter(
			double(state.range(0)), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
	}
}

BENCHMARK_CAPTURE(Save, Containers, BuildContainers)
	->Arg(10'000)
	->Arg(100'000)
	->Unit(benchmark::kMillisecond)
	->MeasureProcessCPUTime()
	->UseRealTime();
BENCHMARK_CAPTURE(Save, Floors, BuildFloors)
	->Arg(1'000'000)
	->Unit(benchmark::kMillisecond)
	->MeasureProcessCPUTime()
	->UseRealTime();
BENCHMARK(Load)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

int main(int argc, char** argv)
{
	ProcessNewlyLoadedUObjects();
	const FTemporarySavedDir saved;
	TestHooks::SetUserFolder(saved.GetPath());
	benchmark::Initialize(&argc, argv);
	benchmark::RunSpecifiedBenchmarks();
	return 0;
}
