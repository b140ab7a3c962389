#include "Character/QPCharacterMovementComponent.h"

#include "Curves/CurveFloat.h"
#include "Engine/World.h"
#include "GameFramework/Character.h"
#include "VarnholtLog.h"

UQPCharacterMovementComponent::UQPCharacterMovementComponent()
{
	NavAgentProps.bCanCrouch = true;
	ResetMoveState();
}

void UQPCharacterMovementComponent::TickComponent(
	float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	if (mIsSliding && CharacterOwner->IsLocallyControlled())
	{
		CharacterOwner->AddMovementInput(CharacterOwner->GetActorForwardVector());
	}
	if (mAutoReleaseSprint && !mHoldSprint && mWantsToSprint && Velocity.Size2D() <= 0.0001)
	{
		SetWantsToSprintAndHoldSprint(false, false, mAutoReleaseSprint);
	}
}

void UQPCharacterMovementComponent::ControlledCharacterMove(const FVector& inputVector, float deltaSeconds)
{
	UpdateSprintAndSlide();
	Super::ControlledCharacterMove(inputVector, deltaSeconds);
}

void UQPCharacterMovementComponent::OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode)
{
	UE_LOG(LogQPCharacterMovement, Log, TEXT("-> On Movement mode changed: %d:%d -> %d:%d"), int32(previousMode),
		previousCustomMode, int32(MovementMode), CustomMovementMode);
	Super::OnMovementModeChanged(previousMode, previousCustomMode);
}

void UQPCharacterMovementComponent::OnMovementUpdated(float deltaSeconds, const FVector& oldLocation, const FVector& oldVelocity)
{
	Super::OnMovementUpdated(deltaSeconds, oldLocation, oldVelocity);
	TickSlide(deltaSeconds);
}

// Speed.

float UQPCharacterMovementComponent::GetMaxSpeed() const
{
	if (mIsSliding && mSlideCurve)
	{
		return mSlideCurve->GetFloatValue(mSlideTime) * mMaxSprintSpeed;
	}
	return mIsSprinting ? mMaxSprintSpeed : Super::GetMaxSpeed();
}

void UQPCharacterMovementComponent::CalcVelocity(float deltaTime, float friction, bool fluid, float brakingDeceleration)
{
	if (!IsFlying())
	{
		Super::CalcVelocity(deltaTime, friction, fluid, brakingDeceleration);
		if (IsWalking() && mIsSliding && mSlideTime > 0.f && mSlideCurve)
		{
			Velocity = Velocity.GetSafeNormal() * GetMaxSpeed();
		}
		return;
	}
	const float rise = mIsSprinting ? mVerticalFlyingSprintSpeed : mVerticalFlyingSpeed;
	Velocity = GetCurrentAcceleration().GetSafeNormal2D() * (mIsSprinting ? mMaxFlySprintSpeed : MaxFlySpeed);
	Velocity.Z = (mIsPressingJump ? rise : 0.f) - (bWantsToCrouch ? rise : 0.f);
}

float UQPCharacterMovementComponent::GetMaxJumpZVelocity() const
{
	return JumpZVelocity * (IsBoostJump() ? mBoostJumpZMultiplier : 1.f);
}
