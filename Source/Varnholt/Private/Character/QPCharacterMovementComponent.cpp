#include "Character/QPCharacterMovementComponent.h"

#include "Curves/CurveFloat.h"
#include "Engine/World.h"
#include "GameFramework/Character.h"
#include "VarnholtLog.h"

/** What the owning client tells of each move, beside what all characters tell. */
class FSavedPlayerMove final : public FSavedMove_Character
{
public:
	enum
	{
		FLAG_IsPressingJump = FLAG_Reserved_2,
		FLAG_IsSprinting = FLAG_Custom_1,
		FLAG_IsSliding = FLAG_Custom_3
	};

	static uint8 GetFlags(const UQPCharacterMovementComponent& movement)
	{
		return uint8((movement.mIsPressingJump ? FLAG_IsPressingJump : 0) | (movement.mIsSprinting ? FLAG_IsSprinting : 0) |
					 (movement.mIsSliding ? FLAG_IsSliding : 0));
	}
	static void SetFlags(UQPCharacterMovementComponent& movement, uint8 flags)
	{
		movement.mIsPressingJump = (flags & FLAG_IsPressingJump) != 0;
		movement.mIsSprinting = (flags & FLAG_IsSprinting) != 0;
		movement.mIsSliding = (flags & FLAG_IsSliding) != 0;
	}

	void Clear() override
	{
		FSavedMove_Character::Clear();
		Flags = 0;
	}
	void SetMoveFor(ACharacter* character, float deltaTime, const FVector& newAcceleration,
		FNetworkPredictionData_Client_Character& clientData) override
	{
		FSavedMove_Character::SetMoveFor(character, deltaTime, newAcceleration, clientData);
		Flags = GetFlags(*character->GetCharacterMovement<UQPCharacterMovementComponent>());
	}
	void PrepMoveFor(ACharacter* character) override
	{
		FSavedMove_Character::PrepMoveFor(character);
		SetFlags(*character->GetCharacterMovement<UQPCharacterMovementComponent>(), Flags);
	}
	uint8 GetCompressedFlags() const override { return FSavedMove_Character::GetCompressedFlags() | Flags; }
	bool CanCombineWith(const FSavedMovePtr& newMove, ACharacter* character, float maxDelta) const override
	{
		return static_cast<const FSavedPlayerMove&>(*newMove).Flags == Flags &&
			   FSavedMove_Character::CanCombineWith(newMove, character, maxDelta);
	}

private:
	uint8 Flags = 0;
};

class FPlayerPredictionData final : public FNetworkPredictionData_Client_Character
{
public:
	explicit FPlayerPredictionData(const UCharacterMovementComponent& movement)
		: FNetworkPredictionData_Client_Character(movement)
	{
		MaxSmoothNetUpdateDist = 92.f;
		NoSmoothNetUpdateDist = 140.f;
	}
	FSavedMovePtr AllocateNewMove() override { return MakeShared<FSavedPlayerMove>(); }
};

UQPCharacterMovementComponent::UQPCharacterMovementComponent()
{
	NavAgentProps.bCanCrouch = true;
	ResetMoveState();
}

bool UQPCharacterMovementComponent::ClientUpdatePositionAfterServerUpdate()
{
	// Moves that are played again bring their own keys.
	const uint8 keysNow = FSavedPlayerMove::GetFlags(*this);
	const bool wasUpdated = Super::ClientUpdatePositionAfterServerUpdate();
	FSavedPlayerMove::SetFlags(*this, keysNow);
	return wasUpdated;
}

FNetworkPredictionData_Client_Character* UQPCharacterMovementComponent::GetPredictionData_Client() const
{
	if (!ClientPredictionData)
	{
		ClientPredictionData = new FPlayerPredictionData(*this);
	}
	return ClientPredictionData;
}

void UQPCharacterMovementComponent::UpdateFromCompressedFlags(uint8 flags)
{
	Super::UpdateFromCompressedFlags(flags);
	FSavedPlayerMove::SetFlags(*this, flags);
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
	TickSlide(deltaTime);
}

