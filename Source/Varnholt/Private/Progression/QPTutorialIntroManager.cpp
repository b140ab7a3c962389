#include "Progression/QPTutorialIntroManager.h"

#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPOnboardingStep.h"
#include "TimerManager.h"

AQPTutorialIntroManager* AQPTutorialIntroManager::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetTutorialIntroManager() : nullptr;
}

void AQPTutorialIntroManager::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTutorialIntroManager, mCurrentOnboardingStep);
	DOREPLIFETIME(AQPTutorialIntroManager, mHasCompletedIntroTutorial);
	DOREPLIFETIME(AQPTutorialIntroManager, mTradingPostLevel);
}

void AQPTutorialIntroManager::AddPlayer(AQPCharacterPlayer* inPlayer)
{
	const AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>();
	if (gameMode && gameMode->ShouldSkipOnboarding())
	{
		mHasCompletedIntroTutorial = true;
	}
}

void AQPTutorialIntroManager::SetCurrentOnboardingStep(UQPOnboardingStep* step)
{
	if (step)
	{
		mCurrentOnboardingStep = step;
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPTutorialIntroManager::OnRep_CurrentOnboardingStep);
	}
}

void AQPTutorialIntroManager::OnRep_CurrentOnboardingStep()
{
	mOnOnboardingStepUpdated.Broadcast(mCurrentOnboardingStep);
}

FDisabledInputGate AQPTutorialIntroManager::GetInputGatesFromTutorialLevel() const
{
	return mCurrentOnboardingStep ? mCurrentOnboardingStep->mDisabledInputGate : FDisabledInputGate();
}

void AQPTutorialIntroManager::SetInputGatesFromTutorialLevel(AQPPlayerController* playerController) const
{
	playerController->SetDisabledInputGate(GetInputGatesFromTutorialLevel());
}
