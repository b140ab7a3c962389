#pragma once

#include "BuildGun/QPBuildGunState.h"
#include "BuildGun/QPNearbyClearance.h"
#include "Engine/TimerHandle.h"
#include "Holograms/QPConstructHologramMessage.h"
#include "Holograms/QPHologram.h"
#include "QPBuildGunStateBuild.generated.h"

class UQPBlueprintDescriptor;
class UQPCategory;
class UQPInventoryComponent;
class UQPItemDescriptor;
class USceneComponent;
struct FHitResult;
struct FInputActionValue;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_ThreeParams(FOnZoopUpdated, float, currentZoop, float, maxZoop, const FVector&, zoopLocation);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnHologramLockStateChanged, AQPHologram*, hologram, bool, newLockState);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnHologramNudgeOffsetChanged, AQPHologram*, hologram, const FVector&, newOffset);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnHologramNudgeFailed, AQPHologram*, hologram, ENudgeFailReason, reason);

/**
 * Builds. The player's own machine has a preview at the aim; its last step sends the server what it shows, and a copy of it waits there
 * until the building arrives. The server brings a preview of its own into the same state, checks everything again, and builds from it.
 */
UCLASS()
class VARNHOLT_API UQPBuildGunStateBuild : public UQPBuildGunState
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	void BeginState_Implementation() override;
	void EndState_Implementation() override;
	void TickState_Implementation(float deltaTime) override;
	void PrimaryFire_Implementation() override;
	void PrimaryFireRelease_Implementation() override;
	void SecondaryFire_Implementation() override;
	void Scroll_Implementation(int32 delta) override;
	bool OnShortcutPressed(int32 shortcutIndex) override;
	void BindInputActions(UQPEnhancedInputComponent* inputComponent) override;
	void OnRecipeSampled_Implementation(TSubclassOf<UQPRecipe> recipe) override;

	/** Whoever gets the same recipe again keeps the preview. Null ends it. While another state is on, it waits. */
	void SetActiveRecipe(TSubclassOf<UQPRecipe> recipe);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPRecipe> GetLastRecipe() const { return mLastRecipe; }
	/** The one by which all blueprints are placed. */
	static bool IsBlueprintRecipe(TSubclassOf<UQPRecipe> recipe);
	bool IsPlacingBlueprint() const { return IsBlueprintRecipe(mActiveRecipe); }
	/** What that places. One that the players could not build yet is refused: then it is none. */
	void SetActiveBlueprintDescriptor(UQPBlueprintDescriptor* descriptor);
	UQPBlueprintDescriptor* GetActiveBlueprintDescriptor() const { return mActiveBlueprintDescriptor; }
	UFUNCTION(BlueprintPure)
	UQPBlueprintDescriptor* GetLastBlueprintDescriptor() const { return mLastBlueprintDescriptor; }
	/** What it builds, or null. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetDescriptor() const;
	UFUNCTION(BlueprintPure)
	AQPHologram* GetHologram() const { return mHologram; }
	/** Nothing while building is free. */
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetHologramCost() const;
	/** Starts over with a new preview. */
	UFUNCTION(BlueprintCallable)
	void ResetHologram();
	/** From now on it follows the player's settings. */
	void HookUpUserSettings();

	// Ways to build. They are remembered: for a kind of buildings, or for each native class.

	void GetSupportedBuildModes_Implementation(TArray<TSubclassOf<UQPBuildGunModeDescriptor>>& out_buildModes) const override;
	TSubclassOf<UQPBuildGunModeDescriptor> GetInitialBuildGunMode_Implementation() const override;
	void OnBuildGunModeChanged_Implementation(TSubclassOf<UQPBuildGunModeDescriptor> newMode) override;
	float GetBuildGunRangeOverride_Implementation() const override;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPHologramBuildModeDescriptor> GetLastBuildModeForCategory(
		EHologramBuildModeCategory category, TSubclassOf<AActor> buildableClass) const;

	// Locking, nudging, lining up.

	void ToggleHologramPositionLock();
	void ChangeGuidelineSnapMode(bool enabled);
	/** Only previews call these. */
	void OnHologramLockStateChanged(AQPHologram* hologram, bool isLocked);
	void OnHologramNudgeOffsetChanged(AQPHologram* hologram, const FVector& newOffset);
	UFUNCTION(BlueprintNativeEvent)
	void OnZoopUpdated(float currentZoop, float maxZoop, const FVector& zoopLocation);
	virtual void OnZoopUpdated_Implementation(float currentZoop, float maxZoop, const FVector& zoopLocation);
	void OnClearanceDetectorAdded(UBoxComponent* detector) { mNearbyClearance.AddDetector(detector); }

	UPROPERTY(BlueprintAssignable)
	FOnZoopUpdated OnZoopUpdatedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnHologramLockStateChanged OnHologramLockStateChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnHologramNudgeOffsetChanged OnHologramNudgeOffsetChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnHologramNudgeFailed OnHologramNudgeFailedDelegate;