void UQPCharacterMovementComponent::OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode)
{
	UE_LOG(LogQPCharacterMovement, Log, TEXT("-> On Movement mode changed: %d:%d -> %d:%d"), int32(previousMode),
		previousCustomMode, int32(MovementMode), CustomMovementMode);
	Super::OnMovementModeChanged(previousMode, previousCustomMode);
	UpdateSprintAndSlide();
}

void UQPCharacterMovementComponent::OnMovementUpdated(float deltaSeconds, const FVector& oldLocation, const FVector& oldVelocity)
{
	Super::OnMovementUpdated(deltaSeconds, oldLocation, oldVelocity);
	UpdateSprintAndSlide();
}

// Sprinting and sliding.

void UQPCharacterMovementComponent::SetWantsToSprintAndHoldSprint(bool wantsToSprint, bool holdSprint, bool autoRelease)
{
	mWantsToSprint = wantsToSprint;
	mHoldSprint = holdSprint;
	mAutoReleaseSprint = autoRelease;
}

void UQPCharacterMovementComponent::ToggleWantsToSprintAndSetAutoRelease(bool holdSprint, bool autoRelease)
{
	SetWantsToSprintAndHoldSprint(!mWantsToSprint, holdSprint, autoRelease);
}

void UQPCharacterMovementComponent::UpdateSprintAndSlide()
{
	if (CharacterOwner && CharacterOwner->IsLocallyControlled() && !CharacterOwner->bClientUpdating)
	{
		mIsSprinting = mWantsToSprint && CanSprint();
		mIsSliding = mWantsToSprint && bWantsToCrouch && (mIsSliding ? CanSlide() : CanStartSlide());
	}
}

bool UQPCharacterMovementComponent::CanSprint() const
{
	if (IsFlying())
	{
		return true;
	}
	const FVector view = CharacterOwner->GetViewRotation().Vector().GetSafeNormal2D();
	return IsMovingOnGround() && !CharacterOwner->bIsCrouched && (view | Velocity.GetSafeNormal2D()) > mSprintMinDotResult;
}

float UQPCharacterMovementComponent::GetSlopeAngle() const
{
	return float(FMath::Acos(FMath::Clamp(Velocity.GetSafeNormal() | CurrentFloor.HitResult.ImpactNormal, -1.0, 1.0)));
}

bool UQPCharacterMovementComponent::CanStartSlide() const
{
	return IsWalking() && GetSlopeAngle() <= mMaxSlideAngle && Velocity.Size2D() > 1.1f * MaxWalkSpeed &&
		   !CharacterOwner->GetLastMovementInputVector().IsZero();
}

bool UQPCharacterMovementComponent::CanSlide() const
{
	return IsWalking() && GetSlopeAngle() <= mMaxSlideAngle && Velocity.Size2D() > MaxWalkSpeedCrouched;
}

void UQPCharacterMovementComponent::TickSlide(float deltaTime)
{
	if (mIsSliding)
	{
		const float rate = mSlopeCurve ? mSlopeCurve->GetFloatValue(GetSlopeAngle()) : 0.f;
		mLastSlideTime = float(GetWorld()->GetTimeSeconds());
		mSlideTime = FMath::Max(0.f, mSlideTime + rate * deltaTime);
	}
	else
	{
		mSlideTime = 0.f;
	}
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
		if (IsWalking() && mSlideTime > 0.f && mSlideCurve)
		{
			Velocity = Velocity.GetSafeNormal() * GetMaxSpeed();
		}
		return;
	}
	const float rise = mIsSprinting ? mVerticalFlyingSprintSpeed : mVerticalFlyingSpeed;
	Velocity = GetCurrentAcceleration().GetSafeNormal2D() * (mIsSprinting ? mMaxFlySprintSpeed : MaxFlySpeed);
	Velocity.Z = (mIsPressingJump ? rise : 0.f) - (bWantsToCrouch ? rise : 0.f);
}

bool UQPCharacterMovementComponent::IsBoostJump() const
{
	return mIsSliding || (mLastSlideTime >= 0.f && GetWorld()->GetTimeSeconds() - mLastSlideTime <= mBoostJumpTimeWindow);
}

float UQPCharacterMovementComponent::GetMaxJumpZVelocity() const
{
	return JumpZVelocity * (IsBoostJump() ? mBoostJumpZMultiplier : 1.f);
}
