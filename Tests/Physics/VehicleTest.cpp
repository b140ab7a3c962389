#include "ChaosWheeledVehicleMovementComponent.h"
#include "Components/BoxComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/NetConnection.h"
#include "GameFramework/PlayerController.h"
#include "NetBench.h"
#include "TestTruck.h"
#include "TestWorld.h"
#include "WheeledVehiclePawn.h"

#include <gtest/gtest.h>

namespace
{
	AActor* SpawnBox(
		UWorld* world, const FVector& location, const FVector& extent, const FRotator& rotation = FRotator::ZeroRotator)
	{
		AActor* const actor = world->SpawnActor<AActor>(location, rotation);
		UBoxComponent* const box = NewObject<UBoxComponent>(actor);
		box->InitBoxExtent(extent);
		box->SetCollisionProfileName(TEXT("BlockAll"));
		box->SetWorldLocationAndRotation(location, rotation);
		actor->SetRootComponent(box);
		box->RegisterComponent();
		return actor;
	}

	/** A truck without a driver. The test controls it. */
	struct FTruck
	{
		FTestWorld& World;
		AWheeledVehiclePawn* Pawn;
		UChaosWheeledVehicleMovementComponent* Movement;
		float FrameTime = 1.f / 60;

		FTruck(FTestWorld& world, const FVector& location, const FRotator& rotation = FRotator::ZeroRotator)
			: World(world)
			, Pawn(world->SpawnActor<AWheeledVehiclePawn>(GetTestTruckClass(), location, rotation))
			, Movement(CastChecked<UChaosWheeledVehicleMovementComponent>(Pawn->GetVehicleMovementComponent()))
		{
			Movement->bRequiresControllerForInputs = false;
		}
		void Drive(float seconds, float throttle, float brake = 0, float steering = 0)
		{
			Movement->SetThrottleInput(throttle);
			Movement->SetBrakeInput(brake);
			Movement->SetSteeringInput(steering);
			World.Step(FrameTime, FMath::RoundToInt(seconds / FrameTime));
		}
		FVector GetLocation() const { return Pawn->GetActorLocation(); }
		int32 CountWheelsOnGround() const
		{
			int32 count = 0;
			for (int32 i = 0; i < Movement->GetNumWheels(); ++i)
			{
				count += Movement->GetWheelState(i).bInContact ? 1 : 0;
			}
			return count;
		}
		bool StandsUpright() const { return CountWheelsOnGround() == 4 && Pawn->GetActorUpVector().Z > 0.99; }
	};
}

TEST(Vehicles, ATruckDrivesAlikeAtEveryFrameRateAndEverywhere)
{
	struct FCase
	{
		float FramesPerSecond;
		double Origin;
		/** One frame takes a second. Nearly all of that time is dropped. */
		bool HasHitch;
	};
	TArray<FVector> expected;
	for (const FCase& each :
		{FCase{60, 0, false}, {15, 0, false}, {30, 0, false}, {120, 0, false}, {60, 2e6, false}, {60, 0, true}})
	{
		SCOPED_TRACE(testing::Message() << each.FramesPerSecond << " frames a second at " << each.Origin << " " << each.HasHitch);
		FTestWorld world;
		const FVector origin(each.Origin, -each.Origin, 0);
		SpawnBox(world, origin - FVector(0, 0, 50), FVector(50000, 50000, 50));
		FTruck truck(world, origin + FVector(0, 0, 30));
		truck.FrameTime = 1 / each.FramesPerSecond;
		TArray<FVector> places;
		const auto note = [&]
		{
			places.Add(truck.GetLocation() - origin);
			EXPECT_TRUE(truck.StandsUpright());
		};

		truck.Drive(2, 0);
		note();
		EXPECT_TRUE(truck.Movement->IsSleeping());
		EXPECT_TRUE(places[0].Equals(FVector(0, 0, 2.6), 0.2)) << places[0].ToString();
		truck.Drive(4, 1);
		if (each.HasHitch)
		{
			world.Step(1);
			truck.Drive(1, 1);
			EXPECT_TRUE(truck.StandsUpright());
			continue;
		}
		note();
		// 900 Nm in first gear, as force at the rims of the wheels minus the rolling resistance. The throttle needs a moment to react.
		constexpr double Acceleration = 900 * 2.85 * 3.08 / 0.45 / 5000 * 100 - 0.015 * 980;
		EXPECT_NEAR(truck.Movement->GetForwardSpeed(), Acceleration * 3.8, 50);
		truck.Drive(2, 1, 0, 1);
		note();
		EXPECT_GT(places[2].Y, 200) << "to the right";
		truck.Drive(1, 0, 1);
		note();
		EXPECT_LT(truck.Movement->GetForwardSpeed(), 900);
		truck.Drive(4, 0, 1);
		note();
		EXPECT_LT(truck.Movement->GetForwardSpeed(), -500) << "reverses when it stands";

		if (expected.IsEmpty())
		{
			expected = places;
		}
		for (int32 i = 0; i < places.Num(); ++i)
		{
			EXPECT_LT(FVector::Dist(places[i], expected[i]), each.Origin != 0 ? 1 : 60)
				<< i << " " << places[i].ToString() << " " << expected[i].ToString();
		}
	}
}

