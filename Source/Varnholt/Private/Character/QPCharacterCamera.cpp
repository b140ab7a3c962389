#include "Animation/AnimInstance.h"
#include "Camera/CameraComponent.h"
#include "Camera/PlayerCameraManager.h"
#include "CameraAnimationSequence.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Equipment/QPEquipment.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/SpringArmComponent.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Player/QPPlayerController.h"
#include "PlayerCamera.h"

// The camera mode changes to first person only when the camera has arrived at the head.

namespace
{
	/** Tolerance for the length of the spring arm, in cm */
	constexpr float CameraArrived = 1.f;
}

void AQPCharacterPlayer::FCamera::Begin()
{
	mPlayer.SetCameraMode(
		mPlayer.IsCinematicControlled() ? mPlayer.mCinematicPlayerSettings.CinematicCameraMode : mPreferredMode);
}

void AQPCharacterPlayer::SetCameraMode(ECameraMode mode)
{
	if (mode == mCamera->mMode || !IsLocallyControlled())
	{
		return;
	}
	mCamera->mTargetMode = mCamera->mMode = mode;
	mCamera->TellEquipment(&AQPEquipment::OnCameraModeChanged);
	mCamera->ApplyMode();
	mCamera->TellEquipment(&AQPEquipment::OnPostCameraModeChanged);
	mOnPlayerCameraModeChanged.Broadcast(mode);
}

void AQPCharacterPlayer::FCamera::ApplyMode()
{
	if (mMode == ECameraMode::ECM_FirstPerson)
	{
		SetFirstPersonMode();
	}
	else if (mMode == ECameraMode::ECM_ThirdPerson)
	{
		SetThirdPersonMode();
	}
}

void AQPCharacterPlayer::FCamera::Leave()
{
	mTargetMode = mMode = ECameraMode::ECM_None;
	TellEquipment(&AQPEquipment::OnCameraModeChanged);
	ShowMeshes(false);
	TellEquipment(&AQPEquipment::OnPostCameraModeChanged);
	LeaveTube();
}

void AQPCharacterPlayer::FCamera::TellEquipment(void (AQPEquipment::*event)(ECameraMode))
{
	for (AQPEquipment* const equipment : mPlayer.mActiveEquipments)
	{
		if (IsValid(equipment))
		{
			(equipment->*event)(mMode);
		}
	}
}

void AQPCharacterPlayer::FCamera::SetFirstPersonMode()
{
	ShowMeshes(true);
	mPlayer.mSpringArmComponent->bDoCollisionTest = false;
	mPlayer.mSpringArmComponent->bEnableCameraLag = false;
	mPlayer.mSpringArmComponent->TargetArmLength = mTargetDistance = 0.f;
	mPlayer.mSpringArmComponent->SocketOffset = mTargetOffset = FVector::ZeroVector;
	mTargetFOV = mPlayer.mDefaultFOV;
	ShowHeadgear(false);
}

void AQPCharacterPlayer::FCamera::SetThirdPersonMode()
{
	ShowMeshes(false);
	mPlayer.mSpringArmComponent->bDoCollisionTest = true;
	mPlayer.mSpringArmComponent->bEnableCameraLag = true;
	mPlayer.mSpringArmComponent->TargetArmLength = mPlayer.mStartCameraDistance3PTransition;
	mTargetDistance = mPlayer.mCameraDistanceDefault3P;
	mTargetOffset = mPlayer.mCameraOffset3P;
	ShowHeadgear(true);
}

void AQPCharacterPlayer::FCamera::ApproachFirstPerson()
{
	mTargetDistance = mPlayer.mCutoffCameraDistance1PTransition;
	mTargetOffset = FVector::ZeroVector;
	mTargetFOV = mPlayer.mDefaultFOV;
}

void AQPCharacterPlayer::FCamera::ShowMeshes(bool isFirstPerson)
{
	const bool isLocal = mPlayer.IsLocallyControlled();
	const auto show = [isLocal](USkeletalMeshComponent& mesh, bool visible, TSubclassOf<UAnimInstance> animation)
	{
		mesh.SetVisibility(visible);
		mesh.SetAnimInstanceClass(visible ? animation.Get() : nullptr);
		mesh.SetComponentTickEnabled(visible);
		if (isLocal)
		{
			mesh.SetRenderCustomDepth(visible);
			mesh.SetCustomDepthStencilValue(visible ? 1 : 0);
		}
	};
	show(*mPlayer.GetMesh1P(), isFirstPerson, mPlayer.mAnimInstanceClass1P);
	show(*mPlayer.mMesh3P, !isFirstPerson, mPlayer.mAnimInstanceClass);
	mPlayer.mMesh3P->SetCastShadow(!isFirstPerson);
}

void AQPCharacterPlayer::FCamera::ShowHeadgear(bool visible)
{
	if (IsValid(mPlayer.mHelmetMesh.Get()))
	{
		mPlayer.mHelmetMesh->SetOwnerNoSee(!visible);
		UQPBlueprintFunctionLibrary::OccludeOutlineByComponent(mPlayer.mHelmetMesh, visible);
	}
	if (IsValid(mPlayer.mHat.Get()))
	{
		mPlayer.mHat->SetOwnerNoSee(!visible);
	}
}

