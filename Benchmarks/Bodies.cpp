// Moving bodies in a large factory: trucks that drive between buildings, and a heap of boxes that falls.

#include "BenchTown.h"
#include "ChaosWheeledVehicleMovementComponent.h"
#include "Components/BoxComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "TestMeshes.h"
#include "TestTruck.h"
#include "TestWorld.h"
#include "WheeledVehiclePawn.h"

#include <benchmark/benchmark.h>
#include <chrono>

namespace
{
	constexpr float FrameTime = 1.f / 60;

	void AddBody(AActor* actor, UPrimitiveComponent* body, const FVector& location, const FRotator& rotation)
	{
		body->SetWorldLocationAndRotation(location, rotation);
		actor->SetRootComponent(body);
		body->RegisterComponent();
	}

	UBoxComponent* SpawnBox(
		FTestWorld& world, const FVector& location, const FVector& extent, const FRotator& rotation, const TCHAR* profile)
	{
		AActor* const actor = world.Spawn<AActor>();
		UBoxComponent* const box = NewObject<UBoxComponent>(actor);
		box->InitBoxExtent(extent);
		box->SetCollisionProfileName(profile);
		AddBody(actor, box, location, rotation);
		return box;
	}

	TArray<UChaosWheeledVehicleMovementComponent*> SpawnTrucks(FTestWorld& world, int32 count)
	{
		TArray<UChaosWheeledVehicleMovementComponent*> trucks;
		for (int32 i = 0; i < count; ++i)
		{
			const FVector location(i / 20 * 8000 - 20000, (i % 20 - 10) * 1600 + 400, 10);
			AWheeledVehiclePawn* const pawn =
				world->SpawnActor<AWheeledVehiclePawn>(GetTestTruckClass(), location, FRotator::ZeroRotator);
			trucks.Add(CastChecked<UChaosWheeledVehicleMovementComponent>(pawn->GetVehicleMovementComponent()));
			trucks.Last()->bRequiresControllerForInputs = false;
			trucks.Last()->SetThrottleInput(0.7f);
		}
		return trucks;
	}

	/** Steers along the middle between two rows of buildings, swaying a little to both sides. */
	void StayInLane(UChaosWheeledVehicleMovementComponent& truck)
	{
		const FTransform place = truck.UpdatedComponent->GetComponentTransform();
		const double along = place.GetLocation().X;
		const double lane = FMath::FloorToDouble(place.GetLocation().Y / 800) * 800 + 400 + 60 * FMath::Sin(along / 1000);
		const double wanted = FMath::Atan2(lane - place.GetLocation().Y, 1500.);
		truck.SetSteeringInput(float(2 * (wanted - FMath::DegreesToRadians(place.Rotator().Yaw))));
	}

	bool IsAsleep(UPrimitiveComponent* body)
	{
		FRigidBodyState state;
		return body->GetRigidBodyState(state) && (state.Flags & FRigidBodyState::Sleeping) != 0;
	}

	/** Measures whole frames of the world, each with one physics step. */
	void DriveAndFall(benchmark::State& state)
	{
		using FClock = std::chrono::steady_clock;
		FTestWorld world;
		SpawnBox(world, FVector(0, 0, -50), FVector(200000, 200000, 50), FRotator::ZeroRotator, TEXT("BlockAll"));
		BuildTown(world, int32(state.range(0)));
		const TArray<UChaosWheeledVehicleMovementComponent*> trucks = SpawnTrucks(world, int32(state.range(1)));
		TArray<UBoxComponent*> heap;
		for (int32 i = 0; i < state.range(2); ++i)
		{
			const FVector place(i % 5 * 90 + 220, i / 5 % 5 * 90 + 1020, 400 + i / 25 * 80);
			heap.Add(SpawnBox(world, place, FVector(40, 30, 25), FRotator(i * 31, i * 77, i * 17), TEXT("BlockAllDynamic")));
			heap.Last()->SetSimulatePhysics(true);
		}
		world.Step(FrameTime);

		double worst = 0;
		int32 frame = 0;
		int32 asleepAt = 0;
		for (auto _ : state)
		{
			for (UChaosWheeledVehicleMovementComponent* const truck : trucks)
			{
				StayInLane(*truck);
			}
			const FClock::time_point start = FClock::now();
			world.Step(FrameTime);
			worst = FMath::Max(worst, std::chrono::duration<double, std::milli>(FClock::now() - start).count());
			++frame;
			if (asleepAt == 0 && !heap.ContainsByPredicate([](UBoxComponent* box) { return !IsAsleep(box); }))
			{
				asleepAt = frame;
			}
		}
		double speed = 0;
		for (const UChaosWheeledVehicleMovementComponent* const truck : trucks)
		{
			speed += FMath::Abs(truck->GetForwardSpeed()) / 100 / trucks.Num();
		}
		state.counters["worst_ms"] = worst;
		state.counters["heap_asleep_after_s"] = asleepAt * FrameTime;
		state.counters["trucks_m_per_s"] = speed;
	}
}

BENCHMARK(DriveAndFall)
	->Args({100000, 100, 500})
	->Args({100000, 100, 0})
	->Args({100000, 0, 500})
	->Iterations(1200)
	->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
