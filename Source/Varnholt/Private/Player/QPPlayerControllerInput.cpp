#include "Engine/LocalPlayer.h"
#include "EnhancedInputSubsystems.h"
#include "Framework/QPGameplayTags.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPTutorialIntroManager.h"
#include "TimerManager.h"

void AQPPlayerController::SetupInputComponent()
{
	Super::SetupInputComponent();
	check(InputComponent);
	SetMappingContextBound(mMappingContextChords, true, TNumericLimits<int32>::Max());
	SetMappingContextBound(mMappingContext, true, GetMappingContextPriority());

	UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get());
	if (!input)
	{
		return;
	}
	const FQPGameplayTags::FInputTags& tags = FQPGameplayTags::Input;
	const auto bind = [this, input](const FGameplayTag& tag, void (AQPPlayerController::*handler)(const FInputActionValue&))
	{ input->BindActionByTag(tag, ETriggerEvent::Triggered, this, handler); };
	bind(tags.PlayerActions.Respawn, &AQPPlayerController::Input_Respawn);
	bind(tags.PlayerActions.AttentionPing, &AQPPlayerController::Input_AttentionPing);
	bind(tags.PlayerActions.TogglePhotoMode, &AQPPlayerController::Input_TogglePhotoMode);
	bind(tags.PhotoMode_FOVScrollAxis, &AQPPlayerController::Input_PhotoModeFOVScroll);
	bind(tags.PhotoMode_ToggleInstructionWidgetVisibility, &AQPPlayerController::Input_PhotoModeToggleInstructionWidget);
	bind(tags.PhotoMode_ToggleHiRes, &AQPPlayerController::Input_PhotoModeToggleHiRes);
}

void AQPPlayerController::SetMappingContextBound(UInputMappingContext* context, bool bind, int32 priority)
{
	UEnhancedInputLocalPlayerSubsystem* const input =
		ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(GetLocalPlayer());
	if (!IsValid(context) || !input || input->HasMappingContext(context) == bind)
	{
		return;
	}
	FModifyContextOptions options;
	options.bNotifyUserSettings = true;
	bind ? input->AddMappingContext(context, priority, options) : input->RemoveMappingContext(context, options);
}

// What the player may not do.

void AQPPlayerController::SetDisabledInputGate(FDisabledInputGate newDisabledInputGate)
{
	mDisabledInputGate = newDisabledInputGate;
	OnDisabledInputGateChanged();
	mDisabledInputGateChanged.Broadcast(mDisabledInputGate);
}

FDisabledInputGate AQPPlayerController::GetDisabledInputGate() const
{
	FDisabledInputGate gate = mDisabledInputGate;
	if (mIsPhotoMode)
	{
		gate.mChat = gate.mInventory = gate.mDismantle = gate.mUse = gate.mVehicleRecording = gate.mFlashLight = gate.mOpenCodex =
			gate.mResourceScanner = gate.mBuildGun = gate.mHotbar = gate.mToggleMap = true;
	}
	return gate;
}

void AQPPlayerController::ResetDisabledInputGate()
{
	if (IsInTutorialMode())
	{
		AQPTutorialIntroManager::Get(this)->SetInputGatesFromTutorialLevel(this);
	}
	else
	{
		SetDisabledInputGate(FDisabledInputGate());
	}
}

bool AQPPlayerController::IsInTutorialMode() const
{
	const AQPTutorialIntroManager* const tutorial = AQPTutorialIntroManager::Get(this);
	return tutorial && !tutorial->GetIsTutorialCompleted();
}

void AQPPlayerController::ListenForOnOnboardingStepUpdated()
{
	if (AQPTutorialIntroManager* const tutorial = AQPTutorialIntroManager::Get(this))
	{
		tutorial->mOnOnboardingStepUpdated.AddUniqueDynamic(this, &AQPPlayerController::Native_OnOnboardingStepUpdated);
		Native_OnOnboardingStepUpdated(tutorial->GetCurrentOnboardingStep());
	}
	else
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPPlayerController::ListenForOnOnboardingStepUpdated);
	}
}

void AQPPlayerController::Native_OnOnboardingStepUpdated(UQPOnboardingStep* currentOnboardingStep)
{
	if (currentOnboardingStep)
	{
		SetDisabledInputGate(currentOnboardingStep->mDisabledInputGate);
	}
}
