// Instanced meshes in the numbers of a large factory, each with as much custom data as a building has.

#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "Math/RandomStream.h"
#include "UObject/ObjectGlobals.h"

#include <benchmark/benchmark.h>

namespace
{
	constexpr int32 Count = 100000;
	constexpr int32 NumFloats = 20;

	UHierarchicalInstancedStaticMeshComponent* MakeComponent()
	{
		static UWorld* const world = UWorld::CreateWorld(EWorldType::Game);
		static AActor* const owner = world->SpawnActor<AActor>();
		UHierarchicalInstancedStaticMeshComponent* const component = NewObject<UHierarchicalInstancedStaticMeshComponent>(owner);
		UStaticMesh* const mesh = NewObject<UStaticMesh>(owner);
		mesh->SetBoundingBox(FBox(FVector(-400, -400, 0), FVector(400, 400, 100)));
		component->SetStaticMesh(mesh);
		component->NumCustomDataFloats = NumFloats;
		component->RegisterComponent();
		return component;
	}

	void Fill(UHierarchicalInstancedStaticMeshComponent* component)
	{
		const TArray<float> data = []
		{
			TArray<float> values;
			values.Init(0.5f, NumFloats);
			return values;
		}();
		for (int32 index = 0; index < Count; ++index)
		{
			component->AddInstance(FTransform(FVector(800 * (index % 300), 800 * (index / 300), 0)));
			component->SetCustomData(index, data, true);
		}
	}

	void Add(benchmark::State& state)
	{
		for (auto _ : state)
		{
			UHierarchicalInstancedStaticMeshComponent* const component = MakeComponent();
			Fill(component);
			state.PauseTiming();
			component->DestroyComponent();
			state.ResumeTiming();
		}
		state.SetItemsProcessed(state.iterations() * Count);
	}

	void Remove(benchmark::State& state)
	{
		FRandomStream random(1);
		for (auto _ : state)
		{
			state.PauseTiming();
			UHierarchicalInstancedStaticMeshComponent* const component = MakeComponent();
			Fill(component);
			state.ResumeTiming();
			while (component->GetInstanceCount() > 0)
			{
				component->RemoveInstance(random.RandHelper(component->GetInstanceCount()));
			}
			state.PauseTiming();
			component->DestroyComponent();
			state.ResumeTiming();
		}
		state.SetItemsProcessed(state.iterations() * Count);
	}

	void FindInSphere(benchmark::State& state)
	{
		UHierarchicalInstancedStaticMeshComponent* const component = MakeComponent();
		Fill(component);
		for (auto _ : state)
		{
			benchmark::DoNotOptimize(component->GetInstancesOverlappingSphere(FVector(120000, 120000, 0), 1000.f));
		}
		component->DestroyComponent();
	}
}

BENCHMARK(Add)->Unit(benchmark::kMillisecond);
BENCHMARK(Remove)->Unit(benchmark::kMillisecond);
BENCHMARK(FindInSphere)->Unit(benchmark::kMicrosecond);
BENCHMARK_MAIN();