void AQPCharacterPlayer::TransitionToCameraMode(ECameraMode mode)
{
	if (mode == mCamera->mTargetMode)
	{
		return;
	}
	if (mode == mCamera->mMode)
	{
		mCamera->mTargetMode = mode;
		mCamera->ApplyMode();
	}
	else if (mode == ECameraMode::ECM_FirstPerson)
	{
		mCamera->mTargetMode = mode;
		mCamera->ApproachFirstPerson();
	}
	else
	{
		SetCameraMode(mode);
	}
}

void AQPCharacterPlayer::ToggleCameraMode(bool force)
{
	if (mAllowCameraToggling || force)
	{
		mCamera->mPreferredMode =
			mCamera->mTargetMode == ECameraMode::ECM_ThirdPerson ? ECameraMode::ECM_FirstPerson : ECameraMode::ECM_ThirdPerson;
		TransitionToCameraMode(mCamera->mPreferredMode);
	}
}

// Ticks for the local player

void AQPCharacterPlayer::FCamera::Tick(float deltaSeconds)
{
	float& length = mPlayer.mSpringArmComponent->TargetArmLength;
	length = FMath::FInterpConstantTo(length, mTargetDistance, deltaSeconds, mPlayer.mCameraOffsetInterpolationSpeed);
	mPlayer.mSpringArmComponent->SocketOffset = FMath::VInterpTo(
		mPlayer.mSpringArmComponent->SocketOffset, mTargetOffset, deltaSeconds, mPlayer.mCameraDistanceInterpolationSpeed);
	mPlayer.mCameraComponent->SetFieldOfView(
		FMath::FInterpTo(mPlayer.mCameraComponent->FieldOfView, mTargetFOV, deltaSeconds, mPlayer.mCameraFOVInterpolationSpeed));
	if (mTargetMode != mMode && FMath::Abs(length - mTargetDistance) <= CameraArrived)
	{
		mPlayer.SetCameraMode(mTargetMode);
	}
}

void AQPCharacterPlayer::FCamera::TickHeight(float deltaSeconds)
{
	mHeightAlpha = FMath::Clamp(mHeightAlpha + deltaSeconds * mPlayer.mCameraOffsetBlendSpeed, 0.f, 1.f);
	const float height = float(FMath::Ease(mHeightStart, mHeightTarget, mHeightAlpha, EEasingFunc::EaseInOut, 3));
	mEyeHeight = height + mPlayer.GetCapsuleComponent()->GetScaledCapsuleHalfHeight();
	mEyesAboveStanding = mEyeHeight - StandingEyes;
	mPlayer.mSpringArmComponent->SetRelativeLocation(
		FVector(mForwardOffset, 0, height), false, nullptr, ETeleportType::TeleportPhysics);
	if (const FVector offset = TickInTube(deltaSeconds); !offset.IsZero())
	{
		mPlayer.mSpringArmComponent->AddWorldOffset(offset);
	}
}

void AQPCharacterPlayer::FCamera::MoveEyes(float height, float speed)
{
	const float halfHeight = mPlayer.GetCapsuleComponent()->GetScaledCapsuleHalfHeight();
	mHeightStart = mEyeHeight - halfHeight;
	mHeightTarget = height - halfHeight;
	mHeightAlpha = 0.f;
	mPlayer.mCameraOffsetBlendSpeed = speed;
	TickHeight(0.f);
}

ECameraMode AQPCharacterPlayer::GetCameraMode() const
{
	return mCamera->mMode;
}

ECameraMode AQPCharacterPlayer::GetTargetCameraMode() const
{
	return mCamera->mTargetMode;
}

void AQPCharacterPlayer::UsePreferredCameraMode()
{
	SetCameraMode(mCamera->mPreferredMode);
}

float AQPCharacterPlayer::GetArmBoneLocation() const
{
	return mCamera->mEyesAboveStanding;
}

void AQPCharacterPlayer::SetWantSprintBobbing(bool wantsSprintBobbing)
{
	mCamera->mWantsSprintBobbing = wantsSprintBobbing;
}

bool AQPCharacterPlayer::GetWantSprintBobbing() const
{
	return mCamera->mWantsSprintBobbing;
}

FVector AQPCharacterPlayer::GetPawnViewLocation() const
{
	const AQPPlayerController* const controller = Cast<AQPPlayerController>(GetInstigatorController());
	return controller && controller->PlayerCameraManager ? controller->PlayerCameraManager->GetCameraLocation()
														 : Super::GetPawnViewLocation();
}

void AQPCharacterPlayer::SetAsCurrentViewTarget()
{
	APlayerController* const controller = GetWorld()->GetFirstPlayerController();
	if (HasAuthority() && controller && controller->IsLocalController() && (!IsPossessed() || GetController() == controller))
	{
		controller->SetViewTarget(this);
	}
}

FVector AQPCharacterPlayer::GetCameraComponentWorldLocation() const
{
	return mCameraComponent->GetComponentLocation();
}

FVector AQPCharacterPlayer::GetCameraComponentForwardVector() const
{
	return mCameraComponent->GetForwardVector();
}

UCameraAnimationSequence* AQPCharacterPlayer::GetDesiredWalkHeadBobShake() const
{
	return mArmsEquipmentSlot->GetEquipmentInInventory() ? nullptr : mDefaultWalkHeadBobCameraAnim;
}

UCameraAnimationSequence* AQPCharacterPlayer::GetDesiredSprintHeadBobShake() const
{
	const AQPEquipment* const inHands = mArmsEquipmentSlot->GetEquipmentInInventory();
	return inHands ? inHands->mSprintHeadBobCameraAnim : mDefaultSprintHeadBobCameraAnim;
}
