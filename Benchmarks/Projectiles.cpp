// Flying darts among buildings, compared with the sweeps that they need at least. `times_sweeps` is the ratio of the two, without the
// cost of the empty world.

#include "BenchGame.h"
#include "BenchTown.h"
#include "Equipment/Weapons/QPProjectile.h"
#include "Equipment/Weapons/QPProjectileMovementComponent.h"
#include "ThreadClock.h"

namespace
{
	constexpr float Step = 1.f / 60;
	constexpr double Speed = 6000;

	/** Returns the processor time of this thread in ms. Other processes do not distort it. */
	template <typename Function>
	double Measure(Function&& function)
	{
		const double start = GetThreadMilliseconds();
		function();
		return GetThreadMilliseconds() - start;
	}

	/** Shoots along the lanes, so that the darts hit nothing. */
	TArray<AQPProjectile*> Shoot(FTestWorld& world, int32 count)
	{
		constexpr int32 Lanes = 200;
		TArray<AQPProjectile*> darts;
		for (int32 index = 0; index < count; ++index)
		{
			const FVector place(-100000 + index / Lanes * 1000, (index % Lanes - Lanes / 2) * 800 + 400, 150);
			AQPProjectile* const dart = world.Spawn<AQPProjectile>(place);
			dart->GetProjectileMovement()->ProjectileGravityScale = 0;
			dart->SetInitialVelocity(FVector(Speed, 0, 0));
			darts.Add(dart);
		}
		return darts;
	}

	void FlyAmongBuildings(benchmark::State& state)
	{
		constexpr int32 NumIdleFrames = 100;
		FTestWorld world;
		BuildTown(world, int32(state.range(0)));
		world.Step(Step, 10);
		const double idle = Measure([&] { world.Step(Step, NumIdleFrames); }) / NumIdleFrames;
		const TArray<AQPProjectile*> darts = Shoot(world, int32(state.range(1)));
		world.Step(Step);

		const FCollisionShape shape = FCollisionShape::MakeSphere(5);
		double flying = 0;
		double sweeping = 0;
		for (auto _ : state)
		{
			flying += Measure([&] { world.Step(Step); }) - idle;
			sweeping += Measure(
				[&]
				{
					for (const AQPProjectile* const dart : darts)
					{
						const FVector place = dart->GetActorLocation();
						FHitResult hit;
						world->SweepSingleByChannel(hit, place, place + FVector(Speed * Step, 0, 0), FQuat::Identity,
							ECC_WorldDynamic, shape, FCollisionQueryParams(NAME_None, false, dart));
						benchmark::DoNotOptimize(hit);
					}
				});
		}
		state.counters["flying_ms"] = flying / double(state.iterations());
		state.counters["sweeps_ms"] = sweeping / double(state.iterations());
		state.counters["times_sweeps"] = flying / sweeping;
		state.counters["still_flying"] =
			darts.FilterByPredicate([](const AQPProjectile* dart) { return !dart->HasStopped(); }).Num();
	}
	BENCHMARK(FlyAmongBuildings)->Args({100000, 2000})->Iterations(600)->Unit(benchmark::kMillisecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
