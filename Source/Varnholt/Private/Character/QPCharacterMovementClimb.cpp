#include "Buildables/QPLadderComponent.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"
#include "GameFramework/Character.h"
#include "GameFramework/PhysicsVolume.h"

// Climbing of ladders and ledges

namespace
{
	double GetAngle(const FVector& a, const FVector& b)
	{
		return FMath::Acos(FMath::Clamp(a | b, -1., 1.));
	}

	/** Acceleration below this value counts as no input. */
	constexpr double LeastInput = 1e-4;
}

void UQPCharacterMovementComponent::ReachLadder(UQPLadderComponent* ladder)
{
	mLaddersInReach.AddUnique(ladder);
}

void UQPCharacterMovementComponent::LeaveLadder(UQPLadderComponent* ladder)
{
	mLaddersInReach.Remove(ladder);
	if (mOnLadder != ladder)
	{
		return;
	}
	if (CharacterOwner->GetLocalRole() == ROLE_SimulatedProxy)
	{
		// The character may continue on the next ladder. If it does not, the server ends the climbing.
		mOnLadder = nullptr;
		return;
	}
	StopClimbLadder();
}

void UQPCharacterMovementComponent::TryGrabLadder()
{
	for (UQPLadderComponent* const ladder : mLaddersInReach)
	{
		if (IsValid(ladder) && CanGrabLadder(ladder))
		{
			StartClimbLadder(ladder);
			return;
		}
	}
}

UQPLadderComponent* UQPCharacterMovementComponent::FindLadderInReach() const
{
	UQPLadderComponent* nearest = nullptr;
	double distance = UE_BIG_NUMBER;
	for (UQPLadderComponent* const ladder : mLaddersInReach)
	{
		const double candidate = IsValid(ladder)
									 ? FMath::Abs(ladder->GetComponentLocation().Z - UpdatedComponent->GetComponentLocation().Z)
									 : distance;
		if (candidate < distance)
		{
			nearest = ladder;
			distance = candidate;
		}
	}
	return nearest;
}

bool UQPCharacterMovementComponent::CanGrabLadder(const UQPLadderComponent* ladder) const
{
	if (ladder == mOnLadder || Acceleration.IsNearlyZero(LeastInput))
	{
		return false;
	}
	if (mOnLadder)
	{
		// Changes to another ladder only in the direction of the climb.
		const bool isHigher = ladder->GetComponentLocation().Z > mOnLadder->GetComponentLocation().Z;
		if (isHigher != (Velocity.Z > LeastInput))
		{
			return false;
		}
	}
	const double limit = ladder->GetClimbableLookAngle();
	const FVector& forward = ladder->GetCachedForwardVector();
	if (GetAngle(forward, CharacterOwner->GetActorForwardVector()) >= limit)
	{
		return false;
	}
	if (mOnLadder)
	{
		return true;
	}
	const double moveAngle = GetAngle(forward, Acceleration.GetSafeNormal2D());
	if (ladder->IsAboveTop(UpdatedComponent->GetComponentLocation()))
	{
		// Above the top of the ladder, the player grabs it only after stepping backwards over the edge.
		return IsFalling() && UE_PI - moveAngle < limit;
	}
	// A player who has just jumped off the ladder does not grab it again while moving away from it.
	return moveAngle < limit && (Velocity | forward) > -LeastInput;
}

void UQPCharacterMovementComponent::StartClimbLadder(UQPLadderComponent* ladder)
{
	mOnLadder = ladder;
	SetMovementMode(MOVE_Custom, uint8(ECustomMovementMode::CMM_Ladder));
}

void UQPCharacterMovementComponent::StopClimbLadder()
{
	mOnLadder = nullptr;
	SetMovementMode(MOVE_Falling);
}

void UQPCharacterMovementComponent::JumpOffLadder()
{
	if (mOnLadder)
	{
		Launch((mOnLadder->GetCachedUpVector() - mOnLadder->GetCachedForwardVector()) * mJumpOffLadderVelocity);
		StopClimbLadder();
	}
}

