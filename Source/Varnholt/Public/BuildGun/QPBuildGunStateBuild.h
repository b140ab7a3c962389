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
 * Build state, in which the player places previews and builds them.
 *
 * 1. The player's computer shows the preview.
 * 2. After the last build step, the player's computer sends the preview's properties to the server. It shows a copy of the preview until
 * the building arrives.
 * 3. The server applies the properties to its own preview, checks everything again, and builds.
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

	/** Sets the recipe and spawns its preview. Null removes the preview. While this state is not active, only stores the recipe. */
	void SetActiveRecipe(TSubclassOf<UQPRecipe> recipe);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPRecipe> GetLastRecipe() const { return mLastRecipe; }
	/** Returns true for the special recipe that all blueprints share. */
	static bool IsBlueprintRecipe(TSubclassOf<UQPRecipe> recipe);
	bool IsPlacingBlueprint() const { return IsBlueprintRecipe(mActiveRecipe); }
	/** Selects the blueprint to place. Selects none if a recipe of its buildings is not available yet. */
	void SetActiveBlueprintDescriptor(UQPBlueprintDescriptor* descriptor);
	UQPBlueprintDescriptor* GetActiveBlueprintDescriptor() const { return mActiveBlueprintDescriptor; }
	UFUNCTION(BlueprintPure)
	UQPBlueprintDescriptor* GetLastBlueprintDescriptor() const { return mLastBlueprintDescriptor; }
	/** Returns the descriptor of the building or vehicle that the player places, or null. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetDescriptor() const;
	UFUNCTION(BlueprintPure)
	AQPHologram* GetHologram() const { return mHologram; }
	/** Empty while building is free. */
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetHologramCost() const;
	UFUNCTION(BlueprintCallable)
	void ResetHologram();
	void HookUpUserSettings();

	// Build modes. The last used mode is stored for each category, or for each native building class if the category is HBMC_ActorClass.

	void GetSupportedBuildModes_Implementation(TArray<TSubclassOf<UQPBuildGunModeDescriptor>>& out_buildModes) const override;
	TSubclassOf<UQPBuildGunModeDescriptor> GetInitialBuildGunMode_Implementation() const override;
	void OnBuildGunModeChanged_Implementation(TSubclassOf<UQPBuildGunModeDescriptor> newMode) override;
	float GetBuildGunRangeOverride_Implementation() const override;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPHologramBuildModeDescriptor> GetLastBuildModeForCategory(
		EHologramBuildModeCategory category, TSubclassOf<AActor> buildableClass) const;

	void ToggleHologramPositionLock();
	void ChangeGuidelineSnapMode(bool enabled);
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
	/** Returns false if the gun already builds the same building. */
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

	/** Input mapping context that is active while the preview is locked */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UInputMappingContext> mMappingContextHologram;
	/** Category that the player selected last in the build menu. Only used by Blueprint classes. */
	UPROPERTY(BlueprintReadWrite)
	TSubclassOf<UQPCategory> mLastFocusedCategory;

private:
	bool IsLocal() const;
	/** Returns true on the server if a remote player holds the gun. The preview here is then only a copy. */
	bool IsCopyOfRemotePlayer() const;
	UQPInventoryComponent* GetInventory() const;

	void SpawnHologram();
	/** Destroys the preview. Stores its scroll rotation, with which the next preview starts. */
	void RemoveHologram(AQPHologram* hologram);
	/** Replaces the current preview, if any, with a new one. Some kinds are reset and reused instead. */
	void RenewHologram();
	void PlaceHologram(const FHitResult& hitResult);
	void SetUpgradedActor(AActor* actor);
	void HideUpgradedActor();
	void ShowUpgradedActor();
	/**
	 * Rotates the preview toward the player's view if the setting "QP.HologramRotationMode" is at least minimumMode. The setting is 0
	 * (never), 1 (new previews) or 2 (always).
	 */
	void ApplyPlayerRelativeRotation(int32 minimumMode);

	void DoBuildStep(bool isInputFromARelease);
	void SendConstruction();

	// Server (QPBuildGunConstruction.cpp)

	/** Builds what the preview shows. Returns false and charges nothing if there was nothing to build. */
	bool ConstructHologram(FNetConstructionID id);
	/** Applies the message to the server's preview. Returns false if the message is invalid. The sender is then disconnected. */
	bool ReadConstructMessage(const FNetConstructionID& id, const FConstructHologramMessage& data);
	/** Returns false if the player has exceeded the limit for previews, which protects the server (see mNumPreviewsLeft). */
	bool HasTimeForPreviews();
	/** Reduces mNumPreviewsLeft by an amount that depends on the number of buildings in the blueprint, which may be thousands. */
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
	/** Actor that the preview would replace. Hidden on the player's computer. */
	UPROPERTY()
	TObjectPtr<AActor> mUpgradedActor;
	TArray<TWeakObjectPtr<USceneComponent>> mHiddenForUpgrade;
	UPROPERTY()
	TMap<EHologramBuildModeCategory, TSubclassOf<UQPHologramBuildModeDescriptor>> mLastBuildModeByCategory;
	UPROPERTY()
	TMap<TSubclassOf<AActor>, TSubclassOf<UQPHologramBuildModeDescriptor>> mLastBuildModeByClass;
	FQPNearbyClearance mNearbyClearance{*this};
	/** Server: number of previews that the player may still send. Grows with time. Previews are refused while it is not positive. */
	double mNumPreviewsLeft = 0.;
	double mPreviewsCountedAt = -UE_BIG_NUMBER;
	/** Server: where and when the player has last built something. */
	FVector mLastBuiltPlace = FVector::ZeroVector;
	double mLastBuiltTime = -UE_BIG_NUMBER;

	/** True if releasing the button is a build step, too. Set by the player's options. */
	UPROPERTY(Replicated)
	bool mIsUsingPressAndReleaseAsBuildSteps = true;
	bool mUseAutomaticClearanceSnapping = false;
	bool mIsSnappingToGuideLines = false;
	bool mIsPrimaryFireHeld = false;
	bool mIsHotbarSampleHeld = false;
	float mPrimaryFireHoldTime = 0;
	int32 mScrollRotation = 0;
	/** Part of the preview's rotation that comes from the player's view direction, in degrees */
	int32 mPlayerRelativeRotation = 0;
	FVector mNudgeInput = FVector::ZeroVector;
	FTimerHandle mNudgeTimerHandle;
};
