#include "Async/TaskGraphInterfaces.h"
#include "Buildables/QPBuildable.h"
#include "Core/TestHooks.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "Inventory/QPInventoryComponent.h"
#include "Modules/ModuleManager.h"
#include "SampleContent.h"
#include "Storage/QPBuildableStorage.h"
#include "TemporaryFolder.h"
#include "TestWorld.h"

#include <benchmark/benchmark.h>

// Saves and loads a factory of stocked containers. Saving counts what the game thread takes: the rest happens in the background.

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

	void Save(benchmark::State& state)
	{
		FTestWorld world(GetOptions());
		BuildContainers(world, int32(state.range(0)));
		AQPGameMode* const gameMode = world->GetAuthGameMode<AQPGameMode>();
		for (auto _ : state)
		{
			gameMode->TriggerWorldSave(TEXT("Bench"));
			state.PauseTiming();
			WaitForBackgroundTasks();
			state.ResumeTiming();
		}
		state.counters["per container"] = benchmark::Counter(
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
		for (auto _ : state)
		{
			TUniquePtr<FTestWorld> world = MakeUnique<FTestWorld>(GetOptions(TEXT("?loadgame=Bench")));
			state.PauseTiming();
			world.Reset();
			state.ResumeTiming();
		}
		state.counters["per container"] = benchmark::Counter(
			double(state.range(0)), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
	}
}

BENCHMARK(Save)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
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
