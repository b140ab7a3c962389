#pragma once

#include "Common/QPBuildGunModeDescriptor.h"
#include "Engine/HitResult.h"
#include "Equipment/QPEquipment.h"
#include "Recipes/QPRecipeProducerInterface.h"
#include "QPBuildGun.generated.h"

class UPackageMap;
class UQPBlueprintDescriptor;
class UQPBuildGunState;
class UQPCustomizationRecipe;
class UQPInventoryComponent;
class UQPRecipe;
struct FFactoryCustomizationColorSlot;

UENUM(BlueprintType)
enum class EBuildGunState : uint8
{
	BGS_NONE,
	BGS_MENU,
	BGS_BUILD,
	BGS_DISMANTLE,
	BGS_PAINT,
	BGS_MAX
};

/** Section of the build gun's menu that the player used last */
UENUM(BlueprintType)
enum class EMenuStateSection : uint8
{
	MSS_NONE,
	MSS_BUILD,
	MSS_CUSTOMIZE,
	MSS_BLUEPRINT
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnBuildGunStateChanged, EBuildGunState, newState);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnBuildGunMenuStateChanged, EMenuStateSection, newMenuState);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnBuildGunRecipeChanged, TSubclassOf<UQPRecipe>, newRecipe);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnRecipeSampled, TSubclassOf<UQPRecipe>, newRecipe);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnCustomizationsSampled);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FBuildGunModeChanged, TSubclassOf<UQPBuildGunModeDescriptor>, newMode);

/**
 * Equipment with which players build, paint and dismantle.
 *
 * Traces where the player aims, and passes the hit and all input to the current state. The client acts immediately, and tells the server to
 * do the same.
 */
UCLASS()
class VARNHOLT_API AQPBuildGun : public AQPEquipment, public IQPRecipeProducerInterface
{
	GENERATED_BODY()
public:
	AQPBuildGun();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void BeginPlay() override;
	void Tick(float deltaTime) override;
	void Equip(AQPCharacterPlayer* character) override;
	void UnEquip() override;
	void OnInteractWidgetAddedOrRemoved(UQPInteractWidget* widget, bool added) override;
	bool OnShortcutPressed(int32 shortcutIndex) override;
	TSubclassOf<UQPItemDescriptor> GetRecipeProducerItemDescriptor_Implementation(UObject* worldContext) const override;

	/** Changes the state on this computer and on the server. If no player holds the gun, the state begins when it is equipped. */
	void GotoState(EBuildGunState state);
	UFUNCTION(BlueprintCallable)
	void GotoMenuState() { GotoState(EBuildGunState::BGS_MENU); }
	UFUNCTION(BlueprintCallable)
	void GotoDismantleState() { GotoState(EBuildGunState::BGS_DISMANTLE); }
	UFUNCTION(BlueprintCallable)
	void GotoNoneState() { GotoState(EBuildGunState::BGS_NONE); }
	UFUNCTION(BlueprintCallable)
	void GotoBuildState(TSubclassOf<UQPRecipe> recipe);
	/** An unknown name selects no blueprint. */
	void SetDesiredBlueprint(const FString& blueprintName);
	UFUNCTION(BlueprintCallable)
	void GotoPaintState(TSubclassOf<UQPCustomizationRecipe> customizationRecipe, bool clearAllCustomizations = false);
	void SetPendingEntryState(EBuildGunState state) { mPendingEntryState = state; }
	UFUNCTION(BlueprintPure)
	bool IsInState(EBuildGunState state) const { return mCurrentStateEnum == state; }
	UFUNCTION(BlueprintPure)
	UQPBuildGunState* GetCurrentState() const { return mCurrentState; }
	UFUNCTION(BlueprintPure)
	UQPBuildGunState* GetBuildGunStateFor(EBuildGunState state) const { return mStates[uint8(state)]; }
	UFUNCTION(BlueprintPure)
	EBuildGunState GetPreviousStateEnum() const { return mPreviousStateEnum; }
	UFUNCTION(BlueprintCallable)
	void SetMenuStateSection(EMenuStateSection section, bool broadcast);
	UFUNCTION(BlueprintPure)
	EMenuStateSection GetMenuStateSection() const { return mMenuStateSection; }

