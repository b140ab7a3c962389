#include "Character/QPAnimPlayer1p.h"

#include "Animation/AnimSequence.h"
#include "Buildables/QPLadderComponent.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Equipment/QPChainsaw.h"
#include "Equipment/QPJetPack.h"
#include "Equipment/QPParachute.h"
#include "Equipment/Weapons/QPChargedWeapon.h"
#include "Kismet/KismetMathLibrary.h"
#include "Math/RotationMatrix.h"

namespace
{
	/** Interpolation speed with which the arms follow the view. */
	constexpr float LagSpeed = 3.5f;
	// Maximum angle between the arms and the view, in degrees.
	constexpr float MaxLag = 10.f;

	const FName RootBone = TEXT("root");
	const FName LeftFoot = TEXT("ik_foot_l");
	const FName RightFoot = TEXT("ik_foot_r");

	float GetYaw(const FVector& direction)
	{
		return float(FMath::RadiansToDegrees(FMath::Atan2(direction.Y, direction.X)));
	}

	/** Converts a pitch to the orientation of the arm bones. */
	FRotator ToArmRotator(float pitch)
	{
		return FRotator(0, 0, pitch).GetInverse();
	}
}

void UQPAnimPlayer1p::NativeUpdateAnimation(float deltaSeconds)
{
	Super::NativeUpdateAnimation(deltaSeconds);
	if (!mCharacter)
	{
		return;
	}
	CachePlayer();
	UpdateAimLag(deltaSeconds);
	UpdateDirections();
	UpdateLean();
	UpdateFeet();
	mStandingStillLastTick = mStandingStill;
	mVelocityLocalNormalizedLastTick = mVelocityLocalNormalized;
	mSpeedLastTick = mSpeed;
	UpdateLadder();
	UpdateZipline();
	UpdateHoverPack(deltaSeconds);
	UpdateGraphAim();
	UpdateGraphMovement();
	UpdateGraphEquipment();
}

void UQPAnimPlayer1p::CachePlayer()
{
	mSkeletalmeshComponent = GetOwningComponent();
	mIsPlayingAnyMontagesCached = IsAnyMontagePlaying();
	const AQPEquipment* const inHands = mCharacter->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS);
	mEquipmentIdlePose = inHands ? inHands->GetIdlePoseAnimation() : nullptr;
	const AQPChainsaw* const saw = Cast<AQPChainsaw>(inHands);
	mChainsawHasFuelCached = saw && saw->HasAnyFuel();
	const AQPChargedWeapon* const thrower = Cast<AQPChargedWeapon>(inHands);
	mHasDetonatorAmmo = thrower && (thrower->HasAmmunition() || thrower->GetIsReloading());
	AQPEquipment* const onBack = mCharacter->GetEquipmentInSlot(EEquipmentSlot::ES_BACK);
	const AQPJetPack* const pack = Cast<AQPJetPack>(onBack);
	mIsJetpackThrustingCached = pack && pack->IsThrusting();
	const AQPParachute* const parachute = Cast<AQPParachute>(onBack);
	mIsParachuteDeployed = parachute && parachute->IsDeployed();
	mIsPlayerSlidingCached = mCharacter->IsSliding();
	mIsPlayerCrouchedCached = mCharacter->bIsCrouched;
	mPlayerArmTranslationCached = FVector(0, 0, mCharacter->GetArmBoneLocation());

	if (const UQPCharacterMovementComponent* const movement = mCharacter->GetQPMovementComponent())
	{
		const FVector slope =
			movement->CurrentFloor.HitResult.ImpactNormal.RotateAngleAxis(90, mCharacter->GetActorRightVector());
		mPlayerSlideFloorAngle = FRotator(0, 0, -slope.ToOrientationRotator().Pitch);
		mMovementMode = movement->MovementMode;
		mCustomMovementMode = ECustomMovementMode(movement->CustomMovementMode);
		mStandingStill = FMath::IsNearlyZero(mSpeed) && FMath::IsNearlyZero(mAccelerationVectorLength);
	}
}

void UQPAnimPlayer1p::UpdateAimLag(float deltaSeconds)
{
	const FRotator lag = FMath::RInterpTo(FRotator(mAimPitchLag, mAimYawLag, 0), mAimRotationDelta, deltaSeconds, LagSpeed);
	mAimPitchLag = FMath::ClampAngle(float(lag.Pitch), -MaxLag, MaxLag);
	mAimYawLag = FMath::ClampAngle(float(lag.Yaw), -MaxLag, MaxLag);
	if (mCharacter->GetController())
	{
		mAimRotation = mCharacter->GetControlRotation();
	}
	mAimRotationDelta = UKismetMathLibrary::NormalizedDeltaRotator(mAimRotation, mAimRotationLastTick);
	mAimRotationLastTick = mAimRotation;
}

