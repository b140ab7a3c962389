#pragma once

#include "Delegates/Delegate.h"
#include "Player/QPHotbarShortcut.h"
#include "QPPlayerHotbar.generated.h"

class AQPPlayerState;
class UQPCustomizationRecipe;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FQPOnHotbarSlotUpdated, UQPPlayerHotbar*, hotbar, int32, index);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FQPOnHotbarSlotUnbound, int32, slotIndex);

/** Hotbar of old saves. */
USTRUCT()
struct FHotbar
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TArray<TObjectPtr<UQPHotbarShortcut>> HotbarShortcuts;
};

/**
 * A player's row of slots with shortcuts.
 *
 * Only changed on the server. The player is notified unless `silent` is true.
 */
UCLASS(Within = QPPlayerState)
class VARNHOLT_API UQPPlayerHotbar : public UObject, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPPlayerState* GetOuterAQPPlayerState() const;

	/** One entry for each slot. Empty slots are null. */
	const TArray<TObjectPtr<UQPHotbarShortcut>>& GetAllShortcuts() const { return mShortcuts; }
	UFUNCTION(BlueprintPure)
	int32 GetNumShortcuts() const { return mShortcuts.Num(); }
	UFUNCTION(BlueprintPure)
	UQPHotbarShortcut* GetShortcutAtIndex(int32 index) const
	{
		return mShortcuts.IsValidIndex(index) ? mShortcuts[index].Get() : nullptr;
	}

	/** Returns the shortcut in the slot. If it is not of this class, replaces it with a new one. Null for an invalid index. */
	UFUNCTION(BlueprintCallable)
	UQPHotbarShortcut* K2_CreateShortcutAtIndex(int32 index, TSubclassOf<UQPHotbarShortcut> inClass, bool silent = false);
	UFUNCTION(BlueprintCallable)
	void RemoveShortcutAtIndex(int32 index, bool silent = false);
	/** Puts the recipe into this slot, and removes it from all others. If the slot already contains the recipe, empties the slot. */
	UFUNCTION(BlueprintCallable)
	void SetRecipeShortcutAtIndex(int32 index, TSubclassOf<UQPRecipe> recipe, bool silent = false);
	UFUNCTION(BlueprintCallable)
	void SetEmoteAtIndex(int32 index, TSubclassOf<UQPEmote> inEmote, bool silent = false);
	UFUNCTION(BlueprintCallable)
	void SetFactoryCustomizationShortcutAtIndex(
		int32 index, TSubclassOf<UQPCustomizationRecipe> customization, bool silent = false);
	UFUNCTION(BlueprintCallable)
	void SetBlueprintAtIndex(int32 index, const FString& blueprintName, bool silent = false);
	/** Empties all other slots that contain the same shortcut as this slot. */
	UFUNCTION(BlueprintCallable)
	void CollapseDuplicateShortcuts(int32 index);
	/** Copies one slot of the other hotbar. If filterIndex is -1, copies all slots. */
	UFUNCTION(BlueprintCallable)
	void CopyFromHotbar(const UQPPlayerHotbar* otherHotbar, int32 filterIndex = -1);
	void Internal_LoadFromLegacyData(const FHotbar& legacy);

	/** Called in each frame while this hotbar is active. */
	void UpdateActiveHotbar(AQPPlayerController* owner);
	void OnShortcutChanged(UQPHotbarShortcut* shortcut);

	void PostInitProperties() override;
	UWorld* GetWorld() const override;
	bool IsSupportedForNetworking() const override { return true; }
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UPROPERTY(BlueprintAssignable)
	FQPOnHotbarSlotUpdated mOnHotbarSlotUpdated;
	/**
	 * Called on the player's computer after a shortcut was removed, unless the function that removed it was called with `silent` = true.
	 */
	UPROPERTY(BlueprintAssignable)
	FQPOnHotbarSlotUnbound mOnHotbarSlotUnbound;
	/** Called right after a shortcut was added (mOnShortcutConstructed) or removed (mOnShortcutDestroyed). */
	TMulticastDelegate<void(UQPHotbarShortcut*)> mOnShortcutConstructed;
	TMulticastDelegate<void(UQPHotbarShortcut*)> mOnShortcutDestroyed;

protected:
	UFUNCTION(Client, Unreliable)
	void Client_NotifyShortcutUnbound(int32 shortcutIndex);
	UFUNCTION()
	void OnRep_Shortcuts();

private:
	void Internal_InitializeShortcutAtIndex(int32 index, UQPHotbarShortcut* newShortcut, bool silent);
	void Internal_DestroyShortcutAtIndex(int32 index, bool silent);
	/** Sets the value of the slot's shortcut. If the shortcut has this value already, removes it instead, like a toggle. */
	template <typename ShortcutType, typename ValueType>
	void SetValueAtIndex(int32 index, const TSubclassOf<ShortcutType>& type, const ValueType& value,
		ValueType (ShortcutType::*get)() const, void (ShortcutType::*set)(ValueType, bool), bool silent);
	void CopyShortcut(const UQPHotbarShortcut* source, int32 index);

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Shortcuts)
	TArray<TObjectPtr<UQPHotbarShortcut>> mShortcuts;
	/** Client: copy of mShortcuts from before the last replication, for finding the changes. */
	TArray<TWeakObjectPtr<UQPHotbarShortcut>> mPreviousShortcuts;
};
