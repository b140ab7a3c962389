#include "AkGameplayStatics.h"
#include "Buildables/QPBuildable.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Creatures/QPNoise.h"
#include "Engine/World.h"
#include "Player/QPPlayerController.h"
#include "PlayerCamera.h"
#include "PlayerHazards.h"
#include "PlayerKeys.h"
#include "ProxmeshManager.h"

// Jumping, crouching and sliding: camera, noises and effects. The movement itself is in UQPCharacterMovementComponent.

namespace
{
	/** Eye heights above the feet, in cm. */
	constexpr float CrouchedEyes = 96.f;
	constexpr float SlidingEyes = 48.f;
}

void AQPCharacterPlayer::Jump()
{
	const AQPPlayerController* const controller = GetQPPlayerController();
	// Does not check a replayed jump again, because it was allowed when the player made it.
	if (bClientUpdating || !controller || !controller->GetDisabledInputGate().mJump)
	{
		Super::Jump();
	}
}

bool AQPCharacterPlayer::CanJumpInternal_Implementation() const
{
	const UQPCharacterMovementComponent* const movement = GetQPMovementComponent();
	return movement->IsSwimming() || movement->IsClimbingOnLadder() || (movement->CanAttemptJump() && HasJumpLeft());
}

void AQPCharacterPlayer::CheckJumpInput(float deltaTime)
{
	// Starts the climb in the movement step, so that client and server start it at the same location.
	if (bPressedJump && JumpKeyHoldTime == 0.f)
	{
		GetQPMovementComponent()->AttemptLedgeClimb();
	}
	Super::CheckJumpInput(deltaTime);
}

void AQPCharacterPlayer::OnJumped_Implementation()
{
	UQPCharacterMovementComponent* const movement = GetQPMovementComponent();
	const bool isBoostJump = movement->IsBoostJump();
	// A manipulated client can jump many times in a moment, for example in water. Far above the speed of a slide, jumps no longer help.
	constexpr double FastestBoost = 10000;
	if (isBoostJump && movement->Velocity.SizeSquared2D() < FMath::Square(FastestBoost))
	{
		const float multiplier = movement->GetBoostJumpVelocityMultiplier();
		movement->Velocity *= FVector(multiplier, multiplier, 1);
	}
	const double now = GetWorld()->GetTimeSeconds();
	if (HasAuthority() && Exchange(mKeys->mLastJump, now) != now)
	{
		// Sent at most once per frame, because a manipulated client can jump many times in one.
		Multicast_PlayJumpEffects(isBoostJump);
	}
	if (IsLocallyControlled() && !bClientUpdating)
	{
		PlayJumpEffects(isBoostJump);
	}
}

void AQPCharacterPlayer::Multicast_PlayJumpEffects_Implementation(bool isBoostJump)
{
	if (!IsLocallyControlled())
	{
		PlayJumpEffects(isBoostJump);
	}
}

UQPLadderComponent* AQPCharacterPlayer::GetCurrentLadderComponent() const
{
	return GetQPMovementComponent()->GetOnLadder();
}

void AQPCharacterPlayer::KeepMesh3POnGround()
{
	if (IsRagdolled())
	{
		return;
	}
	const AQPCharacterPlayer* const standing = GetDefault<AQPCharacterPlayer>(GetClass());
	FVector place = mMesh3P->GetRelativeLocation();
	// On a zipline, the body is moved up, so that the raised hands reach the wire.
	constexpr double RaisedHands = 75;
	place.Z = standing->mMesh3P->GetRelativeLocation().Z + standing->GetCapsuleComponent()->GetUnscaledCapsuleHalfHeight() -
			  GetCapsuleComponent()->GetUnscaledCapsuleHalfHeight() + (GetQPMovementComponent()->IsOnZipline() ? RaisedHands : 0);
	mMesh3P->SetRelativeLocation(place);
}

bool AQPCharacterPlayer::CanCrouch() const
{
	return !mHazards->mIsInWater && Super::CanCrouch();
}

void AQPCharacterPlayer::OnStartCrouch(float halfHeightAdjust, float scaledHalfHeightAdjust)
{
	Super::OnStartCrouch(halfHeightAdjust, scaledHalfHeightAdjust);
	KeepMesh3POnGround();
	mCamera->MoveEyes(CrouchedEyes, mCrouchSpeed);
}

