#include "Camera/CameraComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "GameFramework/SpringArmComponent.h"
#include "Interface/QPCineCameraComponent.h"
#include "PlayerCamera.h"

// Camera of the advanced photo mode. It replaces the usual camera at the end of the spring arm, and is destroyed some time after its last
// use.

UQPCineCameraComponent* AQPCharacterPlayer::GetCinematicCameraComponent() const
{
	return mCamera->mLens.Get();
}

void AQPCharacterPlayer::Photo_SetAdvancedPhotoMode(bool enabled)
{
	UQPCineCameraComponent* camera = GetCinematicCameraComponent();
	if (!camera && !enabled)
	{
		return;
	}
	if (!camera)
	{
		camera = NewObject<UQPCineCameraComponent>(this, TEXT("AdvancedPhotoModeCineCamera"), RF_Transient);
		mCamera->mLens = camera;
		camera->SetupAttachment(mSpringArmComponent, USpringArmComponent::SocketName);
		camera->RegisterComponent();
	}
	enabled ? camera->StopDelayedDestruction() : camera->StartDelayedDestruction();
	camera->SetActive(enabled);
	mCameraComponent->SetActive(!enabled);
}

void AQPCharacterPlayer::Photo_ToggleAdvancedPhotoMode()
{
	const UQPCineCameraComponent* const camera = GetCinematicCameraComponent();
	Photo_SetAdvancedPhotoMode(!camera || !camera->IsActive());
}
