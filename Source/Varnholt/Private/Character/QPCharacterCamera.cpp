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

// A change to third person is made at once, and then the camera draws back. One to first person begins with the camera coming close, and
// is made when it is there.

namespace
{
	/** How near the arm's length has to come to the one that is wanted. */
	constexpr float CameraArrived = 1.f;
}

void AQPCharacterPlayer::InitializePreferredCameraMode()
{
	SetCameraMode(IsCinematicControlled() ? mCinematicPlayerSettings.CinematicCameraMode : mPlayerPreferredCameraMode);
}

void AQPCharacterPlayer::SetCameraMode(ECameraMode mode)
{
	if (mode == mCurrentCameraMode || !IsLocallyControlled())
	{
		return;
	}
	mTargetCameraMode = mCurrentCameraMode = mode;
	TellEquipmentOfCameraMode(&AQPEquipment::OnCameraModeChanged);
	ApplyCurrentCameraMode();
	TellEquipmentOfCameraMode(&AQPEquipment::OnPostCameraModeChanged);
	mOnPlayerCameraModeChanged.Broadcast(mode);
}

void AQPCharacterPlayer::ApplyCurrentCameraMode()
{
	if (mCurrentCameraMode == ECameraMode::ECM_FirstPerson)
	{
		SetFirstPersonMode();
	}
	else if (mCurrentCameraMode == ECameraMode::ECM_ThirdPerson)
	{
		SetThirdPersonMode();
	}
}

void AQPCharacterPlayer::LeaveCameraMode()
{
	mTargetCameraMode = mCurrentCameraMode = ECameraMode::ECM_None;
	TellEquipmentOfCameraMode(&AQPEquipment::OnCameraModeChanged);
	SetMeshViewModeFirstPerson(false);
	TellEquipmentOfCameraMode(&AQPEquipment::OnPostCameraModeChanged);
	ResetTubeCamera();
}

void AQPCharacterPlayer::TellEquipmentOfCameraMode(void (AQPEquipment::*event)(ECameraMode))
{
	for (AQPEquipment* const equipment : mActiveEquipments)
	{
		if (IsValid(equipment))
		{
			(equipment->*event)(mCurrentCameraMode);
		}
	}
}

void AQPCharacterPlayer::SetFirstPersonMode()
{
	SetMeshViewModeFirstPerson(true);
	mSpringArmComponent->bDoCollisionTest = false;
	mSpringArmComponent->bEnableCameraLag = false;
	mSpringArmComponent->TargetArmLength = mTargetCameraDistance = 0.f;
	mSpringArmComponent->SocketOffset = mTargetCameraOffset = FVector::ZeroVector;
	mTargetCameraFOV = mDefaultFOV;
	SetHeadgearVisibleToOwner(false);
}

void AQPCharacterPlayer::SetThirdPersonMode()
{
	SetMeshViewModeFirstPerson(false);
	mSpringArmComponent->bDoCollisionTest = true;
	mSpringArmComponent->bEnableCameraLag = true;
	mSpringArmComponent->TargetArmLength = mStartCameraDistance3PTransition;
	mTargetCameraDistance = mCameraDistanceDefault3P;
	mTargetCameraOffset = mCameraOffset3P;
	SetHeadgearVisibleToOwner(true);
}

void AQPCharacterPlayer::SetFirstPersonTransition()
{
	mTargetCameraDistance = mCutoffCameraDistance1PTransition;
	mTargetCameraOffset = FVector::ZeroVector;
	mTargetCameraFOV = mDefaultFOV;
}

void AQPCharacterPlayer::SetMeshViewModeFirstPerson(bool isFirstPerson)
{
	const bool isLocal = IsLocallyControlled();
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
	show(*GetMesh1P(), isFirstPerson, mAnimInstanceClass1P);
	show(*mMesh3P, !isFirstPerson, mAnimInstanceClass);
	mMesh3P->SetCastShadow(!isFirstPerson);
}

void AQPCharacterPlayer::SetHeadgearVisibleToOwner(bool visible)
{
	if (IsValid(mHelmetMesh.Get()))
	{
		mHelmetMesh->SetOwnerNoSee(!visible);
		UQPBlueprintFunctionLibrary::OccludeOutlineByComponent(mHelmetMesh, visible);
	}
	if (IsValid(mHat.Get()))
	{
		mHat->SetOwnerNoSee(!visible);
	}
}

// Changes between the two.

void AQPCharacterPlayer::TransitionToCameraMode(ECameraMode mode)
{
	if (mode == mTargetCameraMode)
	{
		return;
	}
	if (mode == mCurrentCameraMode)
	{
		mTargetCameraMode = mode;
		ApplyCurrentCameraMode();
	}
	else if (mode == ECameraMode::ECM_FirstPerson)
	{
		mTargetCameraMode = mode;
		SetFirstPersonTransition();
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
		mPlayerPreferredCameraMode =
			mTargetCameraMode == ECameraMode::ECM_ThirdPerson ? ECameraMode::ECM_FirstPerson : ECameraMode::ECM_ThirdPerson;
		TransitionToCameraMode(mPlayerPreferredCameraMode);
	}
}

// Each frame, for the player at this machine.

void AQPCharacterPlayer::CameraTick(float deltaSeconds)
{
	float& length = mSpringArmComponent->TargetArmLength;
	length = FMath::FInterpConstantTo(length, mTargetCameraDistance, deltaSeconds, mCameraOffsetInterpolationSpeed);
	mSpringArmComponent->SocketOffset =
		FMath::VInterpTo(mSpringArmComponent->SocketOffset, mTargetCameraOffset, deltaSeconds, mCameraDistanceInterpolationSpeed);
	mCameraComponent->SetFieldOfView(
		FMath::FInterpTo(mCameraComponent->FieldOfView, mTargetCameraFOV, deltaSeconds, mCameraFOVInterpolationSpeed));
	if (mTargetCameraMode != mCurrentCameraMode && FMath::Abs(length - mTargetCameraDistance) <= CameraArrived)
	{
		SetCameraMode(mTargetCameraMode);
	}
}

void AQPCharacterPlayer::TickCameraOffset(float deltaSeconds)
{
	mCameraHeightAlpha = FMath::Clamp(mCameraHeightAlpha + deltaSeconds * mCameraOffsetBlendSpeed, 0.f, 1.f);
	const float height =
		float(FMath::Ease(mCameraHeightStart, mCameraHeightTarget, mCameraHeightAlpha, EEasingFunc::EaseInOut, 3));
	mEyeHeight = height + GetCapsuleComponent()->GetScaledCapsuleHalfHeight();
	mArmBoneLocation = mEyeHeight - StandingEyes;
	mSpringArmComponent->SetRelativeLocation(
		FVector(mCameraForwardOffset, 0, height), false, nullptr, ETeleportType::TeleportPhysics);
	if (const FVector offset = TickTubeCamera(deltaSeconds); !offset.IsZero())
	{
		mSpringArmComponent->AddWorldOffset(offset);
	}
}

void AQPCharacterPlayer::MoveEyes(float height, float speed)
{
	const float halfHeight = GetCapsuleComponent()->GetScaledCapsuleHalfHeight();
	mCameraHeightStart = mEyeHeight - halfHeight;
	mCameraHeightTarget = height - halfHeight;
	mCameraHeightAlpha = 0.f;
	mCameraOffsetBlendSpeed = speed;
	TickCameraOffset(0.f);
}

// What the player sees.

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
