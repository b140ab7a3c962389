#pragma once

#include "Progression/QPUnlock.h"
#include "Progression/QPUnlockSubsystem.h"
#include "QPUnlocks.generated.h"

class AQPPlayerController;
class UQPSchematic;
class UTexture2D;

// The rewards that schematics and messages can hold. Content derives a class from each kind that it uses.

// What players can make.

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

/** Recipes, and with them the designing of blueprints. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockBlueprints : public UQPUnlockRecipe
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
};

/** Gives further schematics to all. */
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

/** Items. Whoever sells the schematic hands them over. */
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

// What players can carry.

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

/** Room for tools at hand. */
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

// The central storage.

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockCentralStorageItemLimit : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	/** Stacks of each kind of item. */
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
	/** Of the time without any unlock. */
	UFUNCTION(BlueprintPure)
	float GetUploadSpeedPercentageDecrease() const { return mUploadSpeedPercentageDecrease; }

protected:
	UPROPERTY(EditDefaultsOnly)
	float mUploadSpeedPercentageDecrease = 0.f;
};

// What players may do.

UCLASS(Abstract)
class VARNHOLT_API UQPUnlockMap : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
};

/** Painting. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockCustomizer : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
};

/** Seeing how efficient buildings are. */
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

// What players can look for.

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
	/** Of older content: all of them lie in plain nodes. */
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

// What players wear, do and hear.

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

// What menus say beside the other rewards.

/** Gives nothing by itself. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockInfoOnly : public UQPUnlock
{
	GENERATED_BODY()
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

/** A mark beside the name of whoever buys the schematic of UQPUnlockSettings. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockCheckmark : public UQPUnlockInfoOnly
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	bool HasPlayerUnlockedCheckmark(APlayerController* playerController, AQPUnlockSubsystem* unlockSubsystem) const;
};
