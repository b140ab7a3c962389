#pragma once

#include "Animation/AnimInstance.h"
#include "Engine/EngineTypes.h"
#include "QPCharacterAnimInstance.generated.h"

class AQPCharacterBase;
class UCharacterMovementComponent;
class UCurveFloat;

/**
 * What the animation of somebody alive knows of the body: how it moves, where it looks, how the ground below it lies.
 *
 * The graph of the animation, which is content, blends by these values. They are made anew with each update and kept nowhere else.
 * Directions are in the body's own frame, angles in degrees; speeds leave out the vertical part unless they say so.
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
	/** Lays the root bone onto the floor. */
	UFUNCTION(BlueprintPure)
	FRotator GetDesiredWalkRotation() const;
	/** Into the curve. */
	UFUNCTION(BlueprintPure)
	FRotator GetDesiredRunLeanRotation() const;

	// The character says so on every machine.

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
	/** What the legs should show. */
	virtual FVector GetCharacterVelocity() const;

	UPROPERTY(BlueprintReadOnly)
	float mDirection = 0.f;
	/** 0 to 1. */
	UPROPERTY(BlueprintReadOnly)
	float mAccelerationVectorLength = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FVector mVelocity = FVector::ZeroVector;
	UPROPERTY(BlueprintReadOnly)
	FVector mVelocityLocalNormalized = FVector::ZeroVector;
	/** Where the player, or the creature's mind, wants to go. */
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

	/** How fast the body turns. */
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
	/** Against the body, and not as others are told of it. */
	UPROPERTY(EditDefaultsOnly)
	bool mGetDeltaPitchRotation = false;

	// Turning in place: the feet stay where they are until the body has turned too far from them, and then follow.

	UPROPERTY(EditDefaultsOnly)
	bool mUseTurnInPlace = false;
	/** How far the body has turned away from the feet. */
	UPROPERTY(BlueprintReadOnly)
	float mAimYaw = 0.f;
	/** How fast that goes once somebody walks. */
	UPROPERTY(EditDefaultsOnly)
	float mAimYawInterpSpeed = 5.f;
	/** Beyond this the feet follow... */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mYawAimMaxValue = 45.f;
	/** ...to the left below this, else to the right. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mYawAimMinValue = 45.f;
	/** Only beside mTurnInPlaceRight, which tells of every turn. */
	UPROPERTY(BlueprintReadOnly)
	bool mTurnInPlaceLeft = false;
	UPROPERTY(BlueprintReadOnly)
	bool mTurnInPlaceRight = false;
	/** In one update, after a turn. */
	UPROPERTY(BlueprintReadOnly)
	bool mTurnInPlaceComplete = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAllowedToTurn = false;
	UPROPERTY(EditDefaultsOnly)
	float mTurnInPlaceDefaultTime = 0.8f;
	/** mAimYaw over the seconds of a turn. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mTurnLeftCurve;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mTurnRightCurve;
	UPROPERTY(BlueprintReadOnly)
	FVector mActorRotationForwardVector = FVector::ZeroVector;
	/** Where the feet point. */
	UPROPERTY(BlueprintReadOnly)
	FVector mActorRotationForwardVectorReference = FVector::ZeroVector;
	UPROPERTY(BlueprintReadOnly)
	bool mCanUpdateActorRotationReference = false;
	/** Seconds of the world. */
	UPROPERTY(BlueprintReadOnly)
	float mAimYawReductionStartTime = 0.f;
	/** Seconds since then. */
	UPROPERTY(BlueprintReadOnly)
	float mAimYawReductionCurrentTime = 0.f;

	// Legs are stretched for the ground before it is there.

	UPROPERTY(EditDefaultsOnly)
	bool mUsePreLand = false;
	UPROPERTY(BlueprintReadOnly)
	bool mPreLand = false;
	/** Seconds of the way ahead. */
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

	/** Seconds that are left of the turn. */
	float mTurnInPlaceTimer = 0.f;
};
