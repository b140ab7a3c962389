#include "Player/QPPlayerController.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPTutorialIntroManager.h"
#include "TimerManager.h"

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
