#include "Character/QPCharacterAnimInstance.h"

#include "Character/QPCharacterBase.h"
#include "Components/SkeletalMeshComponent.h"
#include "Curves/CurveFloat.h"
#include "Engine/World.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Math/RotationMatrix.h"

static const FName RootBone = TEXT("root");

void UQPCharacterAnimInstance::NativeUpdateAnimation(float deltaSeconds)
{
	AQPCharacterBase* const character = Cast<AQPCharacterBase>(TryGetPawnOwner());
	const bool isNew = Exchange(mCachedCharacter, character) != character;
	const UCharacterMovementComponent* const movement = character ? character->GetCharacterMovement() : nullptr;
	if (!movement)
	{
		return;
	}
	if (isNew)
	{
		// In the first update, there are no stored values yet, so they are set to the current ones.
		mActorRotationLastTick = character->GetActorRotation();
		mActorRotationForwardVectorReference = character->GetActorForwardVector();
	}
	UpdateMovement(*movement);
	UpdateAim(deltaSeconds);
	mRootRotation = FMath::RInterpTo(mRootRotation, GetDesiredWalkRotation(), deltaSeconds, mRootRotationInterpSpeed);
	if (mUseTurnInPlace)
	{
		UpdateTurnInPlace(deltaSeconds);
	}
	if (mUsePreLand)
	{
		UpdatePreLand(*movement);
	}
	mActorRotationLastTick = character->GetActorRotation();
}

FVector UQPCharacterAnimInstance::GetCharacterVelocity() const
{
	return mCachedCharacter->GetCharacterMovement()->Velocity;
}

void UQPCharacterAnimInstance::UpdateMovement(const UCharacterMovementComponent& movement)
{
	constexpr float MaxSpeedOfStanding = 10.f;
	mCachedMovementMode = movement.MovementMode;
	mCachedDefaultWalkMode = movement.DefaultLandMovementMode;
	mActorTransform = mCachedCharacter->GetActorTransform();
	mAccelerationLocalNormalized = mActorTransform.InverseTransformVector(movement.GetCurrentAcceleration()).GetSafeNormal();
	mAccelerationVectorLength = float(mAccelerationLocalNormalized.Size2D());
	mVelocity = GetCharacterVelocity();
	mSpeed = float(mVelocity.Size2D());
	mSpeedZ = float(movement.Velocity.Z);
	mVelocityLocalNormalized = mActorTransform.InverseTransformVector(mVelocity).GetSafeNormal();
	mDirection = float(FMath::RadiansToDegrees(FMath::Atan2(mVelocityLocalNormalized.Y, mVelocityLocalNormalized.X)));
	mIsStandingStill = mSpeed <= MaxSpeedOfStanding;
}

void UQPCharacterAnimInstance::UpdateAim(float deltaSeconds)
{
	const FRotator rotation = mCachedCharacter->GetActorRotation();
	const FRotator aim = mGetDeltaPitchRotation ? (mCachedCharacter->GetControlRotation() - rotation).GetNormalized()
												: mCachedCharacter->GetBaseAimRotation();
	const FRotator smoothed = FMath::RInterpTo(FRotator(mAimPitch, 0, 0), aim, deltaSeconds, mAimPitchInterpSpeed);
	// Normalizes the pitch, because 330 and -30 degrees are the same direction.
	mAimPitch = float(FMath::Clamp(FRotator::NormalizeAxis(smoothed.Pitch), -90., 90.));

	constexpr float MinSeconds = 0.005f;
	constexpr double MaxRate = 360.;
	const double turned = FRotator::NormalizeAxis(rotation.Yaw - mActorRotationLastTick.Yaw);
	const double rate = FMath::Clamp(turned / FMath::Clamp(deltaSeconds, MinSeconds, 1.f), -MaxRate, MaxRate);
	const float delta = mYawRotationStrength != 0.f ? float(rate) / mYawRotationStrength : 0.f;
	mYawDelta = FMath::FInterpTo(mYawDelta, delta, deltaSeconds, mYawRotationInterpSpeed);
}

