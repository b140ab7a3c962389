#pragma once

#include "Framework/QPSubsystem.h"
#include "QPUnlockSubsystem.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnUnlockedMoreSlots, int32, newUnlockedSlots);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnCentralStorageUnlocked);

/** Keeps what the players have unlocked. */
UCLASS()
class VARNHOLT_API AQPUnlockSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPUnlockSubsystem();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	static AQPUnlockSubsystem* Get(const UWorld* world);

	// What players can carry. Each unlock adds to those before it; the totals never fall.

	/** Server, as the next one. */
	void UnlockInventorySlots(int32 numSlots);
	/** Tools at hand. */
	void UnlockArmEquipmentSlots(int32 numSlots);
	UFUNCTION(BlueprintPure)
	int32 GetNumTotalInventorySlots() const { return mNumTotalInventorySlots; }
	int32 GetNumTotalArmEquipmentSlots() const { return mNumTotalArmEquipmentSlots; }
	// Of older saves.
	void SetTotalNumInventorySlots(int32 slots) { mNumTotalInventorySlots = FMath::Max(mNumTotalInventorySlots, slots); }
	void SetTotalNumArmEquipmentSlots(int32 slots) { mNumTotalArmEquipmentSlots = FMath::Max(mNumTotalArmEquipmentSlots, slots); }

	/** With all slots that were unlocked so far, beside those that everybody has. */
	UPROPERTY(BlueprintAssignable)
	FOnUnlockedMoreSlots mOnUnlockedMoreInventorySlots;
	UPROPERTY(BlueprintAssignable)
	FOnUnlockedMoreSlots mOnUnlockedMoreArmsSlots;

	// What players may do to machines.

	void UnlockBuildOverclock() { mIsBuildingOverclockUnlocked = true; }
	UFUNCTION(BlueprintPure)
	bool GetIsBuildingOverclockUnlocked() const { return mIsBuildingOverclockUnlocked; }
	void UnlockBuildProductionBoost() { mIsBuildingProductionBoostUnlocked = true; }
	UFUNCTION(BlueprintPure)
	bool GetIsBuildingProductionBoostUnlocked() const { return mIsBuildingProductionBoostUnlocked; }

	// The central storage. Each unlock adds to those before it.

	/** For each player. */
	void UnlockCentralStorageUploadSlots(int32 numSlots);
	int32 GetCentralStorageNumUploadSlots() const;
	void UnlockCentralStorageItemStackLimit(int32 limitIncrease);
	/** In percent of the time without any unlock. */
	void UnlockCentralStorageUploadSpeed(float percentageDecrease);
	/** Stacks of each kind of item. */
	int32 GetCentralStorageItemStackLimit() const;
	/** Seconds for one item. */
	float GetCentralStorageTimeToUpload() const;

	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageUnlocked mOnCentralStorageUploadSlotsUnlocked;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageUnlocked mOnCentralStorageItemStackLimitUnlocked;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageUnlocked mOnCentralStorageUploadSpeedUnlocked;

private:
	/** Adds to what was unlocked before, and raises the total where that is more. */
	void UnlockSlots(int32 numSlots, int32 numDefault, int32& additional, int32& total, FOnUnlockedMoreSlots& event);

	UPROPERTY(SaveGame, Replicated)
	int32 mNumTotalInventorySlots = 0;
	UPROPERTY(SaveGame, Replicated)
	int32 mNumTotalArmEquipmentSlots = 0;

	UPROPERTY(SaveGame, Replicated)
	bool mIsBuildingOverclockUnlocked = false;
	UPROPERTY(SaveGame, Replicated)
	bool mIsBuildingProductionBoostUnlocked = false;

	// Not saved: what was unlocked is applied again after loading.

	UPROPERTY()
	int32 mNumAdditionalInventorySlots = 0;
	UPROPERTY()
	int32 mNumAdditionalArmEquipmentSlots = 0;
	UPROPERTY()
	int32 mUnlockedCentralStorageUploadSlots = 0;
	UPROPERTY()
	int32 mUnlockedCentralStorageItemStackLimitIncrease = 0;
	UPROPERTY(Replicated)
	float mUnlockedCentralStorageTimeToUploadDecrease = 0.f;
};
