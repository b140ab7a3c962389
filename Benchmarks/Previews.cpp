// Frame of a preview that a player holds among 2,000 machines (of 2,000 or 100,000 in all), with guidelines; the same for a long belt or
// pipe, for a row of floors, and for an area of walls. Also building from a preview's message, compared with spawning the same building.

#include "BenchGame.h"
#include "Buildables/QPBuildable.h"
#include "Components/SplineComponent.h"
#include "Framework/QPGameState.h"
#include "HologramBench.h"
#include "Holograms/QPConstructHologramMessage.h"
#include "Holograms/QPFactoryBuildingHologram.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "Serialization/ObjectAndNameAsStringProxyArchive.h"

namespace
{
	const TCHAR* const Recipe = TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C");

	/** Places 2,000 small splitters in ten levels around the preview, the others far away. */
	void Hold(benchmark::State& state)
	{
		constexpr int32 numNear = 2000;
		FHologramBench bench;
		const TSubclassOf<AQPBuildable> joint = LoadSample<AQPBuildable>(TEXT("Conveyors/Build_Splitter"));
		for (int32 index = 0; index < int32(state.range(0)); ++index)
		{
			const int32 level = index / 200;
			const FVector place = index < numNear ? FVector(index % 20 * 200 - 1900, index % 200 / 20 * 200 + 400, level * 70)
												  : FVector(10000 + index % 300 * 250, index / 300 * 250, 0);
			bench.World->SpawnActor<AQPBuildable>(joint, FTransform(place));
		}
		bench.World.Step();
		AQPHologram* const preview = bench.Hold(Recipe);
		int32 frame = 0;
		for (auto _ : state)
		{
			bench.AimAt(*preview, FVector(++frame % 100, -300, 0));
		}
	}
	BENCHMARK(Hold)->Arg(2000)->Arg(100000)->Unit(benchmark::kMicrosecond);

	/** Previews a row or an area of pieces in a finished hall of floors and walls. */
	void HoldField(benchmark::State& state, const TCHAR* recipe, const FIntVector& size)
	{
		constexpr int32 Side = 20;
		FHologramBench bench;
		const auto place = [&bench](const TCHAR* building, const FVector& location)
		{ bench.World->SpawnActor<AQPBuildable>(LoadSample<AQPBuildable>(TEXT("Building"), building), FTransform(location)); };
		for (int32 index = 0; index < Side * Side; ++index)
		{
			const FVector cell((index % Side - Side / 2) * 800, (index / Side - Side / 2) * 800, 0);
			place(TEXT("Build_HallFloor"), cell);
			place(TEXT("Build_HallFloor"), cell + FVector(0, 0, 400));
			place(TEXT("Build_HallWall"), cell + FVector(400, 0, 50));
		}
		bench.World.Step();
		AQPFactoryBuildingHologram* const preview = CastChecked<AQPFactoryBuildingHologram>(bench.Hold(recipe));
		preview->SetZoopAmount(size);
		int32 frame = 0;
		for (auto _ : state)
		{
			bench.AimAt(*preview, FVector(++frame % 100, -300, 50));
		}
		state.counters["pieces"] = preview->GetBaseCostMultiplier();
	}
	BENCHMARK_CAPTURE(HoldField, RowOfFloors, TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"), FIntVector(10, 0, 0))
		->Unit(benchmark::kMicrosecond);
	BENCHMARK_CAPTURE(HoldField, AreaOfWalls, TEXT("/Game/Building/Recipe_HallWall.Recipe_HallWall_C"), FIntVector(0, 10, 10))
		->Unit(benchmark::kMicrosecond);

	/** Previews a line between two poles 50 m apart. Its route is computed anew in every frame. */
	void HoldLine(benchmark::State& state, const TCHAR* line, const TCHAR* pole)
	{
		FHologramBench bench;
		AQPGameState::Find(bench.World)->SetCheatNoCost(true);
		AQPRecipeManager::Get(bench.World)->AddAvailableRecipe(LoadClass<UQPRecipe>(nullptr, pole));
		AQPHologram* const preview = bench.Hold(line);
		bench.AimAt(*preview, FVector::ZeroVector);
		preview->DoMultiStepPlacement(false);
		preview->DoMultiStepPlacement(false);
		int32 frame = 0;
		for (auto _ : state)
		{
			bench.AimAt(*preview, FVector(4500, 2000 + ++frame % 100, 0));
		}
		state.counters["length"] = preview->FindComponentByClass<USplineComponent>()->GetSplineLength();
	}
	BENCHMARK_CAPTURE(HoldLine, Belt, TEXT("/Game/Conveyors/Recipe_BuildSlowBelt.Recipe_BuildSlowBelt_C"),
		TEXT("/Game/Conveyors/Recipe_BuildBeltPole.Recipe_BuildBeltPole_C"))
		->Unit(benchmark::kMicrosecond);
	BENCHMARK_CAPTURE(HoldLine, Pipe, TEXT("/Game/Pipes/Recipe_BuildPipe.Recipe_BuildPipe_C"),
		TEXT("/Game/Pipes/Recipe_BuildPipeStand.Recipe_BuildPipeStand_C"))
		->Unit(benchmark::kMicrosecond);

	void Spawn(benchmark::State& state)
	{
		FHologramBench bench;
		const TSubclassOf<AQPBuildable> type = AQPBuildable::GetBuildableClassFromRecipe(LoadClass<UQPRecipe>(nullptr, Recipe));
		int32 index = 0;
		for (auto _ : state)
		{
			bench.World->SpawnActor<AQPBuildable>(type, FTransform(FVector(++index * 500, 0, 0)));
		}
	}
	BENCHMARK(Spawn)->Iterations(500)->Unit(benchmark::kMicrosecond);

	void Build(benchmark::State& state)
	{
		FHologramBench bench;
		AQPHologram* const players = bench.Hold(Recipe);
		AQPHologram* const servers = bench.Hold(Recipe);
		int32 index = 0;
		for (auto _ : state)
		{
			state.PauseTiming();
			bench.AimAt(*players, FVector(++index * 500, 0, 0));
			TArray<uint8> bytes;
			FMemoryWriter writer(bytes);
			FObjectAndNameAsStringProxyArchive texts(writer, false);
			FQPPendingConstructionHologramArchive message(texts, players);
			players->PreConstructMessageSerialization();
			players->SerializeConstructMessage(message, FNetConstructionID());
			state.ResumeTiming();

			FMemoryReader reader(bytes);
			FObjectAndNameAsStringProxyArchive readTexts(reader, false);
			FQPPendingConstructionHologramArchive read(readTexts, servers);
			servers->SerializeConstructMessage(read, FNetConstructionID());
			servers->PostConstructMessageDeserialization();
			servers->ResetConstructDisqualifiers();
			servers->ValidatePlacementAndCost(bench.Inventory);
			TArray<AActor*> children;
			benchmark::DoNotOptimize(servers->Construct(children, FNetConstructionID()));
		}
	}
	BENCHMARK(Build)->Iterations(500)->Unit(benchmark::kMicrosecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
