#pragma once

#include "Buildables/QPBuildable.h"
#include "Decor/QPCalendarRewards.h"
#include "QPBuildableCalendar.generated.h"

class UQPInventoryComponent;

/** The random gift that lies behind a door. */
USTRUCT(BlueprintType)
struct FSlotIndextoRandomRewardMapping
{
	GENERATED_BODY()

	/** From 0. */
	UPROPERTY()
	int32 SlotIndex = 0;
	UPROPERTY()
	int32 RandomRewardIndex = 0;
};

/**
 * Has a door for each day before a feast, and a gift behind each. Doors are numbered from 1, and open once in a world.
 *
 * It stands at the trading post while the season lasts. What players have opened and taken is kept by the event subsystem, so that it is
 * the same after the base was moved or the game loaded. A gift appears in the inventory when its door opens: nobody takes it before.
 */
UCLASS()
class VARNHOLT_API AQPBuildableCalendar : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableCalendar();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Dismantle_Implementation() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** It comes back with its season. */
	bool ShouldSave_Implementation() const override { return false; }
	/** What lies in it does, too. */
	void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const override {}

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory; }
	UFUNCTION(BlueprintPure)
	int32 GetNumberOfSlotsInCalendar() const { return mNumberOfSlotsInCalendar; }
	UFUNCTION(BlueprintPure)
	bool IsSlotOpened(int32 slot) const { return mOpenedSlotsInCalendar.Contains(slot); }
	/** False for a door that is closed. */
	UFUNCTION(BlueprintPure)
	bool GetContentOnSlot(int32 slot, FInventoryStack& out_stack) const;
	/** What the door gives or gave; null for nothing. */
	UFUNCTION(BlueprintPure)
	UQPUnlock* GetUnlockOnSlot(int32 slot) const;
	/** Server. Whoever lets players do it asks AQPEventSubsystem::CanOpenCalendarSlot whether its day has come. */
	UFUNCTION(BlueprintCallable)
	void OpenSlot(int32 slot);

protected:
	UFUNCTION()
	void OnInventoryItemRemoved(
		TSubclassOf<UQPItemDescriptor> itemClass, int32 numRemoved, UQPInventoryComponent* targetInventory);

	UPROPERTY(EditDefaultsOnly)
	int32 mNumberOfSlotsInCalendar = 25;
	/** What is stored, is stored by them. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPCalendarRewards> mCalendarRewardsClass;
	/** For content. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> mSlotFillerItemClass;

private:
	void RestoreData();
	void StoreDataToEventSubsystem() const;
	void DrawRandomRewards();
	/** However much it is. Nobody else puts anything there: it would take the place of what comes later. */
	void PutGift(int32 index, const FInventoryStack& gift);

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPInventoryComponent> mInventory;
	bool mIsPuttingGift = false;
	/** Server: by slots from 0. */
	TMap<int32, int32> mInventoryIndexToRandomRewardIndexMapping;
	/** The same for everybody. */
	UPROPERTY(Replicated)
	TArray<FSlotIndextoRandomRewardMapping> mReplicatedIndexMapping;
	/** Numbers of doors, in the order in which they were opened. */
	UPROPERTY(Replicated)
	TArray<int32> mOpenedSlotsInCalendar;
};
