#include "BenchWorld.h"
#include "CollisionQueryParams.h"
#include "Decor/QPBuildableFoundation.h"
#include "Engine/HitResult.h"
#include "Engine/StaticMesh.h"
#include "HAL/PlatformTime.h"
#include "Math/RandomStream.h"
#include "PhysicsEngine/BodySetup.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshManager.h"

#include <benchmark/benchmark.h>

namespace
{
	/** Returns a rooted object, which the caller has to remove from the root. */
	UProxmeshDataObject* MakeWall()
	{
		UProxmeshDataObject* const data = NewObject<UProxmeshDataObject>();
		UStaticMesh* const mesh = NewObject<UStaticMesh>(data);
		UBodySetup* const setup = NewObject<UBodySetup>(mesh);
		FKBoxElem& box = setup->AggGeom.BoxElems.AddDefaulted_GetRef();
		box.X = box.Y = box.Z = 700;
		mesh->SetBodySetup(setup);
		FInstanceData wall;
		wall.Mesh = mesh;
		data->SetInstanceData({wall});
		data->AddToRoot();
		return data;
	}

	/** Factory whose buildings are mesh instances, each with an actor as its owner. */
	struct FFactory
	{
		FBenchWorld World;
		TArray<AActor*> Owners;
		TArray<TArray<FInstanceHandle*>> Handles;
		UProxmeshDataObject* Data = MakeWall();

		explicit FFactory(int64 count)
		{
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

	// Placing, painting and finding one building without an actor, among 1,000 or 1,000,000 that share an owner.

	struct FCrowd
	{
		FBenchWorld World;
		AActor* Keeper = World.World->SpawnActor<AActor>();
		UProxmeshDataObject* Data = MakeWall();
		TArray<FInstanceHandle*> Handles;
		FRandomStream Random{1};
		double SlowestPlacing = 0;

		explicit FCrowd(int64 count)
		{
			Handles.Reserve(int32(count) + 1);
			for (int32 index = 0; index < count; ++index)
			{
				const double begin = FPlatformTime::Seconds();
				Place(index);
				SlowestPlacing = FMath::Max(SlowestPlacing, FPlatformTime::Seconds() - begin);
			}
		}
		~FCrowd() { Data->RemoveFromRoot(); }

		static FVector GetLocation(int32 index) { return FVector(index % 1000 * 800, index / 1000 * 800, 0); }
		void Place(int32 index)
		{
			AProxmeshManager::SetInstancedStatic(Keeper, FTransform(GetLocation(index)), Data, Handles, false);
		}
	};

	void PlaceAndRemoveOneAmong(benchmark::State& state)
	{
		FCrowd crowd(state.range(0));
		for (auto _ : state)
		{
			const int32 index = crowd.Random.RandHelper(crowd.Handles.Num());
			TArray<FInstanceHandle*> gone = {crowd.Handles[index]};
			AProxmeshManager::RemoveInstances(crowd.World.World, gone, true);
			crowd.Place(index);
			crowd.Handles[index] = crowd.Handles.Pop(false);
		}
		state.counters["slowest placing, ms"] = crowd.SlowestPlacing * 1000;
	}
	BENCHMARK(PlaceAndRemoveOneAmong)->Arg(1000)->Arg(1'000'000)->Unit(benchmark::kMicrosecond);

	void PaintOneAmong(benchmark::State& state)
	{
		FCrowd crowd(state.range(0));
		const TArray<float> floats = {1.f, 2.f, 3.f, 4.f, 5.f, 6.f, 7.f, 8.f, 9.f, 10.f};
		for (auto _ : state)
		{
			AProxmeshManager::SetCustomPrimitiveDataOnHandle(
				crowd.Handles[crowd.Random.RandHelper(crowd.Handles.Num())], floats, true);
		}
	}
	BENCHMARK(PaintOneAmong)->Arg(1000)->Arg(1'000'000)->Unit(benchmark::kMicrosecond);

	void FindOneAmong(benchmark::State& state)
	{
		FCrowd crowd(state.range(0));
		const AProxmeshManager* const manager = AProxmeshManager::GetInstanceManager(crowd.World.World);
		for (auto _ : state)
		{
			const FVector place = FCrowd::GetLocation(crowd.Random.RandHelper(crowd.Handles.Num()));
			FHitResult hit;
			crowd.World.World->LineTraceSingleByChannel(hit, place + FVector(0, 0, 1000), place, ECC_Visibility);
			FInstanceHandle handle;
			benchmark::DoNotOptimize(manager->ResolveHit(hit, handle));
		}
	}
	BENCHMARK(FindOneAmong)->Arg(1000)->Arg(1'000'000)->Unit(benchmark::kMicrosecond);

	// Whole buildings as actors, from construction to their registration in the subsystems.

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
