#pragma once

#include "GameFramework/ProjectileMovementComponent.h"
#include "QPProjectileMovementComponent.generated.h"

/**
 * Moves a projectile, optionally towards an actor or a location. The projectile stops at blocking hits and ignores overlaps.
 *
 * Thousands of projectiles may fly at the same time. Therefore each step makes little more than one collision sweep.
 */
UCLASS()
class VARNHOLT_API UQPProjectileMovementComponent : public UProjectileMovementComponent
{
	GENERATED_BODY()
public:
	void SetUpdatedComponent(USceneComponent* component) override;

	/** Sets the location to which the projectile flies. Only used if there is no target component. */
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