	// Modes of the current state

	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPBuildGunModeDescriptor> GetCurrentBuildGunMode() const { return mCurrentBuildGunMode; }
	UFUNCTION(BlueprintCallable)
	void SetCurrentBuildGunMode(TSubclassOf<UQPBuildGunModeDescriptor> mode);
	UFUNCTION(BlueprintPure)
	bool IsCurrentBuildGunMode(TSubclassOf<UQPBuildGunModeDescriptor> mode) const { return mode && mode == mCurrentBuildGunMode; }
	UFUNCTION(BlueprintCallable)
	void CycleBuildMode(int32 delta);
	UFUNCTION(BlueprintPure)
	bool IsWaitingForBuildGunModeSelectUI() const { return mIsWaitingForSelectionUI; }
	UFUNCTION(BlueprintImplementableEvent)
	void ShowBuildGunModeSelectUI();
	UFUNCTION(BlueprintImplementableEvent)
	void CloseBuildGunModeSelectUI();

	UFUNCTION(BlueprintPure)
	float GetBuildGunRange() const;
	UFUNCTION(BlueprintPure)
	float GetDefaultBuildGunRange() const { return mBuildDistanceMax; }
	UFUNCTION(BlueprintPure)
	const FHitResult& GetHitResult() const { return mHitResult; }
	/** Spawns a temporary actor for a targeted lightweight building, and stores it in the hit result. */
	void ConvertInstanceAtAim();
	/** Traces to where the player aims. For an instanced mesh, the result contains the owner of the instance. */
	UFUNCTION(BlueprintCallable)
	void TraceForBuilding(APawn* ownerPawn, FHitResult& out_hit) const;
	/** Like TraceForBuilding, but also hits wires. */
	UFUNCTION(BlueprintCallable)
	void TraceForBuildingSample(APawn* ownerPawn, FHitResult& out_hit);
	/** Traces from the player's eyes, up to `reach` cm. Hits wires only if meetsWires is true. */
	FHitResult TraceFrom(
		const APawn& ownerPawn, const FVector& eyes, const FVector& direction, double reach, bool meetsWires) const;
	/** Allow the trace to hit additional targets. Reset when the player leaves the current build gun mode. */
	void SetAllowRayClearanceHit(bool allow) { mAllowRayClearanceHit = allow; }
	void SetAllowRayBlueprintProxyHit(bool allow) { mAllowRayBlueprintProxyHit = allow; }
	void SetAllowRayWireMeshHit(bool allow) { mAllowRayWireMeshHit = allow; }
	UFUNCTION(BlueprintPure)
	bool IsRayClearanceHitAllowed() const { return mAllowRayClearanceHit; }
	UFUNCTION(BlueprintPure)
	bool IsRayBlueprintProxyHitAllowed() const { return mAllowRayBlueprintProxyHit; }
	UFUNCTION(BlueprintPure)
	bool IsRayWireMeshHitAllowed() const { return mAllowRayWireMeshHit; }
	/** Selects the recipe, blueprint or colors of the targeted actor. Repeated in the next tick if GetInstigator() is null. */
	void TryBuildSample();
	/** Server: returns true if `place` is in reach of the build gun, or may have been in reach a short time ago. */
	bool CouldReach(const FBox& place) const;
	bool CouldReach(const AActor& actor) const;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const;
	UFUNCTION(BlueprintCallable)
	void GetAvailableRecipes(
		TArray<TSubclassOf<UQPRecipe>>& out_recipes, TArray<TSubclassOf<UQPCustomizationRecipe>>& out_customizationRecipes) const;
	/** Returns one entry for each item class. */
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetCostForRecipe(TSubclassOf<UQPRecipe> recipe) const;
	/** Returns true if the game rules or a cheat make building free. */
	bool IsBuildingFree() const;
	/** Returns true if the player's inventory and the central storage together contain the items. */
	bool CanAfford(const TArray<FItemAmount>& cost) const;
	/** Server: takes the items from the player, unless building is free. */
	void Charge(const TArray<FItemAmount>& cost);
	/** Server: adds the items to the player's inventory. The rest goes into a crate at the player's feet. */
	void GiveBack(const TArray<FInventoryStack>& refund);
	void GiveBack(const TArray<FItemAmount>& refund);
	/** Returns the package map with which the player's client and the server exchange object references. Null for the host's own player. */
	UPackageMap* GetPlayersPackageMap() const;
	UFUNCTION(BlueprintPure)
	bool CompareActiveRecipeTo(TSubclassOf<UQPRecipe> recipe) const;
	UFUNCTION(BlueprintPure)
	bool CompareActiveCustomizationRecipeTo(TSubclassOf<UQPCustomizationRecipe> recipe) const;
	bool IsBlueprintDescriptorActive(const UQPBlueprintDescriptor* blueprint) const;
	/** Sets the colors of a slot. Slot 255 belongs to this player only. All players share the other slots. */
	UFUNCTION(BlueprintCallable)
	void SetCustomizationDataForSlot(uint8 slotIndex, const FFactoryCustomizationColorSlot& data);