void UQPCharacterMovementComponent::PhysLadder(float deltaTime, int32 iterations)
{
	constexpr double Pull = 5000;
	if (deltaTime < MIN_TICK_TIME)
	{
		return;
	}
	if (!IsValid(mOnLadder))
	{
		// Searches for the ladder again, because a correction from the server contains the movement mode, but not the ladder.
		mOnLadder = FindLadderInReach();
	}
	if (!mOnLadder)
	{
		StopClimbLadder();
		StartNewPhysics(deltaTime, iterations + 1);
		return;
	}
	RestorePreAdditiveRootMotionVelocity();
	bJustTeleported = false;
	const FVector up = mOnLadder->GetCachedUpVector();
	const FVector forward = mOnLadder->GetCachedForwardVector();
	Velocity = up * (up | Velocity);

	double climb = 0;
	if (!Acceleration.IsNearlyZero(LeastInput))
	{
		const FVector input = Acceleration.GetSafeNormal();
		Acceleration = FVector::ZeroVector;
		const double limit = mOnLadder->GetEndClimbingLookAngle();
		if (GetAngle(forward, CharacterOwner->GetActorForwardVector()) > limit &&
			GetAngle(forward, input.GetSafeNormal2D()) > limit)
		{
			StopClimbLadder();
			StartNewPhysics(deltaTime, iterations + 1);
			return;
		}
		const FVector right = (up ^ forward).GetSafeNormal();
		constexpr double Sideways = 0.98;
		if (FMath::Abs(right | input) < Sideways)
		{
			const FVector toLadder = mOnLadder->GetComponentLocation() - UpdatedComponent->GetComponentLocation();
			const double offset = right | (toLadder - up * (up | toLadder)).GetSafeNormal();
			Velocity += right * (0.1 * offset * Pull);
			climb = ((up + forward) | input) >= 0 ? 1 : -1;
			Acceleration = up * (climb * Pull);
		}
	}
	const float friction = 0.5f * GetPhysicsVolume()->FluidFriction;
	CalcVelocity(deltaTime, friction, true, GetMaxAcceleration());
	ApplyRootMotionToVelocity(deltaTime);

	const FVector start = UpdatedComponent->GetComponentLocation();
	const FQuat rotation = UpdatedComponent->GetComponentQuat();
	const FVector delta = Velocity * deltaTime;
	FHitResult hit;
	SafeMoveUpdatedComponent(delta, rotation, true, hit);
	if (hit.bBlockingHit && mOnLadder)
	{
		const float remaining = (1.f - hit.Time) * deltaTime;
		if (IsWalkable(hit) && (climb > 0 || !mOnLadder->IsAboveTop(UpdatedComponent->GetComponentLocation())))
		{
			StopClimbLadder();
			ProcessLanded(hit, remaining, iterations + 1);
			return;
		}
		HandleImpact(hit, remaining, delta);
		SlideAlongSurface(delta, 1.f - hit.Time, hit.Normal, hit, true);
	}
	// Pushes the character against the ladder: slowly on the way up, because the feet must rise above the upper edge first.
	constexpr float GentleSpeed = 60.f;
	SafeMoveUpdatedComponent(forward * ((climb > 0 ? GentleSpeed : GetMaxSpeed()) * deltaTime), rotation, true, hit);
	if (!bJustTeleported && HasValidData())
	{
		Velocity = (UpdatedComponent->GetComponentLocation() - start) / deltaTime;
	}
}

bool UQPCharacterMovementComponent::AttemptLedgeClimb()
{
	if (!mEnableVaultPrototype || !HasValidData() || mStep.mLedgeClimbTime > 0 || !IsFalling())
	{
		return false;
	}
	const FVector forward = CharacterOwner->GetActorForwardVector();
	const auto isBlocked = [this, &forward](float height)
	{
		FCollisionQueryParams params(TEXT("Ledge"), false, CharacterOwner);
		FCollisionResponseParams response;
		InitCollisionParams(params, response);
		const FVector start = UpdatedComponent->GetComponentLocation() + FVector(0, 0, height);
		FHitResult hit;
		return GetWorld()->SweepSingleByChannel(hit, start, start + forward * mVaultSweepDistance,
			UpdatedComponent->GetComponentQuat(), UpdatedPrimitive->GetCollisionObjectType(),
			UpdatedPrimitive->GetCollisionShape(), params, response);
	};
	constexpr float ClimbSpeed = 400.f;
	if (!isBlocked(0.f))
	{
		return false;
	}
	if (!isBlocked(mVaultHeightThreshold))
	{
		const double speed = forward | Velocity;
		if (speed < 0 || !StartLedgeClimb(0.15f, ClimbSpeed))
		{
			return false;
		}
		mStep.mIsVaulting = true;
		Velocity = forward * (mVaultForwardVelocity + speed);
		Velocity.Z = mVaultVerticalVelocity;
		return true;
	}
	if (isBlocked(mLedgeClimbHeightThreshold) || !StartLedgeClimb(0.4f, ClimbSpeed))
	{
		return false;
	}
	Velocity = FVector::ZeroVector;
	return true;
}

bool UQPCharacterMovementComponent::StartLedgeClimb(float duration, float speed)
{
	if (mStep.mLedgeClimbTime > 0 || speed <= 0)
	{
		return false;
	}
	mStep.mLedgeClimbTime = duration;
	mStep.mLedgeClimbSpeed = speed;
	mStep.mIsVaulting = false;
	return true;
}

FVector UQPCharacterMovementComponent::NewFallVelocity(
	const FVector& initialVelocity, const FVector& gravity, float deltaTime) const
{
	// Gravity has no effect on a player who climbs a ledge, unless the player vaults over it.
	if (mStep.mLedgeClimbTime > 0 && !mStep.mIsVaulting)
	{
		return FVector(initialVelocity.X, initialVelocity.Y, 0);
	}
	return mIsThrusting ? GetThrustVelocity(initialVelocity, gravity, deltaTime)
						: Super::NewFallVelocity(initialVelocity, gravity, deltaTime);
}

void UQPCharacterMovementComponent::TickLedgeClimb(float deltaTime)
{
	if (mStep.mLedgeClimbTime <= 0)
	{
		return;
	}
	const float time = FMath::Min(deltaTime, mStep.mLedgeClimbTime);
	MoveUpdatedComponent(FVector(0, 0, mStep.mLedgeClimbSpeed * time), UpdatedComponent->GetComponentQuat(), true, nullptr,
		ETeleportType::TeleportPhysics);
	mStep.mLedgeClimbTime -= time;
}
