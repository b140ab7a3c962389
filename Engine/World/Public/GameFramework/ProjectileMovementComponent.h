#pragma once

#include "GameFramework/MovementComponent.h"
#include "ProjectileMovementComponent.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnProjectileBounceDelegate, const FHitResult&, ImpactResult, const FVector&, ImpactVelocity);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnProjectileStopDelegate, const FHitResult&, ImpactResult);

/** Moves a projectile, with gravity and optional homing. When it hits something, it bounces or stops. */
UCLASS()
class ENGINE_API UProjectileMovementComponent : public UMovementComponent
{
	GENERATED_BODY()

public:
	explicit UProjectileMovementComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void InitializeComponent() override;
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;
	float GetMaxSpeed() const override { return MaxSpeed; }
	float GetGravityZ() const override;
	bool HasStoppedSimulation() const { return UpdatedComponent == nullptr; }
	virtual void StopSimulating(const FHitResult& hit);
	FVector LimitVelocity(FVector velocity) const;

	/** Speed at the start, in cm per second. 0 means that the length of Velocity is used. */
	UPROPERTY()
	float InitialSpeed = 0.f;
	/** Maximum speed, in cm per second. 0 means no limit. */
	UPROPERTY()
	float MaxSpeed = 0.f;
	UPROPERTY()
	float ProjectileGravityScale = 1.f;
	UPROPERTY()
	float Bounciness = 0.6f;
	UPROPERTY()
	float Friction = 0.2f;
	UPROPERTY()
	float BounceVelocityStopSimulatingThreshold = 5.f;
	UPROPERTY()
	float HomingAccelerationMagnitude = 0.f;
	UPROPERTY()
	TWeakObjectPtr<USceneComponent> HomingTargetComponent;
	UPROPERTY()
	uint8 bRotationFollowsVelocity : 1 = false;
	UPROPERTY()
	uint8 bShouldBounce : 1 = false;
	UPROPERTY()
	uint8 bInitialVelocityInLocalSpace : 1 = true;
	UPROPERTY()
	uint8 bIsHomingProjectile : 1 = false;
	UPROPERTY()
	uint8 bSimulationEnabled : 1 = true;
	UPROPERTY()
	uint8 bSweepCollision : 1 = true;
	UPROPERTY(BlueprintAssignable)
	FOnProjectileBounceDelegate OnProjectileBounce;
	UPROPERTY(BlueprintAssignable)
	FOnProjectileStopDelegate OnProjectileStop;

protected:
	virtual FVector ComputeHomingAcceleration(const FVector& velocity, float deltaTime) const;
	virtual FVector ComputeAcceleration(const FVector& velocity, float deltaTime) const;
	FVector ComputeVelocity(FVector velocity, float deltaTime) const;
	void HandleImpact(const FHitResult& hit, float timeSlice, const FVector& moveDelta) override;
	virtual FVector ComputeBounceResult(const FHitResult& hit, float timeSlice, const FVector& moveDelta);
};
