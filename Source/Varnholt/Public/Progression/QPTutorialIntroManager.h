#pragma once

#include "Framework/QPSubsystem.h"
#include "Player/QPDisabledInputGate.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPTutorialIntroManager.generated.h"

class AQPBuildable;
class AQPBuildableTradingPost;
class AQPCharacterPlayer;
class AQPPlayerController;
class UQPBuildingDescriptor;
class UQPOnboardingStep;
class UQPSchematic;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnOnboardingStepUpdated, UQPOnboardingStep*, newOnboardingStep);

/** Leads new players through their first steps, and says what they may not do before they got there. */
UCLASS()
class VARNHOLT_API AQPTutorialIntroManager : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	/** Null on a client until it has arrived. */
	UFUNCTION(BlueprintPure)
	static AQPTutorialIntroManager* Get(const UObject* worldContext);

	void BeginPlay() override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	void AddPlayer(AQPCharacterPlayer* inPlayer);

	/** Server. */
	void SetCurrentOnboardingStep(UQPOnboardingStep* step);
	UFUNCTION(BlueprintPure)
	UQPOnboardingStep* GetCurrentOnboardingStep() const { return mCurrentOnboardingStep; }
	UFUNCTION(BlueprintPure)
	bool GetIsTutorialCompleted() const { return mHasCompletedIntroTutorial; }

	// The trading post, which grows with each of the upgrades that players buy.

	static constexpr int32 MaxTradingPostLevel = 6;
	/** How far it has grown. */
	UFUNCTION(BlueprintPure)
	int32 GetTradingPostLevel() const { return mTradingPostLevel; }
	/** Server. */
	void SetTradingPostLevel(int32 level);
	UFUNCTION(BlueprintPure)
	bool HasTradingpostBeenBuilt() const { return mTradingPostBuilt; }
	void SetTradingpostBuilt(bool isBuilt) { mTradingPostBuilt = isBuilt; }

	/** Nothing is disabled without a step. */
	FDisabledInputGate GetInputGatesFromTutorialLevel() const;
	UFUNCTION(BlueprintCallable)
	void SetInputGatesFromTutorialLevel(AQPPlayerController* playerController) const;

	/** On every machine. */
	UPROPERTY(BlueprintAssignable)
	FOnOnboardingStepUpdated mOnOnboardingStepUpdated;

private:
	UFUNCTION()
	void OnSchematicPurchased(TSubclassOf<UQPSchematic> purchasedSchematic);
	UFUNCTION()
	void OnBuildingBuiltGlobal(AQPBuildable* building);
	UFUNCTION()
	void OnRep_TradingPostLevel();
	UFUNCTION()
	void OnRep_CurrentOnboardingStep();

	UPROPERTY(ReplicatedUsing = OnRep_CurrentOnboardingStep)
	TObjectPtr<UQPOnboardingStep> mCurrentOnboardingStep;
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	bool mHasCompletedIntroTutorial = false;

	/** The item that stands for the trading post. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBuildingDescriptor> mTradingPostDescriptor;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPBuildableTradingPost> mTradingPost;
	UPROPERTY(SaveGame)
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
