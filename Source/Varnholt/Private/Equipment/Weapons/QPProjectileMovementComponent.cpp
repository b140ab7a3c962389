#include "Equipment/Weapons/QPProjectileMovementComponent.h"

#include "Components/SceneComponent.h"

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
