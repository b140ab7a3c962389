#include "Engine/HitResult.h"
#include "Engine/OverlapResult.h"
#include "Math/RandomStream.h"
#include "PhysicsEngine/BodyInstance.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/PhysScene.h"

#include <benchmark/benchmark.h>

namespace
{
	/** Factory on many floors: boxes with the sizes of buildings, turned about Z. */
	struct FFactory
	{
		FPhysScene Scene;
		FBodyInstance Building;
		FBox World;
		FRandomStream Random{1};
		const FCollisionFilter Filter{ECC_WorldStatic, FCollisionResponseParams::DefaultResponseParam.CollisionResponse};
		const FCollisionQueryParams Params{};

		explicit FFactory(int64 count)
		{
			Building.SetObjectType(ECC_WorldStatic);
			const TSharedRef<const FCollisionGeometry> kinds[] = {Make(FVector(400, 400, 50)), Make(FVector(50, 400, 200)),
				Make(FVector(500, 1000, 400)), Make(FVector(100, 100, 100)), Make(FVector(150, 50, 50))};
			const double side = 1000 * FMath::Sqrt(double(count) / 4);
			World = FBox(FVector::ZeroVector, FVector(side, side, 3000));
			for (int64 i = 0; i < count; ++i)
			{
				const FQuat rotation(FRotator(0, i % 5 == 0 ? Random.FRandRange(0., 360.) : 90 * Random.RandHelper(4), 0));
				Scene.AddBody(
					Building, kinds[i % UE_ARRAY_COUNT(kinds)], FTransform(rotation, Random.RandPointInBox(World)), int32(i));
			}
		}
		static TSharedRef<const FCollisionGeometry> Make(const FVector& extent)
		{
			return MakeShared<const FCollisionGeometry>(TArray<FCollisionPart>{FCollisionPart(FCollisionShape::MakeBox(extent))});
		}
	};

	/** Returns the factory of that size, which is built only once. */
	FFactory& GetFactory(int64 count)
	{
		static TMap<int64, TUniquePtr<FFactory>> Factories;
		TUniquePtr<FFactory>& factory = Factories.FindOrAdd(count);
		if (!factory)
		{
			factory = MakeUnique<FFactory>(count);
		}
		return *factory;
	}

	/** Line trace of a player who aims: 100 m in any direction. */
	void TraceLine(benchmark::State& state)
	{
		FFactory& factory = GetFactory(state.range(0));
		const FCollisionPart point{FCollisionShape()};
		for (auto _ : state)
		{
			const FVector start = factory.Random.RandPointInBox(factory.World);
			FHitResult hit;
			benchmark::DoNotOptimize(factory.Scene.SweepSingle(
				hit, {point}, FTransform(start), start + factory.Random.VRand() * 10000, factory.Filter, factory.Params));
		}
		state.SetItemsProcessed(state.iterations());
	}

	/** Tests if a cell of a belt's route is free. */
	void TestBox(benchmark::State& state)
	{
		FFactory& factory = GetFactory(state.range(0));
		const FCollisionPart cell(FCollisionShape::MakeBox(FVector(50)));
		for (auto _ : state)
		{
			benchmark::DoNotOptimize(factory.Scene.OverlapTest(
				{cell}, FTransform(factory.Random.RandPointInBox(factory.World)), factory.Filter, factory.Params, ECR_Block));
		}
		state.SetItemsProcessed(state.iterations());
	}

	/** Finds everything that a large preview touches. */
	void OverlapBox(benchmark::State& state)
	{
		FFactory& factory = GetFactory(state.range(0));
		const FCollisionPart preview(FCollisionShape::MakeBox(FVector(2000, 2000, 1000)));
		const FQuat rotation(FRotator(0, 30, 0));
		TArray<FOverlapResult> overlaps;
		for (auto _ : state)
		{
			factory.Scene.OverlapMulti(overlaps, {preview}, FTransform(rotation, factory.Random.RandPointInBox(factory.World)),
				factory.Filter, factory.Params);
		}
		state.SetItemsProcessed(state.iterations());
		state.counters["found"] = double(overlaps.Num());
	}

	/** Moves a vehicle among buildings. */
	void MoveBody(benchmark::State& state)
	{
		FFactory& factory = GetFactory(state.range(0));
		const int32 body = factory.Scene.AddBody(factory.Building, FFactory::Make(FVector(300, 150, 100)), FTransform::Identity);
		for (auto _ : state)
		{
			factory.Scene.MoveBody(body, FTransform(factory.Random.RandPointInBox(factory.World)));
		}
		factory.Scene.RemoveBody(body);
		state.SetItemsProcessed(state.iterations());
	}
}

BENCHMARK(TraceLine)->Arg(1000)->Arg(10000)->Arg(100000);
BENCHMARK(TestBox)->Arg(1000)->Arg(10000)->Arg(100000);
BENCHMARK(OverlapBox)->Arg(1000)->Arg(10000)->Arg(100000);
BENCHMARK(MoveBody)->Arg(1000)->Arg(10000)->Arg(100000);

BENCHMARK_MAIN();
