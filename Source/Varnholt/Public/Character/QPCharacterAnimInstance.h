#pragma once

#include "Animation/AnimInstance.h"
#include "Engine/EngineTypes.h"
#include "QPCharacterAnimInstance.generated.h"

class AQPCharacterBase;
class UCharacterMovementComponent;
class UCurveFloat;

/**
 * Base class of character animations. Computes the input values of the animation graph. The graph itself is an asset.
 *
 * All values are computed anew in each update. Directions are relative to the rotation of the body, angles are in degrees. Speeds are
 * horizontal, unless their comments say otherwise.
 */
UCLASS()
class VARNHOLT_API UQPCharacterAnimInstance : public UAnimInstance
{
	GENERATED_BODY()
public:
	void NativeUpdateAnimation(float deltaSeconds) override;

	UFUNCTION(BlueprintPure)
	FVector GetVelocity() const { return mVelocity; }
	UFUNCTION(BlueprintPure)
	float GetVelocityDirection() const { return mDirection; }
	UFUNCTION(BlueprintPure)
	AQPCharacterBase* GetCachedCharacter() const { return mCachedCharacter; }
	UFUNCTION(BlueprintPure)
	float GetAccelerationVectorLength() const { return mAccelerationVectorLength; }
	/** Returns the rotation that aligns the root bone with the floor. */
	UFUNCTION(BlueprintPure)
	FRotator GetDesiredWalkRotation() const;
	/** Returns the rotation that leans the body into a curve. */
	UFUNCTION(BlueprintPure)
	FRotator GetDesiredRunLeanRotation() const;

	// Called by the character on the server and all clients.

	UFUNCTION(BlueprintNativeEvent)
	void OnRadialDamageTaken();
	virtual void OnRadialDamageTaken_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void OnPointDamageTaken(const FVector& shootDirection);
	virtual void OnPointDamageTaken_Implementation(const FVector& shootDirection) {}
	UFUNCTION(BlueprintNativeEvent)
	void OnAnyDamageTaken();
	virtual void OnAnyDamageTaken_Implementation() {}

protected:
	/** Returns the velocity to which the animation of the legs is matched. */
	virtual FVector GetCharacterVelocity() const;

	UPROPERTY(BlueprintReadOnly)
	float mDirection = 0.f;
	/** Horizontal length of mAccelerationLocalNormalized, from 0 to 1. */
	UPROPERTY(BlueprintReadOnly)
	float mAccelerationVectorLength = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FVector mVelocity = FVector::ZeroVector;
	UPROPERTY(BlueprintReadOnly)
	FVector mVelocityLocalNormalized = FVector::ZeroVector;
	/** Direction in which the player, or the creature's AI, tries to move. */
	UPROPERTY(BlueprintReadOnly)
	FVector mAccelerationLocalNormalized = FVector::ZeroVector;
	UPROPERTY(BlueprintReadOnly)
	FTransform mActorTransform;
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPCharacterBase> mCachedCharacter;
	UPROPERTY(BlueprintReadOnly)
	TEnumAsByte<EMovementMode> mCachedMovementMode = MOVE_None;
	UPROPERTY(BlueprintReadOnly)
	TEnumAsByte<EMovementMode> mCachedDefaultWalkMode = MOVE_None;
	UPROPERTY(BlueprintReadOnly)
	float mSpeed = 0.f;
	UPROPERTY(BlueprintReadWrite)
	float mSpeedLastFrame = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float mSpeedZ = 0.f;
	UPROPERTY(BlueprintReadWrite)
	float mWalkRotation = 0.f;
	UPROPERTY(BlueprintReadOnly)
	bool mIsStandingStill = false;
	UPROPERTY(BlueprintReadWrite)
	bool mIsAccelerating = false;

	/** Smoothed turning speed of the body. */
	UPROPERTY(BlueprintReadOnly)
	float mYawDelta = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mYawRotationStrength = 7.f;
	UPROPERTY(EditDefaultsOnly)
	float mYawRotationInterpSpeed = 5.f;
	UPROPERTY(BlueprintReadOnly)
	FRotator mActorRotationLastTick = FRotator::ZeroRotator;