void AQPCharacterPlayer::OnEndCrouch(float halfHeightAdjust, float scaledHalfHeightAdjust)
{
	Super::OnEndCrouch(halfHeightAdjust, scaledHalfHeightAdjust);
	KeepMesh3POnGround();
	mCamera->MoveEyes(FCamera::StandingEyes, mCrouchSpeed);
}

void AQPCharacterPlayer::OnZiplineStarted()
{
	constexpr float HangingEyes = 236.f;
	KeepMesh3POnGround();
	mCamera->MoveEyes(HangingEyes, mCrouchSpeed);
}

void AQPCharacterPlayer::OnZiplineEnded()
{
	KeepMesh3POnGround();
	mCamera->MoveEyes(FCamera::StandingEyes, mCrouchSpeed);
}

void AQPCharacterPlayer::OnSlideHeightChanged(float halfHeightAdjust, float scaledHalfHeightAdjust)
{
	// Like OnStartCrouch, but the height of the eyes depends on whether the character slides.
	Super::OnStartCrouch(halfHeightAdjust, scaledHalfHeightAdjust);
	KeepMesh3POnGround();
	IsSliding() ? mCamera->MoveEyes(SlidingEyes, mCrouchSpeed) : mCamera->MoveEyes(CrouchedEyes, mSlideToCrouchSpeed);
}

bool AQPCharacterPlayer::IsSliding() const
{
	return GetQPMovementComponent()->IsSliding();
}

bool AQPCharacterPlayer::IsTryingToUnslide() const
{
	return GetQPMovementComponent()->IsTryingToUnslide();
}

void AQPCharacterPlayer::OnRep_IsSliding()
{
	GetQPMovementComponent()->SetReplicatedIsSliding(mReplicatedIsSliding);
}

void AQPCharacterPlayer::TickSliding()
{
	const bool isSliding = IsSliding();
	if (HasAuthority())
	{
		mReplicatedIsSliding = isSliding;
		const double now = GetWorld()->GetTimeSeconds();
		if (!isSliding)
		{
			mNextSlideNoiseTime = 0;
		}
		else if (now >= mNextSlideNoiseTime)
		{
			MakeSlidingNoise();
			mNextSlideNoiseTime = now + mSlideNoiseFrequency;
		}
	}
	if (isSliding && !mIsSlideShown)
	{
		mIsSlideShown = true;
		IsLocallyControlled() ? OnSlideStartLocal() : OnSlideStartSimulated();
	}
	else if (mIsSlideShown && !isSliding && !IsTryingToUnslide())
	{
		mIsSlideShown = false;
		IsLocallyControlled() ? OnSlideEndLocal() : OnSlideEndSimulated();
	}
}

void AQPCharacterPlayer::MakeSlidingNoise()
{
	UQPNoise::MakeNoiseOfType(mSlideNoise, this, GetActorLocation());
}

// Running into buildings

void AQPCharacterPlayer::UpdateBonk(const FRotator& viewRotation, const FVector& viewLocation)
{
	constexpr double Reach = 50;
	const double now = GetWorld()->GetTimeSeconds();
	const FVector velocity = GetVelocity();
	if (mBonkClasses.IsEmpty() || now < mNextBonkTime || velocity.SizeSquared() < FMath::Square(mMinBonkVelocity))
	{
		return;
	}
	FHitResult hit;
	GetWorld()->LineTraceSingleByChannel(hit, viewLocation, viewLocation + viewRotation.Vector() * Reach, ECC_Camera,
		FCollisionQueryParams(TEXT("Bonk"), false, this));
	const AProxmeshManager* const manager = AProxmeshManager::GetInstanceManager(this);
	FInstanceHandle instance;
	if (manager && hit.GetActor() == manager && (velocity | hit.ImpactNormal) <= 0 && manager->ResolveHit(hit, instance) &&
		mBonkClasses.Contains(instance.GetOwnerClass()))
	{
		UAkGameplayStatics::PostEventAtLocation(mBonkSound, hit.ImpactPoint, FRotator::ZeroRotator, this);
		mNextBonkTime = now + mMinTimeBetweenBonk;
	}
}