	UFUNCTION(BlueprintPure)
	float GetCurrentBuildGunDelayPercentage() const;
	UFUNCTION(BlueprintPure)
	FText GetCurrentBuildGunDelayMessage() const;

	UPROPERTY(BlueprintAssignable)
	FOnBuildGunStateChanged mOnStateChanged;
	UPROPERTY(BlueprintAssignable)
	FOnBuildGunMenuStateChanged mOnMenuStateChanged;
	UPROPERTY(BlueprintAssignable)
	FOnBuildGunRecipeChanged mOnRecipeChanged;
	UPROPERTY(BlueprintAssignable)
	FOnRecipeSampled mOnRecipeSampled;
	UPROPERTY(BlueprintAssignable)
	FOnCustomizationsSampled mOnCustomizationsSampled;
	UPROPERTY(BlueprintAssignable)
	FBuildGunModeChanged mOnBuildGunModeChanged;

protected:
	bool IsDisabledBy(const UQPInteractWidget& widget) const override;
	void AddEquipmentActionBindings() override;

	UFUNCTION(Server, Reliable, WithValidation)
	void Server_GotoState(EBuildGunState state);
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_GotoBuildState(TSubclassOf<UQPRecipe> recipe);
	UFUNCTION(Server, Reliable)
	void Server_SetDesiredBlueprint(const FString& blueprintName);
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_GotoPaintState(TSubclassOf<UQPCustomizationRecipe> customizationRecipe);
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_PrimaryFire();
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_SecondaryFire();
	UFUNCTION(Server, Reliable)
	void Server_Scroll(int32 delta);
	UFUNCTION(Server, Reliable)
	void Server_SetCurrentBuildGunMode(TSubclassOf<UQPBuildGunModeDescriptor> mode);
	UFUNCTION(Server, Reliable)
	void Server_SetCustomizationDataForSlot(uint8 slotIndex, const FFactoryCustomizationColorSlot& data);
	UFUNCTION()
	void OnRep_CurrentBuildGunMode();

	UPROPERTY(EditDefaultsOnly)
	float mBuildDistanceMax = 10000.f;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBuildGunState> mMenuStateClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBuildGunState> mBuildStateClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBuildGunState> mDismantleStateClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBuildGunState> mPaintStateClass;
	/** Time in seconds for which the key has to be held to open the mode wheel */
	UPROPERTY(EditDefaultsOnly)
	float mBuildModeSelectHoldDownDurationForUI = 0.18f;
	/** Item that represents the gun in menus */
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UQPItemDescriptor> mBuildGunEquipmentDescriptor;

private:
	void CreateBuildGunState(EBuildGunState state, TSubclassOf<UQPBuildGunState> stateClass, const TCHAR* name);
	void GotoStateInternal(EBuildGunState state);
	void TellOfBuildGunMode();
	/** Triggers the primary fire on this computer and on the server. */
	void FirePrimary();
	void StopModeSelection();
	FHitResult TraceAhead(const APawn* ownerPawn, bool meetsWires) const;

	void Input_PrimaryFire(const FInputActionValue& actionValue);
	void Input_SecondaryFire(const FInputActionValue& actionValue);
	void Input_ModeSelect(const FInputActionValue& actionValue);
	void Input_ScrollAxis(const FInputActionValue& actionValue);
	void Input_BuildSample(const FInputActionValue& actionValue);

	/** Indexed by EBuildGunState */
	UPROPERTY(Replicated)
	TObjectPtr<UQPBuildGunState> mStates[uint8(EBuildGunState::BGS_MAX)];
	UPROPERTY(ReplicatedUsing = OnRep_CurrentBuildGunMode)
	TSubclassOf<UQPBuildGunModeDescriptor> mCurrentBuildGunMode;
	UPROPERTY()
	TObjectPtr<UQPBuildGunState> mCurrentState;
	UPROPERTY()
	FHitResult mHitResult;
	EBuildGunState mPendingEntryState = EBuildGunState::BGS_NONE;
	EBuildGunState mCurrentStateEnum = EBuildGunState::BGS_NONE;
	EBuildGunState mPreviousStateEnum = EBuildGunState::BGS_NONE;
	EMenuStateSection mMenuStateSection = EMenuStateSection::MSS_NONE;
	bool mAllowRayClearanceHit = false;
	bool mAllowRayBlueprintProxyHit = false;
	bool mAllowRayWireMeshHit = false;
	bool mIsPrimaryFirePressed = false;
	bool mHasHookedUpUserSettings = false;
	bool mIsWaitingForSelectionUI = false;
	/** Time in seconds for which the mode key has been held. Negative while the key is not pressed. */
	float mModeSelectHoldTime = -1.f;
};