void UQPAnimPlayer1p::UpdateDirections()
{
	mDesiredDirection = GetYaw(mAccelerationLocalNormalized);
	const double cosine = FMath::Clamp(mVelocityLocalNormalizedLastTick | mAccelerationLocalNormalized, -1., 1.);
	mChangeDirectionAngle =
		FMath::IsNearlyZero(mAccelerationVectorLength) ? 0.f : float(FMath::RadiansToDegrees(FMath::Acos(cosine)));
}

void UQPAnimPlayer1p::UpdateLean()
{
	FVector away = mActorTransform.GetLocation() - mStandingStillLocation;
	away.Z = 0;
	mStandingStillLeanDirection = GetYaw(mActorTransform.GetRotation().UnrotateVector(away));
	mStandingStillLeanDistance = float(away.Size());
	mPlayStopLean = mStandingStill && !mStandingStillLastTick;
	if (mPlayStopLean)
	{
		mStandingStillStopDirection = mStandingStillLeanDirection;
	}
}

void UQPAnimPlayer1p::UpdateFeet()
{
	constexpr float MaxSpeed = 100.f;
	mAG_UseFootIK = mSpeed < MaxSpeed && mMovementMode == MOVE_Walking;
	mIKFootLRotationOffset = FRotator::ZeroRotator;
	mIKFootRRotationOffset = FRotator::ZeroRotator;
	mIKFootLOffset = mAG_UseFootIK ? PlaceFoot(LeftFoot, mIKFootLRotationOffset) : 0.f;
	mIKFootROffset = mAG_UseFootIK ? PlaceFoot(RightFoot, mIKFootRRotationOffset) : 0.f;
	mAG_MinIkFootOffsetVector = FVector(0, 0, FMath::Min(mIKFootLOffset, mIKFootROffset));
	mAG_IkFootLOffsetVector = FVector(0, 0, mIKFootLOffset);
	mAG_IkFootROffsetVector = FVector(0, 0, mIKFootROffset);
}

float UQPAnimPlayer1p::PlaceFoot(FName socket, FRotator& out_rotation) const
{
	constexpr double Reach = 150.;
	const FTransform root = mSkeletalmeshComponent->GetSocketTransform(RootBone);
	FVector from = mSkeletalmeshComponent->GetSocketLocation(socket);
	from.Z = root.GetLocation().Z;
	FCollisionObjectQueryParams ground;
	ground.AddObjectTypesToQuery(ECC_WorldStatic);
	ground.AddObjectTypesToQuery(ECC_WorldDynamic);
	FCollisionQueryParams params;
	params.AddIgnoredActor(mCharacter);
	FHitResult hit;
	if (!GetWorld()->LineTraceSingleByObjectType(hit, from, from - FVector(0, 0, Reach), ground, params))
	{
		return 0.f;
	}
	const FVector normal = root.GetRotation().UnrotateVector(hit.ImpactNormal);
	out_rotation = FRotationMatrix::MakeFromXZ(FVector(normal.Z, 0, -normal.X), normal).Rotator();
	// Rounded to whole centimeters, otherwise the feet would tremble.
	return float(FMath::Clamp(int32(hit.Location.Z - from.Z), -40, 10));
}

void UQPAnimPlayer1p::UpdateLadder()
{
	const UQPCharacterMovementComponent* const movement = mCharacter->GetQPMovementComponent();
	const UQPLadderComponent* const ladder = movement ? movement->GetOnLadder() : nullptr;
	if (mCustomMovementMode == ECustomMovementMode::CMM_Ladder && ladder && mCharacter->GetController())
	{
		m1pLadderMeshRotation = float(ladder->GetComponentRotation().Yaw - mCharacter->GetControlRotation().Yaw);
		m1pLadderLookYaw = GetYaw(mActorTransform.GetRotation().UnrotateVector(ladder->GetForwardVector().GetSafeNormal()));
	}
	m1pLadderAimPitch = ToArmRotator(FMath::ClampAngle(mAimPitch, -45.f, 35.f));
	m1pLadderMeshRotator = FRotator(0, m1pLadderMeshRotation, 0);
	m1pLadderIsClimbing = mSpeedZ != 0.f;
}

void UQPAnimPlayer1p::UpdateZipline()
{
	const UQPCharacterMovementComponent* const movement = mCharacter->GetQPMovementComponent();
	if (mCustomMovementMode == ECustomMovementMode::CMM_Zipline && movement)
	{
		m1pZiplineAimYaw =
			GetYaw(mActorTransform.GetRotation().UnrotateVector(movement->GetZiplineDataRef().Direction).GetSafeNormal());
		m1pZiplineAimPitchRotator = ToArmRotator(mAimPitch);
	}
}

