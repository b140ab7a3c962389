#pragma once

#include "GameFramework/CharacterMovementComponent.h"
#include "QPCharacterMovementComponent.generated.h"

class UCurveFloat;

/**
 * How players move: they sprint, slide when they crouch while sprinting, and jump further out of a slide.
 *
 * The machine that controls the player decides before each step whether it sprints and slides, and the server hears it with the
 * move. All that a step depends on, and that outlives it, is kept in the saved moves (QPCharacterMovementPrediction.cpp): so both
 * machines come to the same place, however the line is.
 */
UCLASS()
class VARNHOLT_API UQPCharacterMovementComponent : public UCharacterMovementComponent
{
	GENERATED_BODY()
public:
	UQPCharacterMovementComponent();

	/** Automatic release: standing still ends it. */
	void SetWantsToSprintAndHoldSprint(bool wantsToSprint, bool holdSprint, bool autoRelease);
	void ToggleWantsToSprintAndSetAutoRelease(bool holdSprint, bool autoRelease);
	bool GetWantsToSprint() const { return mWantsToSprint; }
	bool GetIsSprinting() const { return mIsSprinting; }
	bool WantsToSlide() const { return mWantsToSprint && bWantsToCrouch; }
	/** On every machine. */
	bool IsSliding() const { return mIsSliding; }
	/** The slide is over, but there is no room yet to get up from it. */
	bool IsTryingToUnslide() const { return mIsLow && !mIsSliding; }
	/** For those who only watch the player. */
	void SetReplicatedIsSliding(bool isSliding) { mIsSliding = isSliding; }
	/** The jump comes out of a slide. */
	bool IsBoostJump() const { return mIsSliding || mTimeSinceSlide <= mBoostJumpTimeWindow; }
	float GetBoostJumpVelocityMultiplier() const { return mBoostJumpVelocityMultiplier; }
	/** The player holds the key, which lets a flying one rise. */
	void SetIsPressingJump(bool isPressing) { mIsPressingJump = isPressing; }

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;
	void ControlledCharacterMove(const FVector& inputVector, float deltaSeconds) override;
	void OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode) override;
	void OnMovementUpdated(float deltaSeconds, const FVector& oldLocation, const FVector& oldVelocity) override;
	void CalcVelocity(float deltaTime, float friction, bool fluid, float brakingDeceleration) override;
	/** Also while crouching. */
	bool CanAttemptJump() const override { return MovementState.bCanJump && (IsMovingOnGround() || IsFalling()); }
	float GetMaxSpeed() const override;
	float GetMaxJumpZVelocity() const override;
	float ImmersionDepth() const override { return Super::ImmersionDepth() * 0.9f; }
	bool ClientUpdatePositionAfterServerUpdate() override;
	void UpdateFromCompressedFlags(uint8 flags) override;
	FNetworkPredictionData_Client_Character* GetPredictionData_Client() const override;

protected:
	UPROPERTY(EditDefaultsOnly)
	float mMaxSprintSpeed = 900.f;
	/** How much a sprinting player has to look where it runs: a cosine. */
	UPROPERTY(EditDefaultsOnly)
	float mSprintMinDotResult = 0.75f;
	/** The share of the sprinting speed that a slide still has after so many seconds of sliding. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mSlideCurve;
	/** How fast those seconds pass on a slope of that angle. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mSlopeCurve;
	/** Between the way and the floor's normal, in radians: beyond a right angle it goes uphill. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxSlideAngle = 1.65f;
	UPROPERTY(EditDefaultsOnly)
	float mBoostJumpZMultiplier = 1.5f;
	UPROPERTY(EditDefaultsOnly)
	float mBoostJumpVelocityMultiplier = 1.3f;
	/** Seconds after a slide. */
	UPROPERTY(EditDefaultsOnly)
	float mBoostJumpTimeWindow = 0.15f;
	UPROPERTY(EditDefaultsOnly)
	float mVerticalFlyingSpeed = 3000.f;
	UPROPERTY(EditDefaultsOnly)
	float mVerticalFlyingSprintSpeed = 6000.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxFlySprintSpeed = 6000.f;

private:
	friend class FSavedMove_QPCharacter;

	// Sprinting and sliding (QPCharacterMovementSlide.cpp).

	void UpdateSprintAndSlide();
	bool CanSprint() const;
	bool CanStartSlide() const;
	bool CanSlide() const;
	float GetSlopeAngle() const;
	void TickSlide(float deltaTime);
	void UpdateSlideHeight();

	bool mWantsToSprint = false;
	bool mHoldSprint = false;
	bool mAutoReleaseSprint = false;
	bool mIsSprinting = false;
	bool mIsSliding = false;
	bool mIsPressingJump = false;
	/** The capsule is as low as in a slide. */
	bool mIsLow = false;
	/** Where on the slide curve. */
	float mSlideTime = 0.f;
	/** Seconds of the player's own moves: both machines count the same. */
	float mTimeSinceSlide = UE_BIG_NUMBER;
};