protected:
	bool CanSampleBuildings() const override { return true; }
	/** Not what it builds already. */
	bool IsValidBuildingSample(AQPBuildable* buildable) const override;
	bool IsValidVehicleSample(const AQPVehicle* vehicle) const override;

	UFUNCTION(BlueprintImplementableEvent)
	void OnActiveDescriptorChanged();
	UFUNCTION(BlueprintImplementableEvent)
	void OnMultiStepPlacement(bool isFinished);
	UFUNCTION(BlueprintImplementableEvent)
	void OnResetHologram();

	UFUNCTION(Server, Reliable)
	void Server_ConstructHologram(FNetConstructionID clientNetConstructID, const FConstructHologramMessage& data);
	UFUNCTION(Server, Reliable)
	void Server_SetUseAutomaticClearanceSnapping(bool enabled);
	UFUNCTION(Server, Reliable)
	void Server_ToggleHologramPositionLock();
	UFUNCTION(Server, Reliable)
	void Server_ChangeGuideLinesSnapMode(bool enabled);
	UFUNCTION(Server, Reliable)
	void Server_UpdateNudgeOffset(const FVector& offset);
	UFUNCTION(Client, Reliable)
	void Client_OnBuildableFailedConstruction(FNetConstructionID netConstructionID);
	UFUNCTION(Client, Reliable)
	void Client_OnBuildableConstructed(TSubclassOf<UQPItemDescriptor> descriptor);
	UFUNCTION(Client, Reliable)
	void Client_OnRecipeBuilt(TSubclassOf<UQPRecipe> recipe, int32 numConstructed);
	UFUNCTION(Client, Reliable)
	void Client_OnBlueprintConstructed(const FString& blueprintName, int32 numConstructed);

	/** Its keys while the preview is locked. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UInputMappingContext> mMappingContextHologram;
	/** For the build menu. */
	UPROPERTY(BlueprintReadWrite)
	TSubclassOf<UQPCategory> mLastFocusedCategory;

private:
	bool IsLocal() const;
	/** On the server: of another player, whose own preview counts. */
	bool IsCopyOfRemotePlayer() const;
	UQPInventoryComponent* GetInventory() const;

	void SpawnHologram();
	/** The next one is turned as the player turned this. */
	void RemoveHologram(AQPHologram* hologram);
	/** If there is one: another in its place, as it was at first. */
	void RenewHologram();
	void PlaceHologram(const FHitResult& hitResult);
	void SetUpgradedActor(AActor* actor);
	void HideUpgradedActor();
	void ShowUpgradedActor();
	/** Turns it toward the player, if the settings ask for that. */
	void ApplyPlayerRelativeRotation(int32 minimumMode);

	void DoBuildStep(bool isInputFromARelease);
	void SendConstruction();

	// Server (QPBuildGunConstruction.cpp).

	/** False: there is nothing of it to build, and nothing to pay. */
	bool ConstructHologram(FNetConstructionID id);
	/** False for a message that makes no sense: its sender has lost the line now. */
	bool ReadConstructMessage(const FNetConstructionID& id, const FConstructHologramMessage& data);
	/** Whether the server has time for another message of this player: each may hold hundreds of previews. */
	bool HasTimeForPreviews();
	/** Making its preview and building it take time, too: there may be thousands of buildings in it. */
	void CountBlueprint();
	void FinishUpgrade(AActor* newActor);
	void TellOfConstruction(const TArray<AActor*>& built) const;

	UFUNCTION()
	void OnUserSettingsUpdated(FString optionId);
	void NudgeTimerTick();
	void Input_HologramLock(const FInputActionValue& actionValue);
	void Input_HologramNudgeAxis(const FInputActionValue& actionValue);
	void Input_SnapToGuideLines(const FInputActionValue& actionValue);
	void Input_HotbarSample(const FInputActionValue& actionValue);

	UPROPERTY()
	TObjectPtr<AQPHologram> mHologram;
	UPROPERTY()
	TSubclassOf<UQPRecipe> mActiveRecipe;
	UPROPERTY()
	TSubclassOf<UQPRecipe> mPendingRecipe;
	UPROPERTY()
	TSubclassOf<UQPRecipe> mLastRecipe;
	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> mActiveBlueprintDescriptor;
	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> mLastBlueprintDescriptor;
	/** Hidden while the preview would take its place. */
	UPROPERTY()
	TObjectPtr<AActor> mUpgradedActor;
	/** What is hidden of it. */
	TArray<TWeakObjectPtr<USceneComponent>> mHiddenForUpgrade;
	UPROPERTY()
	TMap<EHologramBuildModeCategory, TSubclassOf<UQPHologramBuildModeDescriptor>> mLastBuildModeByCategory;
	UPROPERTY()
	TMap<TSubclassOf<AActor>, TSubclassOf<UQPHologramBuildModeDescriptor>> mLastBuildModeByClass;
	FQPNearbyClearance mNearbyClearance{*this};
	/** Server: how many more previews the player may send, as of that time. The last message may go beyond. */
	double mNumPreviewsLeft = 0.;
	double mPreviewsCountedAt = -UE_BIG_NUMBER;

	/** Letting the button go takes a step, too. */
	UPROPERTY(Replicated)
	bool mIsUsingPressAndReleaseAsBuildSteps = true;
	bool mUseAutomaticClearanceSnapping = false;
	bool mIsSnappingToGuideLines = false;
	bool mIsPrimaryFireHeld = false;
	bool mIsHotbarSampleHeld = false;
	float mPrimaryFireHoldTime = 0;
	int32 mScrollRotation = 0;
	/** The share that the settings added. */
	int32 mPlayerRelativeRotation = 0;
	FVector mNudgeInput = FVector::ZeroVector;
	FTimerHandle mNudgeTimerHandle;
};
