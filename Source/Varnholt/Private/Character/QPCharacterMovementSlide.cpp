#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Curves/CurveFloat.h"
#include "Equipment/QPEquipmentZipline.h"
#include "Equipment/Weapons/QPWeapon.h"

void UQPCharacterMovementComponent::SetWantsToSprintAndHoldSprint(bool wantsToSprint, bool holdSprint, bool autoRelease)
{
	// A player who toggles sprinting does so separately for walking and for ziplines. A held key works for both.
	if (holdSprint || IsOnZipline())
	{
		mWantsToSprintOnZipline = wantsToSprint;
	}
	if (holdSprint || !IsOnZipline())
	{
		mWantsToSprint = wantsToSprint;
	}
	mHoldSprint = holdSprint;
	mAutoReleaseSprint = autoRelease;
}

void UQPCharacterMovementComponent::ToggleWantsToSprintAndSetAutoRelease(bool holdSprint, bool autoRelease)
{
	SetWantsToSprintAndHoldSprint(!GetWantsToSprint(), holdSprint, autoRelease);
}

void UQPCharacterMovementComponent::ReleaseKeys()
{
	mWantsToSprint = mWantsToSprintOnZipline = mHoldSprint = mAutoReleaseSprint = false;
	mIsSprinting = mIsSliding = mIsPressingJump = mUsesPack = mHoldsOn = mStopsHovering = false;
	bWantsToCrouch = false;
}

void UQPCharacterMovementComponent::UpdateSprintAndSlide()
{
	const bool wasSprinting = Exchange(mIsSprinting, GetWantsToSprint() && CanSprint());
	if (AQPEquipmentZipline* const zipline =
			IsOnZipline() && mIsSprinting != wasSprinting ? FindEquipment<AQPEquipmentZipline>() : nullptr)
	{
		zipline->OnZiplineSprintStatusChanged(mIsSprinting);
	}
	mIsSliding = WantsToSlide() && (mIsSliding ? CanSlide() : CanStartSlide());
}

bool UQPCharacterMovementComponent::CanSprint() const
{
	if (IsFlying() || IsParachuting() || IsHovering() || IsOnZipline())
	{
		return true;
	}
	const AQPWeapon* const weapon = FindEquipment<AQPWeapon>();
	if (weapon && weapon->BlocksSprint())
	{
		return false;
	}
	const FVector view = CharacterOwner->GetViewRotation().Vector().GetSafeNormal2D();
	return IsMovingOnGround() && !CharacterOwner->bIsCrouched &&
		   (view | GetVelocityOnFloor().GetSafeNormal2D()) > mSprintMinDotResult;
}

float UQPCharacterMovementComponent::GetSlopeAngle() const
{
	return float(FMath::Acos(FMath::Clamp(Velocity.GetSafeNormal() | CurrentFloor.HitResult.ImpactNormal, -1.0, 1.0)));
}

bool UQPCharacterMovementComponent::CanStartSlide() const
{
	return IsWalking() && GetSlopeAngle() <= mMaxSlideAngle && mBaseVelocity.Size2D() > 1.1f * MaxWalkSpeed &&
		   !CharacterOwner->GetLastMovementInputVector().IsZero();
}

bool UQPCharacterMovementComponent::CanSlide() const
{
	return IsWalking() && GetSlopeAngle() <= mMaxSlideAngle && mBaseVelocity.Size2D() > MaxWalkSpeedCrouched;
}

/** While the player slides, sets the speed to the value of mSlideCurve. A jump out of the slide keeps this speed. */
void UQPCharacterMovementComponent::HoldSlideVelocity()
{
	if (IsWalking() && mIsSliding && mStep.mSlideTime > 0.f && mSlideCurve)
	{
		Velocity = Velocity.GetSafeNormal() * GetMaxSpeed();
	}
}

void UQPCharacterMovementComponent::SetReplicatedIsSliding(bool isSliding)
{
	mIsSliding = isSliding;
	// Changes the capsule height at once, because the replicated location is only correct for the new height.
	UpdateSlideHeight();
}

void UQPCharacterMovementComponent::TickSlide(float deltaTime)
{
	if (mIsSliding)
	{
		const float rate = mSlopeCurve ? mSlopeCurve->GetFloatValue(GetSlopeAngle()) : 0.f;
		mStep.mSlideTime = FMath::Max(0.f, mStep.mSlideTime + rate * deltaTime);
		mStep.mTimeSinceSlide = 0.f;
		HoldSlideVelocity();
		// The server also ends the slide by itself. Otherwise, a client that does not respond would slide forever.
		mIsSliding = CharacterOwner->GetLocalRole() == ROLE_SimulatedProxy || CanSlide();
	}
	else
	{
		mStep.mSlideTime = 0.f;
		mStep.mTimeSinceSlide += deltaTime;
	}
	UpdateSlideHeight();
}

/** Sets the capsule height, which is lower for a slide than for crouching. Raises it only if there is room. */
void UQPCharacterMovementComponent::UpdateSlideHeight()
{
	constexpr float SlidingHalfHeight = 40.f;
	if (!CharacterOwner->bIsCrouched || mIsLow == mIsSliding)
	{
		mIsLow = mIsLow && CharacterOwner->bIsCrouched;
		return;
	}
	UCapsuleComponent* const capsule = CharacterOwner->GetCapsuleComponent();
	const float halfHeight =
		FMath::Max(mIsSliding ? SlidingHalfHeight : GetCrouchedHalfHeight(), capsule->GetUnscaledCapsuleRadius());
	const float scale = capsule->GetShapeScale();
	const FVector rise(0, 0, (halfHeight - capsule->GetUnscaledCapsuleHalfHeight()) * scale);
	const FQuat rotation = UpdatedComponent->GetComponentQuat();
	const FCollisionShape room = FCollisionShape::MakeCapsule(capsule->GetScaledCapsuleRadius(), halfHeight * scale);
	if (rise.Z > 0 && OverlapTest(UpdatedComponent->GetComponentLocation() + rise, rotation,
						  UpdatedPrimitive->GetCollisionObjectType(), room, CharacterOwner))
	{
		return;
	}
	mIsLow = mIsSliding;
	if (CharacterOwner->GetLocalRole() != ROLE_SimulatedProxy)
	{
		MoveUpdatedComponent(rise, rotation, false);
	}
	capsule->SetCapsuleHalfHeight(halfHeight);
	SmoothHeightChange(rise.Z);
	if (AQPCharacterPlayer* const player = GetPlayer())
	{
		const float adjust = player->GetDefaultHalfHeight() / scale - halfHeight;
		player->OnSlideHeightChanged(adjust, adjust * scale);
	}
}
