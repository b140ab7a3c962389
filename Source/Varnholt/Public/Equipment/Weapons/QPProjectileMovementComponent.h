#pragma once

#include "GameFramework/ProjectileMovementComponent.h"
#include "QPProjectileMovementComponent.generated.h"

/**
 * Flies, and turns to a target that may be a mere place.
 *
 * Thousands may fly at once, so each step is one sweep and hardly more: it stops at what blocks it, and touches nothing else on its way.
 */
UCLASS()
class VARNHOLT_API UQPProjectileMovementComponent : public UProjectileMovementComponent
{
	GENERATED_BODY()
public:
	void SetUpdatedComponent(USceneComponent* component) override;

	/** Counts while it has no target that it could follow. */
	void SetHomingTargetLocation(const FVector& location);
	bool HasHomingTargetLocation() const { return mHasHomingTargetLocation; }
	/** In multiples of its homing acceleration. */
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
