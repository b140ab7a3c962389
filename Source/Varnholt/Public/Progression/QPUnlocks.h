#pragma once

#include "Progression/QPUnlock.h"
#include "Progression/QPUnlockSubsystem.h"
#include "QPUnlocks.generated.h"

class AQPPlayerController;
class UQPSchematic;
class UTexture2D;

// Rewards of schematics and messages. The game's content (the `Content` folder) derives its classes from these.

// Recipes, schematics and items

/** Makes recipes available, and marks them as new for each player. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockRecipe : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Unlock(AQPUnlockSubsystem* unlockSubsystem) override;
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPRecipe>> GetRecipesToUnlock() const { return mRecipes; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPRecipe>> mRecipes;
};

/** Unlocks recipes and the blueprint designer. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockBlueprints : public UQPUnlockRecipe
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
};

/** Unlocks further schematics for all players. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockSchematic : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPSchematic>> GetSchematicsToUnlock() const { return mSchematics; }
	void AddSchematics(TArray<TSubclassOf<UQPSchematic>> schematics) { mSchematics.Append(schematics); }

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPSchematic>> mSchematics;
};

/** Items that players get with a schematic. The code that sells the schematic has to add these items to an inventory. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockGiveItem : public UQPUnlock
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetItemsToGive() const { return mItemsToGive; }
	void AddItemsToGive(TArray<FItemAmount> items) { mItemsToGive.Append(items); }

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<FItemAmount> mItemsToGive;
};

// Inventory slots

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockInventorySlot : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	UFUNCTION(BlueprintPure)
	int32 GetNumInventorySlotsToUnlock() const { return mNumInventorySlotsToUnlock; }

protected:
	UPROPERTY(EditDefaultsOnly)
	int32 mNumInventorySlotsToUnlock = 0;
};

/** Adds slots for hand equipment. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockArmEquipmentSlot : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	UFUNCTION(BlueprintPure)
	int32 GetNumArmEquipmentSlotsToUnlock() const { return mNumArmEquipmentSlotsToUnlock; }

protected:
	UPROPERTY(EditDefaultsOnly)
	int32 mNumArmEquipmentSlotsToUnlock = 0;
};

// Central storage

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockCentralStorageItemLimit : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	/** Number of additional stacks for each item class. */
	UFUNCTION(BlueprintPure)
	int32 GetItemStackLimitIncrease() const { return mItemStackLimitIncrease; }

protected:
	UPROPERTY(EditDefaultsOnly)
	int32 mItemStackLimitIncrease = 0;
};

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockCentralStorageUploadSlots : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	UFUNCTION(BlueprintPure)
	int32 GetNumUploadSlotsToUnlock() const { return mNumSlotsToUnlock; }

protected:
	UPROPERTY(EditDefaultsOnly)
	int32 mNumSlotsToUnlock = 0;
};

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockCentralStorageUploadSpeed : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	/** Percentage by which the upload time (not the speed) decreases. */
	UFUNCTION(BlueprintPure)
	float GetUploadSpeedPercentageDecrease() const { return mUploadSpeedPercentageDecrease; }

protected:
	UPROPERTY(EditDefaultsOnly)
	float mUploadSpeedPercentageDecrease = 0.f;
};

// Features of the game, such as the map

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockMap : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
};

/** Unlocks the painting of buildings. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockCustomizer : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
};

/** Lets players see the efficiency of buildings. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockBuildEfficiency : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
};

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockBuildOverclock : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
};

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockBuildProductionBoost : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
};

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockSAMIntensity : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	UFUNCTION(BlueprintPure)
	int32 GetSAMIntensity() const { return mSAMIntensity; }

protected:
	UPROPERTY(EditDefaultsOnly)
	int32 mSAMIntensity = 0;
};

// Scanners

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockScannableResource : public UQPUnlock
{
	GENERATED_BODY()
public:
	void PostLoad() override;
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	UFUNCTION(BlueprintPure)
	TArray<FScannableResourcePair> GetResourcesToAddToScanner() const { return mResourcePairsToAddToScanner; }

protected:
	/** Used only by older assets. PostLoad moves these resources to mResourcePairsToAddToScanner. */
	UPROPERTY()
	TArray<TSubclassOf<UQPResourceDescriptor>> mResourcesToAddToScanner;
	UPROPERTY(EditDefaultsOnly)
	TArray<FScannableResourcePair> mResourcePairsToAddToScanner;
};

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockScannableObject : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	UFUNCTION(BlueprintPure)
	TArray<FScannableObjectData> GetScannableObjectsToUnlock() const { return mScannableObjects; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<FScannableObjectData> mScannableObjects;
};

// Emotes, tapes for the boom box, and player customizations

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockEmote : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPEmote>> GetEmotesToUnlock() const { return mEmotes; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPEmote>> mEmotes;
};

UCLASS()
class VARNHOLT_API UQPUnlockTape : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Unlock(AQPUnlockSubsystem* unlockSubsystem) override;
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;

protected:
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<TSubclassOf<UQPTapeData>> mTapeUnlocks;
};

UCLASS()
class VARNHOLT_API UQPUnlockCustomization : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	const TArray<TSubclassOf<UQPPlayerCustomizationDesc>>& GetCustomizationDescriptors() const { return mCustomizationUnlocks; }

protected:
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<TSubclassOf<UQPPlayerCustomizationDesc>> mCustomizationUnlocks;
};

// Menu entries without a reward

/** Shows a text in menus beside the rewards, but gives nothing. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockInfoOnly : public UQPUnlock
{
	GENERATED_BODY()
public:
	const FText& GetUnlockDescription() const { return mUnlockDescription; }

protected:
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mUnlockName;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mUnlockDescription;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UTexture2D> mUnlockIconBig;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UTexture2D> mUnlockIconSmall;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UTexture2D> mUnlockIconCategory;
};

/**
 * Represents the checkmark that players get beside their name when they buy a certain schematic. UQPUnlockSettings specifies the schematic.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockCheckmark : public UQPUnlockInfoOnly
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	bool HasPlayerUnlockedCheckmark(APlayerController* playerController, AQPUnlockSubsystem* unlockSubsystem) const;
};