FRotator UQPCharacterAnimInstance::GetDesiredWalkRotation() const
{
	const USkeletalMeshComponent* const mesh = GetSkelMeshComponent();
	const AQPCharacterBase* const character = Cast<AQPCharacterBase>(TryGetPawnOwner());
	const UCharacterMovementComponent* const movement = character ? character->GetCharacterMovement() : nullptr;
	if (!mesh || !movement)
	{
		return FRotator::ZeroRotator;
	}
	const FHitResult& floor = movement->DefaultLandMovementMode == MOVE_NavWalking ? movement->CachedProjectedNavMeshHitResult
																				   : movement->CurrentFloor.HitResult;
	const FVector normal = mesh->GetSocketTransform(RootBone).InverseTransformVector(floor.ImpactNormal);
	return FRotationMatrix::MakeFromXZ(FVector(normal.Z, 0, -normal.X), normal).Rotator();
}

FRotator UQPCharacterAnimInstance::GetDesiredRunLeanRotation() const
{
	const FVector way = mActorTransform.InverseTransformVector(mVelocity.GetSafeNormal());
	const float cross =
		FMath::Clamp(float(way.X * mAccelerationLocalNormalized.Y - way.Y * mAccelerationLocalNormalized.X), -1.f, 1.f);
	const double side = (FMath::RadiansToDegrees(FMath::Acos(cross)) - 90.f) * way.X;
	return FRotator(float(FMath::Abs(mAccelerationLocalNormalized.X)) * (side >= 0 ? 1.f : -1.f), 0, 0);
}

void UQPCharacterAnimInstance::UpdateTurnInPlace(float deltaSeconds)
{
	mActorRotationForwardVector = mActorTransform.GetRotation().GetForwardVector();
	// mActorRotationForwardVectorReference is the direction of the feet. It is updated while the character walks and after each turn.
	mCanUpdateActorRotationReference = !mIsStandingStill || mTurnInPlaceComplete;
	if (mCanUpdateActorRotationReference)
	{
		mActorRotationForwardVectorReference = mActorRotationForwardVector;
		mTurnInPlaceComplete = false;
	}
	if (mIsStandingStill)
	{
		const FVector feet = mActorTransform.GetRotation().UnrotateVector(mActorRotationForwardVectorReference).GetSafeNormal();
		mAimYaw = -float(FMath::RadiansToDegrees(FMath::Atan2(feet.Y, feet.X)));
	}
	else
	{
		mAimYaw = FMath::FInterpTo(mAimYaw, 0.f, deltaSeconds, mAimYawInterpSpeed);
	}

	if (FMath::Abs(mAimYaw) <= mYawAimMaxValue)
	{
		mAllowedToTurn = true;
	}
	else if (mAllowedToTurn)
	{
		StartTurnInPlace();
	}
	if (mTurnInPlaceRight)
	{
		mAimYawReductionCurrentTime = float(GetWorld()->GetTimeSeconds() - mTurnStartTime);
		if (const UCurveFloat* const curve = mTurnInPlaceLeft ? mTurnLeftCurve : mTurnRightCurve)
		{
			mAimYaw = curve->GetFloatValue(mAimYawReductionCurrentTime);
		}
		mTurnInPlaceTimer -= deltaSeconds;
		if (mTurnInPlaceTimer <= 0.f)
		{
			mTurnInPlaceRight = false;
			mTurnInPlaceComplete = true;
		}
	}
}

void UQPCharacterAnimInstance::StartTurnInPlace()
{
	mTurnInPlaceRight = true;
	mTurnInPlaceLeft = mAimYaw < mYawAimMinValue;
	mTurnStartTime = GetWorld()->GetTimeSeconds();
	mAimYawReductionStartTime = float(mTurnStartTime);
	if (mTurnInPlaceTimer <= 0.f)
	{
		mTurnInPlaceTimer = mTurnInPlaceDefaultTime;
		mAllowedToTurn = false;
	}
}

void UQPCharacterAnimInstance::UpdatePreLand(const UCharacterMovementComponent& movement)
{
	if (mCachedMovementMode != MOVE_Falling || mSpeedZ >= 0.f)
	{
		mPreLand = false;
		return;
	}
	FCollisionObjectQueryParams ground;
	for (const TEnumAsByte<ECollisionChannel> channel : mPreLandCollisionChannels)
	{
		ground.AddObjectTypesToQuery(channel);
	}
	const FVector from = mCachedCharacter->GetActorLocation();
	FHitResult hit;
	const bool isHit = GetWorld()->LineTraceSingleByObjectType(hit, from, from + mVelocity * mPreLandVelocityMultiplier, ground);
	// mPreLand stays true until the fall ends. Ground that is too steep does not count.
	mPreLand |= isHit && hit.ImpactNormal.Z >= movement.GetWalkableFloorZ();
}
