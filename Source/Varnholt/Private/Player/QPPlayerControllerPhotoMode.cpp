#include "Camera/PlayerCameraManager.h"
#include "Character/QPCharacterPlayer.h"
#include "HAL/PlatformProcess.h"
#include "InputActionValue.h"
#include "Interface/QPHUD.h"
#include "Misc/App.h"
#include "Misc/DateTime.h"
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
		// Removes a field of view that was locked, for example by a camera flight. It would override the new value.
		PlayerCameraManager->UnlockFOV();
	}
}

void AQPPlayerController::EnablePhotoMode(bool isEnabled)
{
	mIsPhotoMode = isEnabled;
	SetMappingContextBound(mMappingContextPhotoMode, isEnabled, ModePriority);
	// Photo mode always starts with the usual field of view.
	mPhotoModeFOV = mDefaultFOV;
	if (AQPHUD* const hud = GetHUD<AQPHUD>())
	{
		hud->SetSelvoMode(isEnabled);
	}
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

FString AQPPlayerController::GetScreenshotPath(bool isHighRes) const
{
	const FString time = FDateTime::Now().ToString().Replace(TEXT("."), TEXT(""));
	return FString::Printf(TEXT("Shot nosuffix filename=\"%sMy Games/%s/Screenshots/Screenshot%s\""),
		*FPlatformProcess::UserDir(), FApp::GetProjectName(), *(time + TEXT(".png")));
}
