#pragma once

#include "Common/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "UObject/ScriptDelegates.h"
#include "QPHotbarShortcut.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;
class UQPEmote;
class UQPHotbarShortcut;
class UQPPlayerHotbar;
class UQPRecipe;
class UTexture2D;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FQPOnShortcutActiveStatusChanged, UQPHotbarShortcut*, shortcut);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FQPOnShortcutBound, UQPHotbarShortcut*, shortcut);

/**
 * Content of one hotbar slot: its icon, whether it can be used, and what it does.
 *
 * Created and destroyed on the server, and replicated to the owning player.
 */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPHotbarShortcut : public UObject, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	/** Called on the server and the owner's computer when the shortcut enters a hotbar slot. DestroyShortcut is called when it leaves. */
	UFUNCTION(BlueprintNativeEvent)
	void InitializeShortcut();
	virtual void InitializeShortcut_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void DestroyShortcut();
	virtual void DestroyShortcut_Implementation();
	/** Description for logs. */
	UFUNCTION(BlueprintNativeEvent)
	FString DescribeShortcut() const;
	virtual FString DescribeShortcut_Implementation() const { return TEXT("NotImplemented"); }
	/** Returns true if this shortcut and `shortcut` do the same when they are used. */
	UFUNCTION(BlueprintNativeEvent)
	bool IsSame(const UQPHotbarShortcut* shortcut) const;
	virtual bool IsSame_Implementation(const UQPHotbarShortcut* shortcut) const { return shortcut->GetClass() == GetClass(); }
	/** Returns true while the player is doing what the shortcut starts, for example building its recipe. */
	UFUNCTION(BlueprintNativeEvent)
	bool IsActive(AQPPlayerController* owner) const;
	virtual bool IsActive_Implementation(AQPPlayerController* owner) const { return false; }
	UFUNCTION(BlueprintNativeEvent)
	UTexture2D* GetDisplayImage() const;
	virtual UTexture2D* GetDisplayImage_Implementation() const { return nullptr; }
	/** Returns true if the player may use the shortcut. */
	UFUNCTION(BlueprintNativeEvent)
	bool IsValidShortcut(AQPPlayerController* owner) const;
	virtual bool IsValidShortcut_Implementation(AQPPlayerController* owner) const { return false; }
	UFUNCTION(BlueprintNativeEvent)
	void Execute(AQPPlayerController* owner);
	virtual void Execute_Implementation(AQPPlayerController* owner);

	/** Called in each frame while the shortcut's hotbar is active. */
	virtual void UpdateActiveShortcut(AQPPlayerController* owner);
	UFUNCTION()
	virtual void OnClientSubsystemsValid() {}

	UFUNCTION(BlueprintPure)
	int32 GetShortcutIndex() const { return mShortcutIndex; }
	UFUNCTION(BlueprintPure)
	bool IsActiveShortcutCached() const { return mCachedIsActive; }
	/** Notifies listeners that the player has just bound the shortcut. Without a listener, notifies the next one that is added. */
	void SetShortcutJustBound();

	UWorld* GetWorld() const override;
	bool IsSupportedForNetworking() const override { return true; }
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }

	UPROPERTY(BlueprintAssignable)
	FQPOnShortcutActiveStatusChanged mOnActiveStatusChanged;
	UPROPERTY(BlueprintAssignable)
	FQPOnShortcutBound mOnShortcutBound;

protected:
	/** Returns the owner's character if it is alive, otherwise null. */
	static AQPCharacterPlayer* GetValidPlayerCharacter(const AQPPlayerController* owner);
	void NotifyShortcutChanged();
	/** Called by setters after they have changed the value of the shortcut. Broadcasts mOnShortcutBound, unless `silent` is true. */
	void NotifyShortcutSet(bool silent);

	UFUNCTION()
	void OnRep_ShortcutBound() { DeliverBoundEvent(); }

private:
	friend class UQPPlayerHotbar;

	void Internal_TryInitializeShortcut();
	void Internal_ConditionalDestroyShortcut();
	void TryInitializeWithGameState();
	void DeliverBoundEvent();
	UQPPlayerHotbar* GetHotbar() const;

	UPROPERTY(SaveGame, Replicated)
	int32 mShortcutIndex = 0;
	/** Incremented each time the player binds the shortcut, so that the player's computer is notified of every binding. */
	UPROPERTY(ReplicatedUsing = OnRep_ShortcutBound)
	uint8 mShortcutJustBound = 0;
	/** Value of mShortcutJustBound when the listeners on this computer were last notified. */
	uint8 mLastBindingTold = 0;
	bool mCachedIsActive = false;
	bool mIsInitialized = false;
	bool mIsHookedToGameState = false;
};

/** Base class of shortcuts that need an unlocked recipe. Updates the slot when the recipe is unlocked. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockedShortcut : public UQPHotbarShortcut
{
	GENERATED_BODY()
public:
	void DestroyShortcut_Implementation() override;
	void OnClientSubsystemsValid() override;

protected:
	virtual TSubclassOf<UQPRecipe> GetUnlockingRecipe() const { return nullptr; }
	UFUNCTION()
	void OnRecipeUnlocked(TSubclassOf<UQPRecipe> recipeClass);
};

/** Hotbar shortcut that builds a recipe. */
UCLASS()
class VARNHOLT_API UQPRecipeShortcut : public UQPUnlockedShortcut
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetRecipe(TSubclassOf<UQPRecipe> recipe, bool silent = false);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPRecipe> GetRecipe() const { return mRecipeToActivate; }

	FString DescribeShortcut_Implementation() const override;
	bool IsSame_Implementation(const UQPHotbarShortcut* shortcut) const override;
	UTexture2D* GetDisplayImage_Implementation() const override;
	bool IsValidShortcut_Implementation(AQPPlayerController* owner) const override;
	bool IsActive_Implementation(AQPPlayerController* owner) const override;
	void Execute_Implementation(AQPPlayerController* owner) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	TSubclassOf<UQPRecipe> GetUnlockingRecipe() const override { return mRecipeToActivate; }
	UFUNCTION()
	void OnRep_Recipe() { NotifyShortcutChanged(); }

private:
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Recipe)
	TSubclassOf<UQPRecipe> mRecipeToActivate;
};

UCLASS()
class VARNHOLT_API UQPEmoteShortcut : public UQPHotbarShortcut
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetEmote(TSubclassOf<UQPEmote> emote, bool silent = false);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPEmote> GetEmote() const { return mEmoteToActivate; }

	FString DescribeShortcut_Implementation() const override;
	bool IsSame_Implementation(const UQPHotbarShortcut* shortcut) const override;
	UTexture2D* GetDisplayImage_Implementation() const override;
	bool IsValidShortcut_Implementation(AQPPlayerController* owner) const override;
	void Execute_Implementation(AQPPlayerController* owner) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	UFUNCTION()
	void OnRep_Emote() { NotifyShortcutChanged(); }

private:
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Emote)
	TSubclassOf<UQPEmote> mEmoteToActivate;
};
