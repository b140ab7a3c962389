#include "Camera/PlayerCameraManager.h"

#include "Engine/LocalPlayer.h"
#include "GameFramework/PlayerController.h"

void APlayerCameraManager::InitializeFor(APlayerController* controller)
{
	PCOwner = controller;
	SetViewTarget(controller);
}

void APlayerCameraManager::SetViewTarget(AActor* newViewTarget, FViewTargetTransitionParams)
{
	ViewTarget = newViewTarget ? newViewTarget : PCOwner.Get();
	UpdateCamera(0.f);
}

void APlayerCameraManager::UpdateCamera(float deltaTime)
{
	if (!IsValid(ViewTarget))
	{
		ViewTarget = PCOwner;
	}
	ViewTarget->CalcCamera(deltaTime, View);
	if (ULocalPlayer* const player = PCOwner->GetLocalPlayer())
	{
		player->LastViewLocation = View.Location;
	}
}

void APlayerCameraManager::GetCameraViewPoint(FVector& outLocation, FRotator& outRotation) const
{
	outLocation = View.Location;
	outRotation = View.Rotation;
}

void APlayerCameraManager::ProcessViewRotation(float, FRotator& viewRotation, FRotator& deltaRotation)
{
	constexpr double Steepest = 89.9;
	viewRotation += deltaRotation;
	viewRotation.Pitch = FMath::Clamp(FRotator::NormalizeAxis(viewRotation.Pitch), -Steepest, Steepest);
	deltaRotation = FRotator::ZeroRotator;
}
