#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/PrimitiveComponent.h"
#include "Equipment/QPHoverPack.h"
#include "GameFramework/PhysicsVolume.h"

// Hovering with a hover pack. It starts when the player holds the jump key in the air near a power source.
//
// Only the server knows the power network. It sends each change of the power source as a push, which client and server apply in the same
// step. Everything else depends only on the player's keys, which both have in each step.

void UQPCharacterMovementComponent::SetHoverPower(const FQPHoverPower& power)
{
	/** Smallest change of the power source's height that is sent to the client, in cm */
	constexpr float SmallestStep = 50.f;
	if (mToldPower && mToldPower->bIsThere == power.bIsThere && FMath::Abs(mToldPower->Height - power.Height) < SmallestStep)
	{
		return;
	}
	mToldPower = power;
	FQPPush push;
	push.bIsPower = true;
	push.Power = power;
	// Clears `bLifts`, the request to start hovering, if the player already hovers.
	push.Power.bLifts &= !mStep.mHoversByItself;
	if (CharacterOwner->IsPlayerControlled() && !CharacterOwner->IsLocallyControlled())
	{
		Push(push);
	}
	else
	{
		mPushes.Add(push);
	}
}

void UQPCharacterMovementComponent::TickHoverPack(float deltaTime)
{
	AQPHoverPack* const pack = FindEquipment<AQPHoverPack>();
	if (!pack)
	{
		mStep.mHoverReserve = 0.f;
		if (IsHovering() && !mStep.mPower.bIsThere)
		{
			// The pack was unequipped. Client and server start the fall in the same step.
			SetMovementMode(MOVE_Falling);
		}
		return;
	}
	const bool hoveredByItself = mStep.mHoversByItself;
	const ECustomMovementMode mode = ChooseHoverMode(*pack, deltaTime);
	if (mode != ECustomMovementMode::CMM_None)
	{
		SetMovementMode(MOVE_Custom, uint8(mode));
	}
	else if (IsHovering())
	{
		SetMovementMode(MOVE_Falling);
	}
	if (!CharacterOwner->bClientUpdating)
	{
		pack->SetCurrentPowerLevel(mStep.mHoverReserve);
		if (mStep.mHoversByItself != hoveredByItself)
		{
			pack->SetShouldAutomaticallyHover(mStep.mHoversByItself);
		}
	}
}

ECustomMovementMode UQPCharacterMovementComponent::ChooseHoverMode(const AQPHoverPack& pack, float deltaTime)
{
	if (!IsFalling() && !IsHovering())
	{
		mStep.mHoversByItself = false;
		mStep.mHoverReserve = IsMovingOnGround() ? 0.f : mStep.mHoverReserve;
		return ECustomMovementMode::CMM_None;
	}
	if (Exchange(mStopsHovering, false))
	{
		mStep.mHoversByItself = false;
		return ECustomMovementMode::CMM_None;
	}
	const bool isAsked = mIsPressingJump && mStep.mTimeSinceJump >= pack.GetJumpKeyHoldActivationTime();
	if (mStep.mPower.bIsThere && (isAsked || IsHovering() || mStep.mHoversByItself))
	{
		mStep.mHoversByItself = true;
		mStep.mHoverReserve = pack.GetPowerCapacity();
		return ECustomMovementMode::CMM_Hover;
	}
	if (!mStep.mPower.bIsThere && isAsked)
	{
		mStep.mHoverReserve = FMath::Max(mStep.mHoverReserve - pack.GetPowerDrainRate() * deltaTime, 0.f);
		return mStep.mHoverReserve > 0.f ? ECustomMovementMode::CMM_HoverSlowFall : ECustomMovementMode::CMM_None;
	}
	return ECustomMovementMode::CMM_None;
}

void UQPCharacterMovementComponent::PhysHover(float deltaTime)
{
	if (deltaTime < MIN_TICK_TIME)
	{
		return;
	}
	const AQPHoverPack* const worn = FindEquipment<AQPHoverPack>();
	const AQPHoverPack& pack = worn ? *worn : *GetDefault<AQPHoverPack>();
	if (CustomMovementMode == uint8(ECustomMovementMode::CMM_HoverSlowFall))
	{
		const double fall = Velocity.Z;
		Velocity.Z = 0;
		CalcVelocity(deltaTime, GetPhysicsVolume()->FluidFriction, false, GetMaxBrakingDeceleration());
		Velocity.Z = fall;
		Velocity = NewFallVelocity(Velocity, FVector(0, 0, GetGravityZ()), deltaTime);
		Velocity.Z = FMath::Max(Velocity.Z, -double(pack.GetFallSpeedLimitWhenPowered()));
	}
	else
	{
		const double rise = int32(mIsPressingJump) - int32(bWantsToCrouch);
		if (rise != 0)
		{
			double limit = pack.GetMaxSpeed(mIsSprinting);
			const double height = UpdatedComponent->GetComponentLocation().Z - mStep.mPower.Height;
			const double highest = pack.GetMaxDistanceFromCurrentConnection();
			if (rise > 0 && height > 0 && highest > 0)
			{
				// Slows the rise near the end of the range, so that the player does not leave it.
				limit *= 1 - FMath::Cube(1 - FMath::Clamp((highest - height) / highest, 0., 1.));
			}
			Velocity.Z =
				FMath::Clamp(Velocity.Z + rise * pack.GetHoverAccelerationSpeed(mIsSprinting) * deltaTime, -limit, limit);
		}
		CalcVelocity(deltaTime, pack.GetFriction(), true, GetMaxBrakingDeceleration());
	}

	bJustTeleported = false;
	const FVector start = UpdatedComponent->GetComponentLocation();
	const FVector delta = Velocity * deltaTime;
	FHitResult hit;
	SafeMoveUpdatedComponent(delta, UpdatedComponent->GetComponentQuat(), true, hit);
	if (hit.bBlockingHit && HasValidData())
	{
		HandleImpact(hit, deltaTime * (1 - hit.Time), delta);
		SlideAlongSurface(delta, 1 - hit.Time, hit.Normal, hit, true);
	}
	if (!HasValidData() || !IsHovering())
	{
		return;
	}
	if (!bJustTeleported)
	{
		Velocity = (UpdatedComponent->GetComponentLocation() - start) / deltaTime;
	}
	if (Velocity.Z > UE_SMALL_NUMBER)
	{
		CurrentFloor.Clear();
		return;
	}
	FindFloor(UpdatedComponent->GetComponentLocation(), CurrentFloor, Velocity.IsZero());
	if (CurrentFloor.IsWalkableFloor() && CurrentFloor.GetDistanceToFloor() <= MIN_FLOOR_DIST)
	{
		SetPostLandedPhysics(CurrentFloor.HitResult);
	}
}