void UQPAnimPlayer1p::UpdateHoverPack(float deltaSeconds)
{
	m1pHoverPackAimPitch = ToArmRotator(mAimPitch);
	const FRotator lag =
		FMath::RInterpTo(FRotator(mAimPitchLag, mAimYawLag, 0), m1pHoverPackAimRotationDelta, deltaSeconds, LagSpeed);
	m1pHoverPackAimPitchYawLag = FMath::ClampAngle(float(lag.Yaw), -MaxLag, MaxLag);
	m1pHoverPackAimRotation = mCharacter->GetActorRotation();
	m1pHoverPackAimRotationDelta =
		UKismetMathLibrary::NormalizedDeltaRotator(m1pHoverPackAimRotation, m1pHoverPackRotationLastTick);
	m1pHoverPackRotationLastTick = m1pHoverPackAimRotation;
}

void UQPAnimPlayer1p::UpdateGraphAim()
{
	constexpr float FullLeanDistance = 50.f;
	mAG_StandingStillLeanDistanceAlpha = mStandingStillLeanDistance / FullLeanDistance;
	mAG_InvertedAimPitch = -mAimPitch;
	mAG_InvertedAimYawRotator = FRotator(0, -mAimYaw, 0);
	mAG_InvertedAimPitchRotator = ToArmRotator(mAimPitch);
	mAG_AimPitchRotatorParachute = ToArmRotator(FMath::ClampAngle(mAimPitch, -90.f, 15.f));
	mAG_AimPitchRotatorSwimClamped = ToArmRotator(FMath::ClampAngle(mAimPitch, -90.f, 0.f));
	mAG_CrouchArmRotator = FRotator(UKismetMathLibrary::MapRangeClamped(mPlayerArmTranslationCached.Z, 0, -64, 0, -12.5), 0, 0);
}

void UQPAnimPlayer1p::UpdateGraphMovement()
{
	constexpr float SprintSpeed = 900.f;
	constexpr float RunSpeed = 850.f;
	constexpr float LeanDistanceOfRunning = 50.f;
	constexpr float LongFallSpeed = 1651.f;
	constexpr float ShortFallSpeed = 500.f;
	mAG_HasPositiveVectorLength = mAccelerationVectorLength > 0.f;
	mAG_HasNoAcceleration = mAccelerationVectorLength == 0.f;
	mAG_IsWalking = mMovementMode == MOVE_Walking;
	mAG_IsSwimming = mMovementMode == MOVE_Swimming;
	mAG_IsFalling = mMovementMode == MOVE_Falling;
	mAG_IsJumping = mAG_IsFalling && mSpeedZ > 0.f;
	mAG_IdleToRunTransition = mAG_IsWalking && mStandingStillLeanDistance > LeanDistanceOfRunning && mSpeed > 0.f;
	mAG_RunToSprintTransition = mSpeed >= SprintSpeed;
	mAG_SprintToRunTransition = mSpeed < RunSpeed;
	mAG_RunToChangeDirectionTransition = mPlayDirectionChange || mPlayStop;
	mAG_JumpLoopToFallingTransition = mSpeedZ < -LongFallSpeed;
	mAG_FallingToJumpLoopTransition = mSpeedZ > -ShortFallSpeed;
	mAG_SwimToIdle = mAG_IsWalking && mAG_HasNoAcceleration;
	mAG_SlidePlayRate = float(UKismetMathLibrary::MapRangeClamped(mSpeed, 240, SprintSpeed, 0.4, 2));
	mAG_UseArmBaseRotation = true;
}

void UQPAnimPlayer1p::UpdateGraphEquipment()
{
	const bool needsBothHands = mArmSlotType == EArmEquipment::AE_Rifle || mArmSlotType == EArmEquipment::AE_Generic2Hand ||
								mArmSlotType == EArmEquipment::AE_PortableMiner;
	// mAG_IsOnLadder is one update old here, so the boom box is held one update too long.
	const bool carriesMusic = mArmSlotType == EArmEquipment::AE_BoomBox && !mAG_IsOnLadder;
	AG_UseHandIK = !mIsPlayingAnyMontagesCached && (needsBothHands || carriesMusic);
	mAG_NothingEquipped = mArmSlotType == EArmEquipment::AE_None;
	mAG_TurnInPlaceArms = mTurnInPlaceRight && mAG_NothingEquipped && !mIsPlayerCrouchedCached;
	mAG_SprintToRun_02 = mAG_SprintToRunTransition && mAG_NothingEquipped;
	mAG_RunToSprint_02 = mAG_RunToSprintTransition && mAG_NothingEquipped;
	mAG_IsOnLadder = mMovementMode == MOVE_Custom && mCustomMovementMode == ECustomMovementMode::CMM_Ladder;
	mAG_MovingOnLadder = mSpeedZ != 0.f;
	mAG_NoAOBlend = mAG_IsSwimming || mAG_IsOnLadder || mIsParachuteDeployed;
}
