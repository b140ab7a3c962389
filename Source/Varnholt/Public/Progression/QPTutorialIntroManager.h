#pragma once

#include "Framework/QPSubsystem.h"
#include "Player/QPDisabledInputGate.h"
#include "QPTutorialIntroManager.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;
class UQPOnboardingStep;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnOnboardingStepUpdated, UQPOnboardingStep*, newOnboardingStep);

/** Leads new players through their first steps, and says what they may not do before they got there. */
UCLASS()
class VARNHOLT_API AQPTutorialIntroManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	/** Null on a client until it has arrived. */
	UFUNCTION(BlueprintPure)
	static AQPTutorialIntroManager* Get(const UObject* worldContext);
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	void AddPlayer(AQPCharacterPlayer* inPlayer);

	/** Server. */
	void SetCurrentOnboardingStep(UQPOnboardingStep* step);
	UFUNCTION(BlueprintPure)
	UQPOnboardingStep* GetCurrentOnboardingStep() const { return mCurrentOnboardingStep; }
	UFUNCTION(BlueprintPure)
	bool GetIsTutorialCompleted() const { return mHasCompletedIntroTutorial; }

	/** How far the trading post has grown. */
	int32 GetTradingPostLevel() const { return mTradingPostLevel; }

	/** Nothing is disabled without a step. */
	FDisabledInputGate GetInputGatesFromTutorialLevel() const;
	UFUNCTION(BlueprintCallable)
	void SetInputGatesFromTutorialLevel(AQPPlayerController* playerController) const;

	/** On every machine. */
	UPROPERTY(BlueprintAssignable)
	FOnOnboardingStepUpdated mOnOnboardingStepUpdated;

private:
	UFUNCTION()
	void OnRep_CurrentOnboardingStep();

	UPROPERTY(ReplicatedUsing = OnRep_CurrentOnboardingStep)
	TObjectPtr<UQPOnboardingStep> mCurrentOnboardingStep;
	UPROPERTY(EditDefaultsOnly, Replicated)
	bool mHasCompletedIntroTutorial = false;
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	int32 mTradingPostLevel = 0;
};
