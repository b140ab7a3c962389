#include "Engine/LocalPlayer.h"
#include "EnhancedInputSubsystems.h"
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
