#pragma once

#include "Framework/QPSubsystem.h"
#include "Engine/TimerHandle.h"
#include "Player/QPDisabledInputGate.h"
#include "Progression/QPOnboardingStep.h"
#include "Saving/QPSaveInterface.h"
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
 * Leads new players through their first steps, and says what they may not do before they got there.
 *
 * The first player of a world arrives in a pod, which plays the intro. The steps come one after the other, by priority: the server
 * hears what players do, and it counts once its step has come. The trading post grows along with the last ones.
 */
UCLASS()
class VARNHOLT_API AQPTutorialIntroManager : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	/** Null on a client until it has arrived. */
	UFUNCTION(BlueprintPure)
	static AQPTutorialIntroManager* Get(const UObject* worldContext);

	void PostInitializeComponents() override;
	void BeginPlay() override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	void AddPlayer(AQPCharacterPlayer* inPlayer);

	// The steps. Completing one that is not the current one does nothing.

	/** Null for a tag that no step is mapped to, or one that nobody loaded. */
	static UQPOnboardingStep* GetOnboardingStepFromTag(FGameplayTag tag);
	/** Server. */
	void SetCurrentOnboardingStep(UQPOnboardingStep* step);
	void SetCurrentOnboardingStep(FGameplayTag tag) { SetCurrentOnboardingStep(GetOnboardingStepFromTag(tag)); }
	/** Server. */
	UFUNCTION(BlueprintCallable)
	void CompleteOnboardingStep(UQPOnboardingStep* step);
	void CompleteOnboardingStepByTag(FGameplayTag tag) { CompleteOnboardingStep(GetOnboardingStepFromTag(tag)); }
	UFUNCTION(BlueprintPure)
	UQPOnboardingStep* GetCurrentOnboardingStep() const { return mCurrentOnboardingStep; }
	UFUNCTION(BlueprintPure)
	bool GetIsTutorialCompleted() const { return mHasCompletedIntroTutorial; }
	/** Server. */
	UFUNCTION(BlueprintCallable)
	void CompleteTutorial();
	/** Server: all at once, with what the players would have earned. */
	void SkipOnboarding();
	/** Server: back to where the trading post is new. */
	void ResetHubTutorial();
	/** The pod was taken down. */
	UFUNCTION(BlueprintCallable)
	void OnDismantleDropPod();
	UFUNCTION(BlueprintCallable)
	void OnCodexOpened() { mDidOpenCodex = true; }

	// The intro. Nobody saves while it plays.

	/** Server. */
	UFUNCTION(BlueprintCallable)
	void IntroDone();
	UFUNCTION(BlueprintPure)
	bool GetIsIntroSequenceDone() const { return mHasCompletedIntroSequence; }
	UFUNCTION(BlueprintPure)
	EIntroTutorialSteps GetCurrentTutorialStep() const { return mCurrentTutorialStep; }
	/** Of a save that knew other steps, until it has loaded. */
	UFUNCTION(BlueprintPure)
	EIntroTutorialSteps GetPendingTutorialStep() const { return mPendingTutorial; }

	// To skip it, the player at this machine holds a key.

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

	// The trading post, which grows with each of the upgrades that players buy.

	static constexpr int32 MaxTradingPostLevel = 6;
	/** How far it has grown. */
	UFUNCTION(BlueprintPure)
	int32 GetTradingPostLevel() const { return mTradingPostLevel; }
	/** Server. */
	void SetTradingPostLevel(int32 level);
	UFUNCTION(BlueprintPure)
	bool HasTradingpostBeenBuilt() const { return mTradingPostBuilt; }
	/** Server. Completes its step, too. */
	UFUNCTION(BlueprintCallable)
	void TradingPostWasBuilt();
	/** Only remembers it. */
	void SetTradingpostBuilt(bool isBuilt) { mTradingPostBuilt = isBuilt; }

	/** Nothing is disabled without a step. */
	FDisabledInputGate GetInputGatesFromTutorialLevel() const;
	UFUNCTION(BlueprintCallable)
	void SetInputGatesFromTutorialLevel(AQPPlayerController* playerController) const;

	// On every machine.

	/** Whether it plays, or whether it can be skipped. */
	UPROPERTY(BlueprintAssignable)
	FOnIntroUpdated mOnIntroSequenceStateUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnIntroUpdated mOnCurrentIntroStepUpdated;
	/** Server. */
	UPROPERTY(BlueprintAssignable)
	FOnIntroUpdated mOnTutorialCompleted;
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
	/** What can be done only once may have been done before its step came. */
	void CompleteWhatIsDone();
	/** As the world and its statistics have it, whenever it happened. */
	bool IsCurrentStepDone() const;
	bool HasAnybodyFoundOre() const;
	/** With the trading post at its last level, and nobody hears of it. */
	void CompleteInSilence();
	UFUNCTION()
	void OnRep_TradingPostLevel();
	UFUNCTION()
	void OnRep_CurrentOnboardingStep();

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentOnboardingStep)
	TObjectPtr<UQPOnboardingStep> mCurrentOnboardingStep;
	/** By priority. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPOnboardingStep>> mCachedOnboardingSteps;
	/** Of a save that knew other steps. */
	UPROPERTY(SaveGame)
	EIntroTutorialSteps mPendingTutorial = EIntroTutorialSteps::ITS_DEPRECATED;
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	bool mHasCompletedIntroTutorial = false;

	// What completes steps.

	/** Its end. */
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

	// The intro.

	/** Without one, players just stand there. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPStartingPod> mStartingPodClass;
	UPROPERTY(Replicated)
	TObjectPtr<AQPStartingPod> mStartingPod;
	UPROPERTY(SaveGame, Replicated)
	bool mHasCompletedIntroSequence = false;
	EIntroTutorialSteps mCurrentTutorialStep = EIntroTutorialSteps::ITS_NONE;
	/** By this manager. */
	bool mDisabledAutoSave = false;
	bool mCanSkipTutorialIntro = false;
	bool mIsSkippingIntro = false;
	/** Seconds that the key is held. */
	UPROPERTY(EditDefaultsOnly)
	float mHoldTimeToSkipIntro = 0.f;
	FTimerHandle mHoldToSkipTimerHandle;

	/** The item that stands for the trading post. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBuildingDescriptor> mTradingPostDescriptor;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPBuildableTradingPost> mTradingPost;
	UPROPERTY(SaveGame, Replicated)
	bool mTradingPostBuilt = false;
	UPROPERTY(EditDefaultsOnly, SaveGame, ReplicatedUsing = OnRep_TradingPostLevel)
	int32 mTradingPostLevel = 0;

	// The upgrades, in their order, and whether they were bought.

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
