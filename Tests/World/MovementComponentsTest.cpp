#include "Components/BoxComponent.h"
#include "Components/SphereComponent.h"
#include "GameFramework/DefaultPawn.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/ProjectileMovementComponent.h"
#include "GameFramework/RotatingMovementComponent.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	struct FMovers : testing::Test
	{
		FTestWorld World;

		template <typename T>
		T* SpawnShape(const FVector& location, TFunctionRef<void(T&)> setUp)
		{
			AActor* const actor = World.Spawn<AActor>();
			T* const shape = NewObject<T>(actor);
			setUp(*shape);
			shape->SetCollisionProfileName(TEXT("BlockAllDynamic"));
			shape->SetWorldLocation(location);
			actor->SetRootComponent(shape);
			shape->RegisterComponent();
			return shape;
		}
		UProjectileMovementComponent* Throw(
			const FVector& from, const FVector& velocity,
			TFunctionRef<void(UProjectileMovementComponent&)> setUp = [](UProjectileMovementComponent&) {})
		{
			USphereComponent* const ball =
				SpawnShape<USphereComponent>(from, [](USphereComponent& sphere) { sphere.InitSphereRadius(10); });
			UProjectileMovementComponent* const flight = NewObject<UProjectileMovementComponent>(ball->GetOwner());
			flight->Velocity = velocity;
			setUp(*flight);
			flight->RegisterComponent();
			return flight;
		}
	};
}

TEST_F(FMovers, ProjectilesFlyTheSameArcAtAnyFrameRate)
{
	SpawnShape<UBoxComponent>(FVector(0, 0, -50), [](UBoxComponent& box) { box.InitBoxExtent(FVector(10000, 10000, 50)); });
	for (const float delta : {1.f / 10, 1.f / 60, 1.f / 200})
	{
		SCOPED_TRACE(testing::Message() << "frames of " << delta);
		UProjectileMovementComponent* const flight = Throw(FVector(0, 0, 10), FVector(500, 0, 980));
		AActor* const ball = flight->GetOwner();
		World.Step(delta, FMath::RoundToInt(1 / delta));
		EXPECT_TRUE(ball->GetActorLocation().Equals(FVector(500, 0, 500), 0.1)) << ball->GetActorLocation().Z;
		// The flight takes two seconds, and ends at the impact.
		EXPECT_TRUE(World.StepUntil([&] { return flight->HasStoppedSimulation(); }, 2, delta));
		EXPECT_NEAR(ball->GetActorLocation().X, 1000, 1);
		EXPECT_TRUE(ball->GetVelocity().IsZero());
		ball->Destroy();
	}
}

TEST_F(FMovers, ProjectilesBounceAndHomeInOnTargets)
{
	UBoxComponent* const wall =
		SpawnShape<UBoxComponent>(FVector(510, 0, 0), [](UBoxComponent& box) { box.InitBoxExtent(FVector(10, 1000, 1000)); });
	const UProjectileMovementComponent* const ball = Throw(FVector::ZeroVector, FVector(1000, 1000, 0),
		[](UProjectileMovementComponent& flight)
		{
			flight.ProjectileGravityScale = 0;
			flight.bShouldBounce = true;
			flight.Bounciness = 0.5f;
			flight.Friction = 0;
		});
	World.Step(1.f / 60, 60);
	EXPECT_TRUE(ball->Velocity.Equals(FVector(-500, 1000, 0), 1)) << ball->Velocity.X;

	const UProjectileMovementComponent* const missile = Throw(FVector(-3000, 0, 0), FVector(0, 1, 0),
		[&](UProjectileMovementComponent& flight)
		{
			flight.InitialSpeed = 1000;
			flight.MaxSpeed = 1500;
			flight.ProjectileGravityScale = 0;
			flight.bIsHomingProjectile = true;
			flight.HomingTargetComponent = wall;
			flight.HomingAccelerationMagnitude = 5000;
		});
	EXPECT_TRUE(World.StepUntil(
		[&]
		{
			EXPECT_LT(missile->Velocity.Size(), 1501);
			return missile->HasStoppedSimulation();
		}));
	EXPECT_NEAR(missile->GetOwner()->GetActorLocation().X, 490, 1);
}

TEST_F(FMovers, RotatingMovementRunsOnlyWhileActive)
{
	const UBoxComponent* const fan = SpawnShape<UBoxComponent>(FVector::ZeroVector, [](UBoxComponent&) {});
	URotatingMovementComponent* const motor = NewObject<URotatingMovementComponent>(fan->GetOwner());
	motor->RotationRate = FRotator(0, 90, 0);
	motor->PivotTranslation = FVector(100, 0, 0);
	motor->RegisterComponent();
	World.Step(1.f / 50, 50);
	EXPECT_NEAR(fan->GetComponentRotation().Yaw, 90, 0.01);
	EXPECT_TRUE(fan->GetComponentLocation().Equals(FVector(100, -100, 0), 0.01));
	motor->Deactivate();
	World.Step(1.f / 50, 50);
	EXPECT_NEAR(fan->GetComponentRotation().Yaw, 90, 0.01);
}

TEST(FloatingPawns, FlyWhereTheInputPointsAndStop)
{
	FTestWorld::FOptions options;
	options.GameMode = AGameModeBase::StaticClass();
	FTestWorld world(options);
	const FTestPlayer player(world);
	APawn* const pawn = player->GetPawn();
	ASSERT_TRUE(pawn && pawn->IsA<ADefaultPawn>());
	const FVector start = pawn->GetActorLocation();
	const auto fly = [&](const FVector& input, int32 frames)
	{
		for (; frames > 0; --frames)
		{
			pawn->AddMovementInput(input);
			world.Step(1.f / 60);
		}
	};
	fly(FVector(0, 0, 1), 60);
	EXPECT_TRUE(pawn->GetVelocity().Equals(FVector(0, 0, 1200), 1));
	fly(FVector(0.5, 0, 0), 60);
	EXPECT_TRUE(pawn->GetVelocity().Equals(FVector(600, 0, 0), 10)) << pawn->GetVelocity().X << " " << pawn->GetVelocity().Z;
	fly(FVector::ZeroVector, 30);
	EXPECT_TRUE(pawn->GetVelocity().IsZero());
	EXPECT_GT(pawn->GetActorLocation().Z, start.Z + 900);
}
