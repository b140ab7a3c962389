#include "Camera/PlayerCameraManager.h"
#include "GameFramework/HUD.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"

void APlayerController::GetPlayerViewPoint(FVector& outLocation, FRotator& outRotation) const
{
	if (PlayerCameraManager)
	{
		PlayerCameraManager->GetCameraViewPoint(outLocation, outRotation);
	}
	else if (const AActor* const target = GetViewTarget(); target != this)
	{
		target->GetActorEyesViewPoint(outLocation, outRotation);
	}
	else
	{
		GetActorEyesViewPoint(outLocation, outRotation);
	}
}

AActor* APlayerController::GetViewTarget() const
{
	AActor* const target = PlayerCameraManager ? PlayerCameraManager->GetViewTarget() : nullptr;
	return target ? target : Super::GetViewTarget();
}

void APlayerController::SetViewTarget(AActor* viewTarget, FViewTargetTransitionParams transition)
{
	if (PlayerCameraManager)
	{
		PlayerCameraManager->SetViewTarget(viewTarget, transition);
	}
}

void APlayerController::UpdateRotation(float deltaTime)
{
	FRotator delta = Exchange(RotationInput, FRotator::ZeroRotator);
	FRotator rotation = GetControlRotation();
	if (PlayerCameraManager)
	{
		PlayerCameraManager->ProcessViewRotation(deltaTime, rotation, delta);
	}
	SetControlRotation(rotation);
	if (APawn* const pawn = GetPawnOrSpectator())
	{
		pawn->FaceRotation(rotation, deltaTime);
	}
}

void APlayerController::GetAudioListenerPosition(FVector& outLocation, FVector& outFront, FVector& outRight) const
{
	FRotator rotation;
	GetPlayerViewPoint(outLocation, rotation);
	const FQuat direction = rotation.Quaternion();
	outFront = direction.GetAxisX();
	outRight = direction.GetAxisY();
}

void APlayerController::SetCinematicMode(
	bool cinematic, bool hidePlayer, bool affectsHUD, bool affectsMovement, bool affectsTurning)
{
	bCinematicMode = cinematic;
	if (hidePlayer && bHidePawnInCinematicMode != cinematic)
	{
		bHidePawnInCinematicMode = cinematic;
		if (APawn* const pawn = GetPawn())
		{
			pawn->SetActorHiddenInGame(cinematic);
		}
	}
	if (affectsHUD && MyHUD)
	{
		MyHUD->bShowHUD = !cinematic;
	}
	// Calls SetIgnoreMoveInput only on a change, because each call with true has to be undone by one call with false.
	if (affectsMovement && bCinemaDisableInputMove != cinematic)
	{
		bCinemaDisableInputMove = cinematic;
		SetIgnoreMoveInput(cinematic);
	}
	if (affectsTurning && bCinemaDisableInputLook != cinematic)
	{
		bCinemaDisableInputLook = cinematic;
		SetIgnoreLookInput(cinematic);
	}
}
