#pragma once

#include "Saving/QPSaveInterface.h"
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
 * What lies in one slot of a hotbar: it knows what it stands for, how it looks, whether it can be used, and what using it does.
 *
 * Made and ended by its hotbar, on the server; the owning player has a copy.
 */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPHotbarShortcut : public UObject, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	/** Once, when it comes into a slot, and once when it leaves. On the server and at the owning player's. */
	UFUNCTION(BlueprintNativeEvent)
	void InitializeShortcut();
	virtual void InitializeShortcut_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void DestroyShortcut();
	virtual void DestroyShortcut_Implementation();
	/** For logs. */
	UFUNCTION(BlueprintNativeEvent)
	FString DescribeShortcut() const;
	virtual FString DescribeShortcut_Implementation() const { return TEXT("NotImplemented"); }
	/** Whether both do the same. */
	UFUNCTION(BlueprintNativeEvent)
	bool IsSame(const UQPHotbarShortcut* shortcut) const;
	virtual bool IsSame_Implementation(const UQPHotbarShortcut* shortcut) const { return shortcut->GetClass() == GetClass(); }
	/** Whether the player is at it right now. */
	UFUNCTION(BlueprintNativeEvent)
	bool IsActive(AQPPlayerController* owner) const;
	virtual bool IsActive_Implementation(AQPPlayerController* owner) const { return false; }
	UFUNCTION(BlueprintNativeEvent)
	UTexture2D* GetDisplayImage() const;
	virtual UTexture2D* GetDisplayImage_Implementation() const { return nullptr; }
	/** Whether the player may use it. */
	UFUNCTION(BlueprintNativeEvent)
	bool IsValidShortcut(AQPPlayerController* owner) const;
	virtual bool IsValidShortcut_Implementation(AQPPlayerController* owner) const { return false; }
	UFUNCTION(BlueprintNativeEvent)
	void Execute(AQPPlayerController* owner);
	virtual void Execute_Implementation(AQPPlayerController* owner);

	/** Each frame, while its hotbar is the active one. */
	virtual void UpdateActiveShortcut(AQPPlayerController* owner);
	/** The services of the world are there. */
	UFUNCTION()
	virtual void OnClientSubsystemsValid() {}

	UFUNCTION(BlueprintPure)
	int32 GetShortcutIndex() const { return mShortcutIndex; }
	UFUNCTION(BlueprintPure)
	bool IsActiveShortcutCached() const { return mCachedIsActive; }
	/** The player has just put it into the slot. Those who listen hear of it once, even if they come later. */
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
	/** The character of a player who can do something. */
	static AQPCharacterPlayer* GetValidPlayerCharacter(const AQPPlayerController* owner);
	void NotifyShortcutChanged();
	/** For setters, once it stands for something else. Unless silent, the player has just bound it. */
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
	/** Counts up with each binding, so that the player hears of every one. */
	UPROPERTY(ReplicatedUsing = OnRep_ShortcutBound)
	uint8 mShortcutJustBound = 0;
	/** The binding that listeners on this machine heard of last. */
	uint8 mLastBindingTold = 0;
	bool mCachedIsActive = false;
	bool mIsInitialized = false;
	bool mIsHookedToGameState = false;
};

/** For what a recipe unlocks: it hears of that, since it looks different from then on. */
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

/** Builds something. */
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

/** Makes a gesture. */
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