	UPROPERTY(BlueprintReadOnly)
	FRotator mRootRotation = FRotator::ZeroRotator;
	UPROPERTY(EditDefaultsOnly)
	float mRootRotationInterpSpeed = 5.f;

	UPROPERTY(BlueprintReadOnly)
	float mAimPitch = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mAimPitchInterpSpeed = 5.f;
	/** True to calculate mAimPitch from the control rotation and the body's rotation. False to use the replicated aim. */
	UPROPERTY(EditDefaultsOnly)
	bool mGetDeltaPitchRotation = false;

	// Turning in place: the feet stay until the body has turned too far away from them, and then follow.

	UPROPERTY(EditDefaultsOnly)
	bool mUseTurnInPlace = false;
	/** Angle between the body and the feet. */
	UPROPERTY(BlueprintReadOnly)
	float mAimYaw = 0.f;
	/** Speed with which mAimYaw returns to 0 while the character walks. */
	UPROPERTY(EditDefaultsOnly)
	float mAimYawInterpSpeed = 5.f;
	/** Angle in degrees by which the body can turn left or right before the feet follow. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mYawAimMaxValue = 45.f;
	/** When the feet turn, they turn left if mAimYaw is below this value, otherwise right. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mYawAimMinValue = 45.f;
	/** mTurnInPlaceRight is true during every turn. mTurnInPlaceLeft then tells whether the feet turn left. */
	UPROPERTY(BlueprintReadOnly)
	bool mTurnInPlaceLeft = false;
	UPROPERTY(BlueprintReadOnly)
	bool mTurnInPlaceRight = false;
	/** True for one update after a turn. */
	UPROPERTY(BlueprintReadOnly)
	bool mTurnInPlaceComplete = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAllowedToTurn = false;
	UPROPERTY(EditDefaultsOnly)
	float mTurnInPlaceDefaultTime = 0.8f;
	/** Curves for mAimYaw during a turn. Their input is the time since the turn started, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mTurnLeftCurve;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mTurnRightCurve;
	UPROPERTY(BlueprintReadOnly)
	FVector mActorRotationForwardVector = FVector::ZeroVector;
	/** Direction in which the feet point. mAimYaw is the angle between this direction and the body. */
	UPROPERTY(BlueprintReadOnly)
	FVector mActorRotationForwardVectorReference = FVector::ZeroVector;
	UPROPERTY(BlueprintReadOnly)
	bool mCanUpdateActorRotationReference = false;
	/** World time at which the feet started to turn, in seconds. */
	UPROPERTY(BlueprintReadOnly)
	float mAimYawReductionStartTime = 0.f;
	/** Seconds since the feet started to turn. */
	UPROPERTY(BlueprintReadOnly)
	float mAimYawReductionCurrentTime = 0.f;

	// Preparation of a landing: the legs are stretched before the character reaches the ground.

	UPROPERTY(EditDefaultsOnly)
	bool mUsePreLand = false;
	UPROPERTY(BlueprintReadOnly)
	bool mPreLand = false;
	/** Time in seconds. The search for the ground reaches as far as the character moves in this time. */
	UPROPERTY(EditDefaultsOnly)
	float mPreLandVelocityMultiplier = 5.f;
	UPROPERTY(EditDefaultsOnly)
	TArray<TEnumAsByte<ECollisionChannel>> mPreLandCollisionChannels = {ECC_WorldStatic};

private:
	void UpdateMovement(const UCharacterMovementComponent& movement);
	void UpdateAim(float deltaSeconds);
	void UpdateTurnInPlace(float deltaSeconds);
	void StartTurnInPlace();
	void UpdatePreLand(const UCharacterMovementComponent& movement);

	/** Seconds until the turn ends. */
	float mTurnInPlaceTimer = 0.f;
	/** Same as mAimYawReductionStartTime, but exact in worlds that have run for weeks. */
	double mTurnStartTime = 0.;
};
