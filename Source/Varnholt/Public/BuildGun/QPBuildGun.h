#pragma once

#include "BuildGun/QPBuildGunModeDescriptor.h"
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

/** The part of its menu that the player used last. */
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
 * With it players build, paint and take down.
 *
 * Looks where the player points, and hands that and all input to its present state. The player's own machine does so at once, and tells
 * the server to do the same, so that the server's states are in step.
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

	// States.

	/** Also on the server. While nobody holds the gun, it is remembered until then. */
	void GotoState(EBuildGunState state);
	UFUNCTION(BlueprintCallable)
	void GotoMenuState() { GotoState(EBuildGunState::BGS_MENU); }
	UFUNCTION(BlueprintCallable)
	void GotoDismantleState() { GotoState(EBuildGunState::BGS_DISMANTLE); }
	UFUNCTION(BlueprintCallable)
	void GotoNoneState() { GotoState(EBuildGunState::BGS_NONE); }
	UFUNCTION(BlueprintCallable)
	void GotoBuildState(TSubclassOf<UQPRecipe> recipe);
	/** The blueprint that it places from now on, by its name. */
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

	// Modes of the present state.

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
	/** The wheel on which the player chooses one. */
	UFUNCTION(BlueprintImplementableEvent)
	void ShowBuildGunModeSelectUI();
	UFUNCTION(BlueprintImplementableEvent)
	void CloseBuildGunModeSelectUI();

	// Where it points.

	UFUNCTION(BlueprintPure)
	float GetBuildGunRange() const;
	UFUNCTION(BlueprintPure)
	float GetDefaultBuildGunRange() const { return mBuildDistanceMax; }
	UFUNCTION(BlueprintPure)
	const FHitResult& GetHitResult() const { return mHitResult; }
	/** For whoever needs an actor: a floor or wall at the aim that has none gets one in this very frame. */
	void ConvertInstanceAtAim();
	/** A hit on an instance names the owner of the instance. */
	UFUNCTION(BlueprintCallable)
	void TraceForBuilding(APawn* ownerPawn, FHitResult& out_hit) const;
	/** Meets wires, too. */
	UFUNCTION(BlueprintCallable)
	void TraceForBuildingSample(APawn* ownerPawn, FHitResult& out_hit);
	/** What it would meet in its present state if its player's eyes were there. Whoever samples or takes down also meets wires. */
	FHitResult TraceFrom(
		const APawn& ownerPawn, const FVector& eyes, const FVector& direction, double reach, bool meetsWires) const;
	/** Until the state ends. */
	void SetAllowRayClearanceHit(bool allow) { mAllowRayClearanceHit = allow; }
	void SetAllowRayBlueprintProxyHit(bool allow) { mAllowRayBlueprintProxyHit = allow; }
	void SetAllowRayWireMeshHit(bool allow) { mAllowRayWireMeshHit = allow; }
	UFUNCTION(BlueprintPure)
	bool IsRayClearanceHitAllowed() const { return mAllowRayClearanceHit; }
	UFUNCTION(BlueprintPure)
	bool IsRayBlueprintProxyHitAllowed() const { return mAllowRayBlueprintProxyHit; }
	UFUNCTION(BlueprintPure)
	bool IsRayWireMeshHitAllowed() const { return mAllowRayWireMeshHit; }
	/** As soon as its player holds it. */
	void TryBuildSample();
	/** Server: whether the player could point at it since the present state began. Previews are locked, and things chosen, on the way. */
	bool CouldReach(const FBox& place) const;
	bool CouldReach(const AActor& actor) const;

	// What can be built with it, and for what price.

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const;
	UFUNCTION(BlueprintCallable)
	void GetAvailableRecipes(
		TArray<TSubclassOf<UQPRecipe>>& out_recipes, TArray<TSubclassOf<UQPCustomizationRecipe>>& out_customizationRecipes) const;
	/** With its material. Each item once. */
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetCostForRecipe(TSubclassOf<UQPRecipe> recipe) const;
	/** The rules or a cheat ask no price. */
	bool IsBuildingFree() const;
	/** From the player's pockets and the central storage together. */
	bool CanAfford(const TArray<FItemAmount>& cost) const;
	/** Server. Takes it, unless building is free. */
	void Charge(const TArray<FItemAmount>& cost);
	/** Server. Into the player's pockets; what does not fit as a whole lies in a crate at their feet. */
	void GiveBack(const TArray<FInventoryStack>& refund);
	void GiveBack(const TArray<FItemAmount>& refund);
	/** How the player's machine and the server name objects to each other; null for a player at this machine. */
	UPackageMap* GetPlayersPackageMap() const;
	/** Whether it builds the same thing. */
	UFUNCTION(BlueprintPure)
	bool CompareActiveRecipeTo(TSubclassOf<UQPRecipe> recipe) const;
	UFUNCTION(BlueprintPure)
	bool CompareActiveCustomizationRecipeTo(TSubclassOf<UQPCustomizationRecipe> recipe) const;
	/** Whether it places that one. */
	bool IsBlueprintDescriptorActive(const UQPBlueprintDescriptor* blueprint) const;
	/** Colours of a slot: 255 = the player's own, else one that all buildings share. */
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
	/** Seconds after which the held key opens the wheel. */
	UPROPERTY(EditDefaultsOnly)
	float mBuildModeSelectHoldDownDurationForUI = 0.18f;
	/** The item that stands for the gun in menus. */
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UQPItemDescriptor> mBuildGunEquipmentDescriptor;

private:
	void CreateBuildGunState(EBuildGunState state, TSubclassOf<UQPBuildGunState> stateClass, const TCHAR* name);
	void GotoStateInternal(EBuildGunState state);
	void TellOfBuildGunMode();
	/** Also on the server. */
	void FirePrimary();
	void StopModeSelection();
	FHitResult TraceAhead(const APawn* ownerPawn, bool meetsWires) const;
	void RememberWay();

	void Input_PrimaryFire(const FInputActionValue& actionValue);
	void Input_SecondaryFire(const FInputActionValue& actionValue);
	void Input_ModeSelect(const FInputActionValue& actionValue);
	void Input_ScrollAxis(const FInputActionValue& actionValue);
	void Input_BuildSample(const FInputActionValue& actionValue);

	/** By EBuildGunState. */
	UPROPERTY(Replicated)
	TObjectPtr<UQPBuildGunState> mStates[uint8(EBuildGunState::BGS_MAX)];
	UPROPERTY(ReplicatedUsing = OnRep_CurrentBuildGunMode)
	TSubclassOf<UQPBuildGunModeDescriptor> mCurrentBuildGunMode;
	UPROPERTY()
	TObjectPtr<UQPBuildGunState> mCurrentState;
	UPROPERTY()
	FHitResult mHitResult;
	/** Server: where the player was in the present state, ten metres from one place to the next. The last is the nearest. */
	TArray<FVector> mWay;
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
	/** Seconds; below 0 the key is up. */
	float mModeSelectHoldTime = -1.f;
};
