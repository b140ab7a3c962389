#include "BenchWorld.h"
#include "Decor/QPBuildableFoundation.h"
#include "Engine/HitResult.h"
#include "Engine/StaticMesh.h"
#include "PhysicsEngine/BodySetup.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshManager.h"

#include <benchmark/benchmark.h>

namespace
{
	/** A factory whose buildings are instances: one owner for each, as while they are actors. */
	struct FFactory
	{
		FBenchWorld World;
		TArray<AActor*> Owners;
		TArray<TArray<FInstanceHandle*>> Handles;
		UProxmeshDataObject* Data = NewObject<UProxmeshDataObject>();

		explicit FFactory(int64 count)
		{
			UStaticMesh* const mesh = NewObject<UStaticMesh>();
			UBodySetup* const setup = NewObject<UBodySetup>(mesh);
			FKBoxElem& box = setup->AggGeom.BoxElems.AddDefaulted_GetRef();
			box.X = box.Y = box.Z = 700;
			mesh->SetBodySetup(setup);
			FInstanceData wall;
			wall.Mesh = mesh;
			Data->SetInstanceData({wall});
			Data->AddToRoot();
			Owners = World.Spawn<AActor>(count);
			Handles.SetNum(int32(count));
		}
		~FFactory() { Data->RemoveFromRoot(); }

		void Add()
		{
			const TArray<float> floats = {1.f, 2.f, 3.f, 4.f, 5.f, 6.f, 7.f, 8.f, 9.f, 10.f};
			for (int32 index = 0; index < Owners.Num(); ++index)
			{
				const FTransform place(FVector(index % 300 * 800, index / 300 * 800, 0));
				AProxmeshManager::SetInstancedStatic(Owners[index], place, Data, Handles[index], false);
				AProxmeshManager::SetCustomPrimitiveDataOnHandles(Handles[index], floats, true);
			}
		}
		void Remove()
		{
			for (TArray<FInstanceHandle*>& handles : Handles)
			{
				AProxmeshManager::RemoveInstances(World.World, handles, true);
				handles.Empty();
			}
		}
	};

	void AddInstances(benchmark::State& state)
	{
		FFactory factory(state.range(0));
		for (auto _ : state)
		{
			factory.Add();
			state.PauseTiming();
			factory.Remove();
			state.ResumeTiming();
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}
	BENCHMARK(AddInstances)->Arg(100'000)->Unit(benchmark::kMillisecond);

	void RemoveInstances(benchmark::State& state)
	{
		FFactory factory(state.range(0));
		for (auto _ : state)
		{
			state.PauseTiming();
			factory.Add();
			state.ResumeTiming();
			factory.Remove();
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}
	BENCHMARK(RemoveInstances)->Arg(100'000)->Unit(benchmark::kMillisecond);

	// The buildings themselves, from their construction to the lists and maps that know them.

	void PlaceBuildings(benchmark::State& state)
	{
		for (auto _ : state)
		{
			state.PauseTiming();
			{
				FBenchWorld world;
				state.ResumeTiming();
				world.Spawn<AQPBuildableFoundation>(state.range(0));
				state.PauseTiming();
			}
			state.ResumeTiming();
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}
	BENCHMARK(PlaceBuildings)->Arg(100'000)->Unit(benchmark::kMillisecond);

	void TakeBuildingsAway(benchmark::State& state)
	{
		for (auto _ : state)
		{
			state.PauseTiming();
			{
				FBenchWorld world;
				TArray<AQPBuildableFoundation*> buildings = world.Spawn<AQPBuildableFoundation>(state.range(0));
				state.ResumeTiming();
				while (!buildings.IsEmpty())
				{
					buildings.Pop()->Destroy();
				}
				state.PauseTiming();
			}
			state.ResumeTiming();
		}
		state.SetItemsProcessed(state.iterations() * state.range(0));
	}
	BENCHMARK(TakeBuildingsAway)->Arg(100'000)->Unit(benchmark::kMillisecond);
}

BENCHMARK_MAIN();
