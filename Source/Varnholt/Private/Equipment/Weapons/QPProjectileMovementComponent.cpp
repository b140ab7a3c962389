#include "Equipment/Weapons/QPProjectileMovementComponent.h"

#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"

void UQPProjectileMovementComponent::SetUpdatedComponent(USceneComponent* component)
{
	Super::SetUpdatedComponent(component);
	if (component)
	{
		// Gravity is the same everywhere, so the physics volume does not matter.
		component->SetShouldUpdatePhysicsVolume(false);
	}
}

bool UQPProjectileMovementComponent::MoveUpdatedComponentImpl(
	const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult* outHit, ETeleportType teleport)
{
	if (!sweep || !UpdatedPrimitive)
	{
		return Super::MoveUpdatedComponentImpl(delta, newRotation, sweep, outHit, teleport);
	}
	FCollisionQueryParams params;
	FCollisionResponseParams response;
	InitCollisionParams(params, response);
	const FVector start = UpdatedComponent->GetComponentLocation();
	FHitResult ownHit;
	FHitResult& hit = outHit ? *outHit : ownHit;
	GetWorld()->SweepSingleByChannel(hit, start, start + delta, newRotation, UpdatedPrimitive->GetCollisionObjectType(),
		UpdatedPrimitive->GetCollisionShape(), params, response);
	if (hit.bStartPenetrating)
	{
		return Super::MoveUpdatedComponentImpl(delta, newRotation, sweep, outHit, teleport);
	}
	UpdatedComponent->SetWorldLocationAndRotation(
		hit.bBlockingHit ? hit.Location : start + delta, newRotation, false, nullptr, teleport);
	return true;
}

void UQPProjectileMovementComponent::SetHomingTargetLocation(const FVector& location)
{
	mHomingTargetLocation = location;
	mHasHomingTargetLocation = true;
}

FVector UQPProjectileMovementComponent::ComputeHomingAcceleration(const FVector& velocity, float deltaTime) const
{
	return Super::ComputeHomingAcceleration(velocity, deltaTime) * mHomingStrength;
}

FVector UQPProjectileMovementComponent::ComputeAcceleration(const FVector& velocity, float deltaTime) const
{
	FVector acceleration = Super::ComputeAcceleration(velocity, deltaTime);
	if (bIsHomingProjectile && mHasHomingTargetLocation && !HomingTargetComponent.IsValid())
	{
		const FVector way = mHomingTargetLocation - UpdatedComponent->GetComponentLocation();
		acceleration += way.GetSafeNormal() * HomingAccelerationMagnitude * mHomingStrength;
	}
	return acceleration;
}
