#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Engine/TimerHandle.h"
#include "Player/QPDisabledInputGate.h"
#include "Progression/QPOnboardingStep.h"
#include "Templates/SubclassOf.h"
#include "QPTutorialIntroManager.generated.h"

class AQPBuildable;
class AQPBuildableTradingPost;
class AQPCharacterPlayer;
class AQPPlayerController;
class AQPPlayerState;
class AQPStartingPod;
class UQPBuildingDescriptor;
class UQPInventoryComponent;
class UQPItemDescriptor;
class UQPMessage;
class UQPSchematic;
struct FItemAmount;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnIntroUpdated);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnOnboardingStepUpdated, UQPOnboardingStep*, newOnboardingStep);

/**
 * Leads new players through the onboarding steps, in the order of their priority. Each step can disable inputs. The server completes a step
 * when its task is done.
 */
UCLASS()
class VARNHOLT_API AQPTutorialIntroManager : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	/** Null on a client until the manager has been replicated. */
	UFUNCTION(BlueprintPure)
	static AQPTutorialIntroManager* Get(const UObject* worldContext);

	void PostInitializeComponents() override;
	void BeginPlay() override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	void AddPlayer(AQPCharacterPlayer* inPlayer);

	// Onboarding steps. Completing a step that is not the current one does nothing

	/** Returns null if no step is mapped to the tag, or if the step is not loaded. */
	static UQPOnboardingStep* GetOnboardingStepFromTag(FGameplayTag tag);
	/** Server only. */
	void SetCurrentOnboardingStep(UQPOnboardingStep* step);
	void SetCurrentOnboardingStep(FGameplayTag tag) { SetCurrentOnboardingStep(GetOnboardingStepFromTag(tag)); }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void CompleteOnboardingStep(UQPOnboardingStep* step);
	void CompleteOnboardingStepByTag(FGameplayTag tag) { CompleteOnboardingStep(GetOnboardingStepFromTag(tag)); }
	UFUNCTION(BlueprintPure)
	UQPOnboardingStep* GetCurrentOnboardingStep() const { return mCurrentOnboardingStep; }
	UFUNCTION(BlueprintPure)
	bool GetIsTutorialCompleted() const { return mHasCompletedIntroTutorial; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void CompleteTutorial();
	/** Server only. Completes all steps, and gives players the upgrades that they would have earned. */
	void SkipOnboarding();
	/** Server only. Goes back to the onboarding steps in which players upgrade the trading post, and takes back these upgrades. */
	void ResetHubTutorial();
	UFUNCTION(BlueprintCallable)
	void OnDismantleDropPod();
	UFUNCTION(BlueprintCallable)
	void OnCodexOpened() { mDidOpenCodex = true; }

	// Intro sequence. Autosaves are off while it plays

	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void IntroDone();
	UFUNCTION(BlueprintPure)
	bool GetIsIntroSequenceDone() const { return mHasCompletedIntroSequence; }
	UFUNCTION(BlueprintPure)
	EIntroTutorialSteps GetCurrentTutorialStep() const { return mCurrentTutorialStep; }
	/** Unfinished onboarding step from an older save. ITS_DEPRECATED if there is none. */
	UFUNCTION(BlueprintPure)
	EIntroTutorialSteps GetPendingTutorialStep() const { return mPendingTutorial; }
	/** Has no effect, because onboarding steps have replaced the tutorial. Exists for scripts that call it. */
	UFUNCTION(BlueprintCallable)
	void UpdateTutorial(EIntroTutorialSteps step) {}

	// Skipping the intro. To skip it, the local player holds a key

	UFUNCTION(BlueprintCallable)
	void SetCanSkipTutorialIntro(bool canSkip);
	UFUNCTION(BlueprintPure)
	bool GetCanSkipTutorial() const { return mCanSkipTutorialIntro; }
	UFUNCTION(BlueprintCallable)
	void StartSkipIntroSequence();
	UFUNCTION(BlueprintCallable)
	void CancelSkipIntroSequence();
	UFUNCTION(BlueprintCallable)
	void EndSkipIntroSequence();
	/** From 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetNormalizedProgressToSkip() const;

	// Trading post. Its level rises with each upgrade that players buy

	static constexpr int32 MaxTradingPostLevel = 6;
	/** From 0 to MaxTradingPostLevel. */
	UFUNCTION(BlueprintPure)
	int32 GetTradingPostLevel() const { return mTradingPostLevel; }
	/** Server only. */
	void SetTradingPostLevel(int32 level);
	UFUNCTION(BlueprintPure)
	bool HasTradingpostBeenBuilt() const { return mTradingPostBuilt; }
	/** Server only. Also completes the onboarding step for building the trading post. */
	UFUNCTION(BlueprintCallable)
	void TradingPostWasBuilt();
	/** Only sets the flag. Unlike TradingPostWasBuilt(), completes no onboarding step. */
	void SetTradingpostBuilt(bool isBuilt) { mTradingPostBuilt = isBuilt; }

	/** Returns the input that is disabled in the current step. Without a current step, no input is disabled. */
	FDisabledInputGate GetInputGatesFromTutorialLevel() const;
	UFUNCTION(BlueprintCallable)
	void SetInputGatesFromTutorialLevel(AQPPlayerController* playerController) const;

	// Called on the server and all clients, unless a comment below says otherwise

	/** Called when the intro has ended, and when skipping it becomes possible or impossible. */
	UPROPERTY(BlueprintAssignable)
	FOnIntroUpdated mOnIntroSequenceStateUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnIntroUpdated mOnCurrentIntroStepUpdated;
	/** Called only on the server. */
	UPROPERTY(BlueprintAssignable)
	FOnIntroUpdated mOnTutorialCompleted;
	/** Called only for the player who skipped the intro. */
	UPROPERTY(BlueprintAssignable)
	FOnIntroUpdated OnIntroSkipped;
	UPROPERTY(BlueprintAssignable)
	FOnOnboardingStepUpdated mOnOnboardingStepUpdated;

private:
	UFUNCTION()
	void OnSchematicPurchased(TSubclassOf<UQPSchematic> purchasedSchematic);
	UFUNCTION()
	void OnBuildingBuiltGlobal(AQPBuildable* building);
	UFUNCTION()
	void OnMessageFinishedPlayingForPlayer(AQPPlayerController* player, UQPMessage* message);
	UFUNCTION()
	void OnPlayerAddedItemToArmSlot(TSubclassOf<UQPItemDescriptor> itemClass, int32 count, UQPInventoryComponent* inventory);
	void OnItemPickuped(AQPPlayerState* player, const FItemAmount& item);
	void SetupDropPod(AQPCharacterPlayer* player);
	void OnIntroDone();
	/** Completes the current step if players had done its task before the step began. */
	void CompleteWhatIsDone();
	/** Returns true if the current step's task is done. It may have been done in an earlier step. */
	bool IsCurrentStepDone() const;
	bool HasAnybodyFoundOre() const;
	bool HasAnybodyTakenSpear() const;
	/** Completes the onboarding and sets the trading post to its highest level, without playing messages. */
	void CompleteInSilence();
	UFUNCTION()
	void OnRep_TradingPostLevel();
	UFUNCTION()
	void OnRep_CurrentOnboardingStep();

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentOnboardingStep)
	TObjectPtr<UQPOnboardingStep> mCurrentOnboardingStep;
	/** All onboarding steps, sorted by priority. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPOnboardingStep>> mCachedOnboardingSteps;
	/** Onboarding step from an older save, which used EIntroTutorialSteps. ITS_DEPRECATED if there is none. */
	UPROPERTY(SaveGame)
	EIntroTutorialSteps mPendingTutorial = EIntroTutorialSteps::ITS_DEPRECATED;
	/** If content sets this, games start without the onboarding. */
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	bool mHasCompletedIntroTutorial = false;
	// Have no effect, because onboarding steps have replaced the tutorial. They exist for Blueprint classes that set them
	UPROPERTY(EditDefaultsOnly)
	float mWaitTimeAfterCompletingMinorStep = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mWaitTimeAfterCompletingHubStep = 0.f;

	// Message and items that complete onboarding steps

	/** The step "Landed" is completed when this message ends. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPMessage> mLandingOnboardingMessage;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mIronOreDescriptor;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mStunSpearItemClass;
	UPROPERTY(SaveGame)
	bool mDidDismantleDropPod = false;
	UPROPERTY(SaveGame)
	bool mDidOpenCodex = false;

	// Intro sequence

	/** If null, players start in the world without a pod. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPStartingPod> mStartingPodClass;
	UPROPERTY(Replicated)
	TObjectPtr<AQPStartingPod> mStartingPod;
	UPROPERTY(SaveGame, Replicated)
	bool mHasCompletedIntroSequence = false;
	EIntroTutorialSteps mCurrentTutorialStep = EIntroTutorialSteps::ITS_NONE;
	bool mDisabledAutoSave = false;
	bool mCanSkipTutorialIntro = false;
	bool mIsSkippingIntro = false;
	/** Time for which the player has to hold the key to skip the intro, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mHoldTimeToSkipIntro = 0.f;
	FTimerHandle mHoldToSkipTimerHandle;

	/** Descriptor of the trading post, used to recognize it when it is built. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBuildingDescriptor> mTradingPostDescriptor;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPBuildableTradingPost> mTradingPost;
	UPROPERTY(SaveGame, Replicated)
	bool mTradingPostBuilt = false;
	UPROPERTY(EditDefaultsOnly, SaveGame, ReplicatedUsing = OnRep_TradingPostLevel)
	int32 mTradingPostLevel = 0;

	// Schematics of the upgrades in order, and whether players bought them

	struct FUpgrade;
	static const FUpgrade Upgrades[MaxTradingPostLevel];

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> mStep1UpgradeSchematic;
	UPROPERTY(SaveGame)
	bool mDidStep1Upgrade = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> mStep1_5UpgradeSchematic;
	UPROPERTY(SaveGame)
	bool mDidStep1_5Upgrade = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> mStep2UpgradeSchematic;
	UPROPERTY(SaveGame)
	bool mDidStep2Upgrade = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> mStep3UpgradeSchematic;
	UPROPERTY(SaveGame)
	bool mDidStep3Upgrade = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> mStep4UpgradeSchematic;
	UPROPERTY(SaveGame)
	bool mDidStep4Upgrade = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> mStep5UpgradeSchematic;
	UPROPERTY(SaveGame)
	bool mDidStep5Upgrade = false;

	uint64 mFrameAtStart = 0;
};
