// Overlap updates of a preview: a box moves among thousands of mesh instances, and instances are added and removed inside the box.

#include "BenchWorld.h"
#include "Components/BoxComponent.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "PhysicsEngine/BodySetup.h"

#include <benchmark/benchmark.h>

namespace
{
	struct FNeighbours
	{
		FBenchWorld World;
		UInstancedStaticMeshComponent* Walls;
		UBoxComponent* Detector;

		/** Places `count` instances inside the box (Detector), and a hundred times as many altogether. */
		explicit FNeighbours(int64 count)
		{
			AActor* const manager = World.World->SpawnActor<AActor>();
			Walls = NewObject<UInstancedStaticMeshComponent>(manager);
			UStaticMesh* const mesh = NewObject<UStaticMesh>(manager);
			UBodySetup* const setup = NewObject<UBodySetup>(mesh);
			FKBoxElem& box = setup->AggGeom.BoxElems.AddDefaulted_GetRef();
			box.X = box.Y = box.Z = 90;
			mesh->SetBodySetup(setup);
			Walls->SetStaticMesh(mesh);
			Walls->SetMobility(EComponentMobility::Static);
			Walls->SetCollisionProfileName(TEXT("BlockAll"));
			Walls->SetCollisionResponseToChannel(ECC_WorldDynamic, ECR_Overlap);
			const int32 side = FMath::CeilToInt(FMath::Sqrt(double(count) / 20));
			for (int32 index = 0; index < side * 10 * side * 10 * 20; ++index)
			{
				const int32 column = index / 20;
				Walls->AddInstance(FTransform(FVector(column / (side * 10), column % (side * 10), index % 20) * 100));
			}
			Walls->RegisterComponent();

			AActor* const preview = World.World->SpawnActor<AActor>();
			Detector = NewObject<UBoxComponent>(preview);
			Detector->SetBoxExtent(FVector(side * 50 - 10, side * 50 - 10, 2000));
			Detector->SetCollisionProfileName(TEXT("OverlapAllDynamic"));
			Detector->SetWorldLocation(FVector(side * 500 - 50, side * 500 - 50, 950));
			Detector->RegisterComponent();
		}
	};

	void MoveAmong(benchmark::State& state)
	{
		FNeighbours neighbours(state.range(0));
		double step = 5;
		for (auto _ : state)
		{
			neighbours.Detector->AddWorldOffset(FVector(step, 0, 0));
			step = -step;
		}
		state.counters["touched"] = neighbours.Detector->GetOverlapInfos().Num();
	}

	/** Ends all overlaps and begins them again. */
	void ComeAndLeave(benchmark::State& state)
	{
		FNeighbours neighbours(state.range(0));
		for (auto _ : state)
		{
			neighbours.Detector->AddWorldOffset(FVector(0, 0, 1e6));
			neighbours.Detector->AddWorldOffset(FVector(0, 0, -1e6));
		}
	}

	void AddAndRemoveOne(benchmark::State& state)
	{
		FNeighbours neighbours(state.range(0));
		const FTransform place(neighbours.Detector->GetComponentLocation());
		for (auto _ : state)
		{
			neighbours.Walls->RemoveInstance(neighbours.Walls->AddInstance(place));
		}
	}

	/** Spawns boxes of which each overlaps all others. */
	void SpawnInOnePlace(benchmark::State& state)
	{
		for (auto _ : state)
		{
			state.PauseTiming();
			TUniquePtr<FBenchWorld> world = MakeUnique<FBenchWorld>();
			state.ResumeTiming();
			for (int64 index = 0; index < state.range(0); ++index)
			{
				UBoxComponent* const trigger = NewObject<UBoxComponent>(world->World->SpawnActor<AActor>());
				trigger->SetCollisionProfileName(TEXT("OverlapAllDynamic"));
				trigger->RegisterComponent();
			}
			state.PauseTiming();
			world = nullptr;
			state.ResumeTiming();
		}
	}
}

BENCHMARK(MoveAmong)->Arg(500)->Arg(8000)->Unit(benchmark::kMillisecond);
BENCHMARK(ComeAndLeave)->Arg(500)->Arg(8000)->Unit(benchmark::kMillisecond);
BENCHMARK(AddAndRemoveOne)->Arg(500)->Arg(8000)->Unit(benchmark::kMillisecond);
BENCHMARK(SpawnInOnePlace)->Arg(400)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
