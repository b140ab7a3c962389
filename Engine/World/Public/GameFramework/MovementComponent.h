#pragma once

#include "Components/ActorComponent.h"
#include "Engine/HitResult.h"
#include "MovementComponent.generated.h"

class APhysicsVolume;
class UPrimitiveComponent;
class USceneComponent;
struct FCollisionQueryParams;
struct FCollisionResponseParams;

/** Moves a scene component, by default the actor's root, and slides along obstacles. */
UCLASS(Abstract)
class ENGINE_API UMovementComponent : public UActorComponent
{
	GENERATED_BODY()

public:
	explicit UMovementComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Sets the component that is moved. Null disables this movement component until another one is set. */
	virtual void SetUpdatedComponent(USceneComponent* component);
	virtual bool ShouldSkipUpdate(float deltaTime) const;
	virtual APhysicsVolume* GetPhysicsVolume() const;
	bool IsInWater() const;
	UFUNCTION()
	virtual void PhysicsVolumeChanged(APhysicsVolume* newVolume) {}

	virtual float GetMaxSpeed() const { return 0.f; }
	virtual float GetGravityZ() const;
	virtual bool IsExceedingMaxSpeed(float maxSpeed) const;
	virtual void StopMovementImmediately();
	/** Copies the velocity to the moved component. */
	virtual void UpdateComponentVelocity();
	virtual void InitCollisionParams(FCollisionQueryParams& outParams, FCollisionResponseParams& outResponse) const;
	virtual bool OverlapTest(const FVector& location, const FQuat& rotation, ECollisionChannel channel,
		const struct FCollisionShape& shape, const AActor* ignoredActor) const;

	bool MoveUpdatedComponent(const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult* outHit = nullptr,
		ETeleportType teleport = ETeleportType::None)
	{
		return MoveUpdatedComponentImpl(delta, newRotation, sweep, outHit, teleport);
	}
	bool MoveUpdatedComponent(const FVector& delta, const FRotator& newRotation, bool sweep, FHitResult* outHit = nullptr,
		ETeleportType teleport = ETeleportType::None)
	{
		return MoveUpdatedComponentImpl(delta, newRotation.Quaternion(), sweep, outHit, teleport);
	}
	/** Moves the component. A component that overlaps another body at the start is first moved out of this body. */
	bool SafeMoveUpdatedComponent(const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult& outHit,
		ETeleportType teleport = ETeleportType::None);
	bool SafeMoveUpdatedComponent(const FVector& delta, const FRotator& newRotation, bool sweep, FHitResult& outHit,
		ETeleportType teleport = ETeleportType::None)
	{
		return SafeMoveUpdatedComponent(delta, newRotation.Quaternion(), sweep, outHit, teleport);
	}
	virtual FVector GetPenetrationAdjustment(const FHitResult& hit) const;
	bool ResolvePenetration(const FVector& adjustment, const FHitResult& hit, const FQuat& newRotation);
	virtual FVector ComputeSlideVector(const FVector& delta, float time, const FVector& normal, const FHitResult& hit) const;
	/** Moves the component along a surface that it has hit. Returns the fraction of `delta` by which the component was moved. */
	virtual float SlideAlongSurface(
		const FVector& delta, float time, const FVector& normal, FHitResult& hit, bool handleImpact = false);
	virtual void TwoWallAdjust(FVector& delta, const FHitResult& hit, const FVector& oldHitNormal) const;
	virtual void HandleImpact(const FHitResult& hit, float timeSlice = 0.f, const FVector& moveDelta = FVector::ZeroVector) {}

	FVector ConstrainDirectionToPlane(FVector direction) const;

	void OnRegister() override;
	void InitializeComponent() override;

	UPROPERTY(Transient)
	TObjectPtr<USceneComponent> UpdatedComponent;
	UPROPERTY(Transient)
	TObjectPtr<UPrimitiveComponent> UpdatedPrimitive;
	UPROPERTY()
	FVector Velocity = FVector::ZeroVector;
	UPROPERTY()
	uint8 bUpdateOnlyIfRendered : 1 = false;
	UPROPERTY()
	uint8 bAutoUpdateTickRegistration : 1 = true;
	UPROPERTY()
	uint8 bAutoRegisterUpdatedComponent : 1 = true;
	UPROPERTY()
	uint8 bConstrainToPlane : 1 = false;
	UPROPERTY()
	FVector PlaneConstraintNormal = FVector::ZeroVector;

protected:
	virtual bool MoveUpdatedComponentImpl(
		const FVector& delta, const FQuat& newRotation, bool sweep, FHitResult* outHit, ETeleportType teleport);
	virtual bool ResolvePenetrationImpl(const FVector& adjustment, const FHitResult& hit, const FQuat& newRotation);
};