TEST(Vehicles, ATruckFliesOffARampAndLandsOnItsWheels)
{
	struct FCase
	{
		float FramesPerSecond;
		double Origin;
		/** One frame takes a second while the truck is in the air. */
		bool HasHitch;
	};
	for (const FCase& each : {FCase{15, 0, false}, {30, 0, true}, {60, 2e6, false}, {120, 0, false}})
	{
		const float framesPerSecond = each.FramesPerSecond;
		SCOPED_TRACE(testing::Message() << framesPerSecond << " frames a second at " << each.Origin << " " << each.HasHitch);
		FTestWorld world;
		const FVector origin(each.Origin, -each.Origin, 0);
		SpawnBox(world, origin - FVector(0, 0, 50), FVector(50000, 50000, 50));
		SpawnBox(world, origin + FVector(5000, 0, 0), FVector(1000, 400, 20), FRotator(15, 0, 0));
		FTruck truck(world, origin + FVector(0, 0, 5));
		truck.FrameTime = 1 / framesPerSecond;
		truck.Drive(1, 1);
		int32 framesInAir = 0;
		double highest = 0;
		double lowest = 0;
		for (int32 frame = 0; frame < 9 * framesPerSecond; ++frame)
		{
			truck.Drive(truck.FrameTime, 1);
			framesInAir += truck.CountWheelsOnGround() == 0 ? 1 : 0;
			if (each.HasHitch && framesInAir == 10)
			{
				world.Step(1);
			}
			highest = FMath::Max(highest, truck.GetLocation().Z);
			lowest = FMath::Min(lowest, truck.GetLocation().Z);
		}
		EXPECT_GT(framesInAir, framesPerSecond / 2);
		EXPECT_GT(highest, 250);
		EXPECT_LT(highest, 600);
		EXPECT_GT(lowest, -25) << "the springs give 15";
		EXPECT_TRUE(truck.StandsUpright());
		EXPECT_GT(truck.GetLocation().X - origin.X, 8000);
	}
}

TEST(Vehicles, ATruckPushesSleepingCrates)
{
	for (const float throttle : {0.15f, 1.f})
	{
		FTestWorld world;
		SpawnBox(world, FVector(0, 0, -50), FVector(50000, 50000, 50));
		FTruck truck(world, FVector(0, 0, 5));
		UPrimitiveComponent* const crate =
			CastChecked<UPrimitiveComponent>(SpawnBox(world, FVector(320, 0, 50), FVector(50))->GetRootComponent());
		crate->SetMassOverrideInKg(NAME_None, 50);
		crate->SetSimulatePhysics(true);
		truck.Drive(2, 0);
		truck.Drive(4, throttle);
		EXPECT_GT(crate->GetComponentLocation().X, 500);
		EXPECT_GT(crate->GetComponentLocation().X, truck.GetLocation().X + 290);
	}
}

TEST(Vehicles, AParkedTruckStaysUntilItsGroundGoes)
{
	FTestWorld world;
	SpawnBox(world, FVector(0, 0, -1050), FVector(5000, 5000, 50));
	AActor* const slope = SpawnBox(world, FVector::ZeroVector, FVector(2000, 2000, 50), FRotator(12, 0, 0));
	// The truck is so heavy that it would rest on the bodies of its wheels if these had collision.
	FTruck truck(world, FVector(0, 0, 70), FRotator(12, 0, 0));
	truck.Movement->Mass = 8000;
	truck.Movement->SetHandbrakeInput(true);
	truck.Movement->SleepThreshold = 0;
	truck.Drive(2, 0);
	const FVector parked = truck.GetLocation();
	EXPECT_NEAR(slope->GetActorTransform().InverseTransformPosition(parked).Z, 50 - 4.6, 1);
	truck.Drive(10, 0);
	EXPECT_LT(FVector::Dist(truck.GetLocation(), parked), 0.1);
	EXPECT_FALSE(truck.Movement->IsSleeping());

	truck.Movement->SleepThreshold = 10;
	truck.Drive(1, 0);
	EXPECT_TRUE(truck.Movement->IsSleeping());
	slope->Destroy();
	truck.Drive(3, 0);
	EXPECT_TRUE(truck.StandsUpright());
	EXPECT_NEAR(truck.GetLocation().Z, -1000, 10);
}

TEST(Vehicles, ATruckThatHangsOverAnEdgeSleepsToo)
{
	FTestWorld world;
	SpawnBox(world, FVector(0, 0, -1050), FVector(5000, 5000, 50));
	AActor* const ledge = SpawnBox(world, FVector(-1900, 0, -50), FVector(2000, 2000, 50));
	FTruck truck(world, FVector(0, 0, 5));
	truck.Drive(6, 0);
	EXPECT_EQ(truck.CountWheelsOnGround(), 2);
	EXPECT_TRUE(truck.Movement->IsSleeping());
	ledge->Destroy();
	truck.Drive(3, 0);
	EXPECT_LT(truck.GetLocation().Z, -800);
}

