#include "GameFramework/ProjectileMovementComponent.h"

#include "Components/PrimitiveComponent.h"
#include "GameFramework/Actor.h"

namespace
{
	/** Longest simulated step in seconds, so that the path does not depend on the frame rate. */
	constexpr float MaxTimeStep = 0.05f;
	/** Maximum number of steps per frame. Limits the time for projectiles that hit something again and again. */
	constexpr int32 MaxSteps = 16;
}

UProjectileMovementComponent::UProjectileMovementComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	// The default velocity points forward, so that it is enough to set InitialSpeed.
	Velocity = FVector::ForwardVector;
}

void UProjectileMovementComponent::InitializeComponent()
{
	Super::InitializeComponent();
	if (Velocity.IsZero())
	{
		return;
	}
	if (InitialSpeed > 0)
	{
		Velocity = Velocity.GetSafeNormal() * InitialSpeed;
	}
	if (UpdatedComponent)
	{
		if (bInitialVelocityInLocalSpace)
		{
			Velocity = UpdatedComponent->GetComponentQuat().RotateVector(Velocity);
		}
		if (bRotationFollowsVelocity)
		{
			UpdatedComponent->SetWorldRotation(Velocity.ToOrientationQuat());
		}
		UpdateComponentVelocity();
	}
}

void UProjectileMovementComponent::TickComponent(
	float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	if (HasStoppedSimulation() || !bSimulationEnabled || ShouldSkipUpdate(deltaTime))
	{
		return;
	}
	const AActor* const owner = GetOwner();
	float remaining = deltaTime;
	for (int32 step = 0; remaining > 1e-6f && step < MaxSteps; ++step)
	{
		// If MaxSteps is reached, the last step simulates all remaining time.
		const float time = step + 1 < MaxSteps ? FMath::Min(remaining, MaxTimeStep) : remaining;
		remaining -= time;

		const FVector after = ComputeVelocity(Velocity, time);
		// Uses the average velocity of the step, which is exact for constant acceleration.
		const FVector delta = (Velocity + after) * (0.5 * time);
		const FQuat rotation = bRotationFollowsVelocity && !Velocity.IsNearlyZero(0.01) ? Velocity.ToOrientationQuat()
																						: UpdatedComponent->GetComponentQuat();
		FHitResult hit(1.f);
		const FVector before = Velocity;
		SafeMoveUpdatedComponent(delta, rotation, bSweepCollision, hit);
		// The actor that was hit may have stopped or destroyed the projectile.
		if (!IsValid(owner) || owner->IsActorBeingDestroyed() || HasStoppedSimulation())
		{
			return;
		}
		if (!hit.bBlockingHit)
		{
			if (Velocity == before)
			{
				Velocity = after;
			}
			continue;
		}
		// Sets the velocity that the projectile had when it hit, unless other code has changed the velocity during the move.
		if (Velocity == before && hit.Time > 0)
		{
			Velocity = ComputeVelocity(Velocity, time * hit.Time);
		}
		HandleImpact(hit, time, delta);
		if (!IsValid(owner) || owner->IsActorBeingDestroyed() || HasStoppedSimulation())
		{
			return;
		}
		remaining += time * (1 - hit.Time);
	}
	UpdateComponentVelocity();
	GetOwner()->CheckStillInWorld();
}

float UProjectileMovementComponent::GetGravityZ() const
{
	return bSimulationEnabled ? Super::GetGravityZ() * ProjectileGravityScale : 0.f;
}

FVector UProjectileMovementComponent::LimitVelocity(FVector velocity) const
{
	const float limit = GetMaxSpeed();
	return ConstrainDirectionToPlane(limit > 0 ? velocity.GetClampedToMaxSize(limit) : velocity);
}

FVector UProjectileMovementComponent::ComputeHomingAcceleration(const FVector&, float) const
{
	const FVector toTarget = HomingTargetComponent->GetComponentLocation() - UpdatedComponent->GetComponentLocation();
	return toTarget.GetSafeNormal() * HomingAccelerationMagnitude;
}

FVector UProjectileMovementComponent::ComputeAcceleration(const FVector& velocity, float deltaTime) const
{
	FVector acceleration(0, 0, GetGravityZ());
	if (bIsHomingProjectile && HomingTargetComponent.IsValid())
	{
		acceleration += ComputeHomingAcceleration(velocity, deltaTime);
	}
	return acceleration;
}

FVector UProjectileMovementComponent::ComputeVelocity(FVector velocity, float deltaTime) const
{
	return LimitVelocity(velocity + ComputeAcceleration(velocity, deltaTime) * deltaTime);
}

void UProjectileMovementComponent::HandleImpact(const FHitResult& hit, float timeSlice, const FVector& moveDelta)
{
	if (!bShouldBounce)
	{
		StopSimulating(hit);
		return;
	}
	const FVector impactVelocity = Velocity;
	Velocity = ComputeBounceResult(hit, timeSlice, moveDelta);
	OnProjectileBounce.Broadcast(hit, impactVelocity);
	if (!HasStoppedSimulation() && Velocity.Size() < BounceVelocityStopSimulatingThreshold)
	{
		StopSimulating(hit);
	}
}

FVector UProjectileMovementComponent::ComputeBounceResult(const FHitResult& hit, float, const FVector&)
{
	const double into = Velocity | hit.Normal;
	if (into >= 0)
	{
		return Velocity;
	}
	const FVector along = Velocity - hit.Normal * into;
	return LimitVelocity(along * FMath::Clamp(1 - Friction, 0.f, 1.f) - hit.Normal * (into * FMath::Max(Bounciness, 0.f)));
}

void UProjectileMovementComponent::StopSimulating(const FHitResult& hit)
{
	Velocity = FVector::ZeroVector;
	UpdateComponentVelocity();
	SetUpdatedComponent(nullptr);
	OnProjectileStop.Broadcast(hit);
}
