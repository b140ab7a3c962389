#pragma once

#include "GameFramework/ProjectileMovementComponent.h"
#include "QPProjectileMovementComponent.generated.h"

/**
 * Moves a projectile, optionally towards an actor or a location.
 *
 * Thousands of projectiles may fly at once, so each step is little more than one sweep. It stops at blocking hits and ignores overlaps.
 */
UCLASS()
class VARNHOLT_API UQPProjectileMovementComponent : public UProjectileMovementComponent
{
	GENERATED_BODY()
public:
	void SetUpdatedComponent(USceneComponent* component) override;

	/** Only used if there is no target component. */
	void SetHomingTargetLocation(const FVector& location);
	bool HasHomingTargetLocation() const { return mHasHomingTargetLocation; }
	/** Factor for the homing acceleration. */
	void SetHomingStrength(float strength) { mHomingStrength = strength; }

protected:
	FVector ComputeHomingAcceleration(const FVector& velocity, float deltaTime) const override;
	FVector ComputeAcceleration(const FVector& velocity, float deltaTime) const override;
	bool MoveUpdatedComponentImpl(
		const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult* outHit, ETeleportType teleport) override;

private:
	FVector mHomingTargetLocation = FVector::ZeroVector;
	bool mHasHomingTargetLocation = false;
	float mHomingStrength = 1.f;
};
