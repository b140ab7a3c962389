#pragma once

#include "Player/QPHotbarShortcut.h"
#include "Delegates/Delegate.h"
#include "QPPlayerHotbar.generated.h"

class AQPPlayerState;
class UQPCustomizationRecipe;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FQPOnHotbarSlotUpdated, UQPPlayerHotbar*, hotbar, int32, index);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FQPOnHotbarSlotUnbound, int32, slotIndex);

/** How saves of old hold a hotbar. */
USTRUCT()
struct FHotbar
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TArray<TObjectPtr<UQPHotbarShortcut>> HotbarShortcuts;
};

/**
 * A row of slots with shortcuts. Belongs to a player state.
 *
 * The server changes it. What a silent change does, nobody needs to hear: the player did not ask for it.
 */
UCLASS(Within = QPPlayerState)
class VARNHOLT_API UQPPlayerHotbar : public UObject, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPPlayerState* GetOuterAQPPlayerState() const;

	/** One for each slot, null where it is empty. */
	const TArray<TObjectPtr<UQPHotbarShortcut>>& GetAllShortcuts() const { return mShortcuts; }
	UFUNCTION(BlueprintPure)
	int32 GetNumShortcuts() const { return mShortcuts.Num(); }
	UFUNCTION(BlueprintPure)
	UQPHotbarShortcut* GetShortcutAtIndex(int32 index) const
	{
		return mShortcuts.IsValidIndex(index) ? mShortcuts[index].Get() : nullptr;
	}

	/** The one that is there, if it is of that class, else a new one. Null outside the row. */
	UFUNCTION(BlueprintCallable)
	UQPHotbarShortcut* K2_CreateShortcutAtIndex(int32 index, TSubclassOf<UQPHotbarShortcut> inClass, bool silent = false);
	UFUNCTION(BlueprintCallable)
	void RemoveShortcutAtIndex(int32 index, bool silent = false);
	/** What the slot holds already is taken out; what another slot holds leaves that one. */
	UFUNCTION(BlueprintCallable)
	void SetRecipeShortcutAtIndex(int32 index, TSubclassOf<UQPRecipe> recipe, bool silent = false);
	UFUNCTION(BlueprintCallable)
	void SetEmoteAtIndex(int32 index, TSubclassOf<UQPEmote> inEmote, bool silent = false);
	UFUNCTION(BlueprintCallable)
	void SetFactoryCustomizationShortcutAtIndex(
		int32 index, TSubclassOf<UQPCustomizationRecipe> customization, bool silent = false);
	UFUNCTION(BlueprintCallable)
	void SetBlueprintAtIndex(int32 index, const FString& blueprintName, bool silent = false);
	/** Keeps this one only. */
	UFUNCTION(BlueprintCallable)
	void CollapseDuplicateShortcuts(int32 index);
	/** All slots, or one. */
	UFUNCTION(BlueprintCallable)
	void CopyFromHotbar(const UQPPlayerHotbar* otherHotbar, int32 filterIndex = -1);
	void Internal_LoadFromLegacyData(const FHotbar& legacy);

	/** Each frame, while it is the active one. */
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
	/** The player has taken a shortcut out. */
	UPROPERTY(BlueprintAssignable)
	FQPOnHotbarSlotUnbound mOnHotbarSlotUnbound;
	/** Right after it came in, and after it went. */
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
	/** Sets the value that a shortcut of the class stands for, or takes it out. */
	template <typename ShortcutType, typename ValueType>
	void SetValueAtIndex(int32 index, const TSubclassOf<ShortcutType>& type, const ValueType& value,
		ValueType (ShortcutType::*get)() const, void (ShortcutType::*set)(ValueType, bool), bool silent);
	void CopyShortcut(const UQPHotbarShortcut* source, int32 index);

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Shortcuts)
	TArray<TObjectPtr<UQPHotbarShortcut>> mShortcuts;
	/** What a client saw there last. */
	TArray<TWeakObjectPtr<UQPHotbarShortcut>> mPreviousShortcuts;
};