/** In shallow water, a force that acts against the weight is added in every frame. */
TEST(Vehicles, ATruckIsNotThrownByForcesFromWhileItSlept)
{
	FTestWorld world;
	SpawnBox(world, FVector(0, 0, -50), FVector(50000, 50000, 50));
	FTruck truck(world, FVector(0, 0, 5));
	truck.Drive(2, 0);
	for (int32 frame = 0; frame < 300; ++frame)
	{
		truck.Pawn->GetMesh()->AddForce(FVector(0, 0, 490), NAME_None, true);
		world.Step();
	}
	EXPECT_TRUE(truck.Movement->IsSleeping());
	truck.Pawn->GetMesh()->SetPhysicsLinearVelocity(FVector(300, 0, 0));
	truck.Drive(0.5f, 0);
	EXPECT_LT(truck.GetLocation().Z, 10);
}

TEST(Vehicles, ATruckDrivesOnAfterTeleportsAndResets)
{
	FTestWorld world;
	SpawnBox(world, FVector(0, 0, -50), FVector(50000, 50000, 50));
	FTruck truck(world, FVector(0, 0, 5));
	USkeletalMeshComponent* const mesh = truck.Pawn->GetMesh();
	truck.Drive(1, 0);

	// After it was placed by code in every frame, the truck rolls on from its last place.
	for (int32 frame = 0; frame < 60; ++frame)
	{
		truck.Pawn->SetActorLocation(
			FVector(frame * 10, 0, truck.GetLocation().Z), false, nullptr, ETeleportType::TeleportPhysics);
		mesh->SetPhysicsLinearVelocity(FVector(600, 0, 0));
		truck.Drive(truck.FrameTime, 0);
	}
	truck.Drive(1, 0);
	EXPECT_GT(truck.GetLocation().X, 1000);
	EXPECT_TRUE(truck.StandsUpright());

	// A saved state of the truck can be restored.
	TArray<TPair<FName, FRigidBodyState>> states;
	for (const FBodyInstance* const body : mesh->Bodies)
	{
		mesh->GetRigidBodyState(states.Emplace_GetRef(body->BoneName, FRigidBodyState()).Value, body->BoneName);
	}
	const FVector saved = truck.GetLocation();
	truck.Drive(2, 1);
	for (TPair<FName, FRigidBodyState>& state : states)
	{
		mesh->SetRigidBodyReplicatedTarget(state.Value, state.Key);
	}
	truck.Drive(truck.FrameTime, 0);
	EXPECT_LT(FVector::Dist(truck.GetLocation(), saved), 20);

	// The simulation is turned off, the truck is moved, and the simulation starts again.
	truck.Movement->StopMovementImmediately();
	truck.Movement->SetUpdatedComponent(nullptr);
	truck.Movement->SetActive(false);
	mesh->SetSimulatePhysics(false);
	truck.Drive(1, 1);
	EXPECT_EQ(truck.Movement->GetNumWheels(), 0);
	truck.Pawn->SetActorLocation(FVector(20000, 0, 5));
	mesh->SetSimulatePhysics(true);
	truck.Movement->SetUpdatedComponent(mesh);
	truck.Movement->RecreatePhysicsState();
	truck.Drive(2, 1);
	EXPECT_TRUE(truck.StandsUpright());
	EXPECT_GT(truck.GetLocation().X, 20300);

	// After a reset, for example in deep water, the engine still drives the wheels.
	truck.Movement->ResetVehicle();
	const double resetAt = truck.GetLocation().X;
	truck.Drive(3, 1);
	EXPECT_GT(truck.GetLocation().X, resetAt + 300);
}

TEST(Vehicles, DriverInputReachesServerAndOtherClients)
{
	FNetBench bench;
	FNetMachine& driver = bench.AddClient();
	FNetMachine& friendly = bench.AddClient();
	for (UWorld* const world : {bench.Server.GetWorld(), driver.GetWorld(), friendly.GetWorld()})
	{
		SpawnBox(world, FVector(0, 0, -50), FVector(50000, 50000, 50));
	}
	AWheeledVehiclePawn* const truck =
		bench.Server->SpawnActor<AWheeledVehiclePawn>(GetTestTruckClass(), FVector(1000, 0, 10), FRotator::ZeroRotator);
	truck->SetReplicates(true);
	ASSERT_TRUE(bench.StepUntil([&] { return bench.FindCopy(driver, truck) && bench.FindCopy(friendly, truck); }));
	bench.GetConnection(driver)->PlayerController->Possess(truck);
	AWheeledVehiclePawn* const drivers = bench.FindCopy(driver, truck);
	ASSERT_TRUE(bench.StepUntil([&] { return drivers->GetController() != nullptr; }));

	drivers->GetVehicleMovementComponent()->SetThrottleInput(1);
	bench.Step(32 * 4);
	for (const AWheeledVehiclePawn* const each : {drivers, truck, bench.FindCopy(friendly, truck)})
	{
		EXPECT_GT(each->GetVehicleMovementComponent()->GetForwardSpeed(), 700);
		EXPECT_EQ(each->GetVehicleMovementComponent()->GetCurrentGear(), 1);
	}
}
