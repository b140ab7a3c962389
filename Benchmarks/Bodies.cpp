// Moving bodies in a large factory: trucks that drive between buildings, and a heap of boxes that falls.

#include "BenchTown.h"
#include "ChaosWheeledVehicleMovementComponent.h"
#include "Components/BoxComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Misc/App.h"
#include "PhysicsEngine/PhysScene.h"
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

	/**
	 * Measures a server in real time after a pause of half a second, while thousands of boxes jump. "recovered_after_s" is the time until the
	 * frames are shorter than 100 ms; 0 if that does not happen. "speed" is the simulated time per real time.
	 */
	void RecoverFromPause(benchmark::State& state)
	{
		using FClock = std::chrono::steady_clock;
		constexpr double serverFrame = 1. / 30;
		constexpr double longestFrame = 0.5;
		constexpr double shortFrame = 0.1;
		FTestWorld world;
		SpawnBox(world, FVector(0, 0, -50), FVector(50000, 50000, 50), FRotator::ZeroRotator, TEXT("BlockAll"));
		TArray<UBoxComponent*> boxes;
		for (int32 i = 0; i < state.range(0); ++i)
		{
			const FVector place(i % 100 * 150 - 7500, i / 100 * 150 - 7500, 30);
			boxes.Add(SpawnBox(world, place, FVector(40, 30, 25), FRotator::ZeroRotator, TEXT("BlockAllDynamic")));
			boxes.Last()->SetSimulatePhysics(true);
		}
		double simulated = 0;
		world->GetPhysicsScene()->OnPhysSceneStep.AddLambda([&](FPhysScene*, float seconds) { simulated += seconds; });
		FProcessFacts::Get().RunsInRealTime = true;

		double frame = longestFrame;
		double played = 0;
		double worst = 0;
		double recoveredAfter = 0;
		int32 numJumps = 0;
		for (auto _ : state)
		{
			// Boxes that lie still for half a second would fall asleep.
			for (; numJumps < simulated * 3; ++numJumps)
			{
				for (UBoxComponent* const box : boxes)
				{
					box->SetPhysicsLinearVelocity(FVector(0, 0, 100));
				}
			}
			const FClock::time_point start = FClock::now();
			world.Step(float(frame));
			const double time = std::chrono::duration<double>(FClock::now() - start).count();
			worst = FMath::Max(worst, time);
			played += FMath::Max(time, serverFrame);
			frame = FMath::Clamp(time, serverFrame, longestFrame);
			recoveredAfter = frame > shortFrame ? 0 : recoveredAfter > 0 ? recoveredAfter : played;
		}
		FProcessFacts::Get().RunsInRealTime = false;
		state.counters["worst_ms"] = worst * 1000;
		state.counters["last_ms"] = frame * 1000;
		state.counters["recovered_after_s"] = recoveredAfter;
		state.counters["speed"] = simulated / played;
	}
}

BENCHMARK(DriveAndFall)
	->Args({100000, 100, 500})
	->Args({100000, 100, 0})
	->Args({100000, 0, 500})
	->Iterations(1200)
	->Unit(benchmark::kMillisecond);

BENCHMARK(RecoverFromPause)->Arg(1000)->Arg(3000)->Arg(10000)->Iterations(60)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
