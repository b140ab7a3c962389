#include "Camera/PlayerCameraManager.h"
#include "Character/QPCharacterPlayer.h"
#include "InputActionValue.h"
#include "Player/QPPlayerController.h"
#include "Settings/QPGameUserSettings.h"

static const FString FOVOption(TEXT("QP.FOV"));

void AQPPlayerController::SubscribeToFOV()
{
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		FOptionUpdated listener;
		listener.BindDynamic(this, &AQPPlayerController::OnFOVUpdated);
		settings->SubscribeToDynamicOptionUpdate(FOVOption, listener);
		OnFOVUpdated(FOVOption);
	}
}

void AQPPlayerController::OnFOVUpdated(FString cvar)
{
	mDefaultFOV = int32(UQPGameUserSettings::GetQPGameUserSettings()->GetFloatOptionValue(cvar));
	UpdateCameraManagerDefaultFOV();
}

void AQPPlayerController::UpdateCameraManagerDefaultFOV()
{
	if (PlayerCameraManager)
	{
		PlayerCameraManager->DefaultFOV = float(mIsPhotoMode ? mPhotoModeFOV : mDefaultFOV);
	}
}

void AQPPlayerController::EnablePhotoMode(bool isEnabled)
{
	mIsPhotoMode = isEnabled;
	SetMappingContextBound(mMappingContextPhotoMode, isEnabled, ModePriority);
	// Each visit begins with what the player is used to.
	mPhotoModeFOV = mDefaultFOV;
	if (AQPCharacterPlayer* const character = GetPawn<AQPCharacterPlayer>())
	{
		character->OnPhotoModeToggled(isEnabled);
	}
	UpdateCameraManagerDefaultFOV();
	TogglePhotoModeInstructionsWidget();
}

void AQPPlayerController::TogglePhotoMode()
{
	if (!GetDisabledInputGate().mPhotoMode)
	{
		EnablePhotoMode(!mIsPhotoMode);
	}
}

void AQPPlayerController::Input_TogglePhotoMode(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero() && !IsPauseMenuOpen())
	{
		TogglePhotoMode();
	}
}

void AQPPlayerController::Input_PhotoModeFOVScroll(const FInputActionValue& actionValue)
{
	const float wanted = float(mPhotoModeFOV) - actionValue.Get<float>();
	mPhotoModeFOV = int32(FMath::Clamp(wanted, float(mMinPhotoModeFOV), float(mMaxPhotoModeFOV)));
	UpdateCameraManagerDefaultFOV();
}

void AQPPlayerController::Input_PhotoModeToggleHiRes(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero() && mIsPhotoMode)
	{
		ToggleHiResPhotoMode();
	}
}

void AQPPlayerController::Input_PhotoModeToggleInstructionWidget(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		TogglePhotoModeInstructionsWidgetVisibility();
	}
}
