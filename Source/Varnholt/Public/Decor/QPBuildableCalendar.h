#pragma once

#include "Buildables/QPBuildable.h"
#include "Decor/QPCalendarRewards.h"
#include "QPBuildableCalendar.generated.h"

class UQPInventoryComponent;

/** Assigns a random reward to a door. */
USTRUCT(BlueprintType)
struct FSlotIndextoRandomRewardMapping
{
	GENERATED_BODY()

	/** Index of a door of AQPBuildableCalendar, starting at 0. */
	UPROPERTY()
	int32 SlotIndex = 0;
	UPROPERTY()
	int32 RandomRewardIndex = 0;
};

/**
 * A calendar with a door for each day before a holiday, and a gift behind each door. Doors are numbered from 1. Each opens only once in a
 * world.
 *
 * The calendar stands at the trading post while the holiday event is active. The event subsystem stores open doors and gifts that nobody
 * has taken, so rebuilding the trading post loses nothing. A gift enters the inventory only when its door opens, so that nobody can take it
 * earlier.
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
	/** Calendars are not saved. The game creates a new one when a save is loaded while the holiday event is active. */
	bool ShouldSave_Implementation() const override { return false; }
	/** Returns no items. The gifts in the calendar are not refunded, because the event subsystem keeps them for the next calendar. */
	void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const override {}

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory; }
	UFUNCTION(BlueprintPure)
	int32 GetNumberOfSlotsInCalendar() const { return mNumberOfSlotsInCalendar; }
	UFUNCTION(BlueprintPure)
	bool IsSlotOpened(int32 slot) const { return mOpenedSlotsInCalendar.Contains(slot); }
	/** Returns the gift behind an open door. Returns false if the door is closed. */
	UFUNCTION(BlueprintPure)
	bool GetContentOnSlot(int32 slot, FInventoryStack& out_stack) const;
	/** Reward of the door, whether it is open or closed. Null if there is none. */
	UFUNCTION(BlueprintPure)
	UQPUnlock* GetUnlockOnSlot(int32 slot) const;
	/** Server only. Does not check the date: callers that act for a player have to ask AQPEventSubsystem::CanOpenCalendarSlot first. */
	UFUNCTION(BlueprintCallable)
	void OpenSlot(int32 slot);

protected:
	UFUNCTION()
	void OnInventoryItemRemoved(
		TSubclassOf<UQPItemDescriptor> itemClass, int32 numRemoved, UQPInventoryComponent* targetInventory);

	UPROPERTY(EditDefaultsOnly)
	int32 mNumberOfSlotsInCalendar = 25;
	/** Rewards for opening the doors of the calendar. The class also identifies the calendar's data in the event subsystem. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPCalendarRewards> mCalendarRewardsClass;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> mSlotFillerItemClass;

private:
	void RestoreData();
	void StoreDataToEventSubsystem() const;
	void DrawRandomRewards();
	/** Adds a gift to its slot. The inventory accepts items only from this function, because others could block a later gift. */
	void PutGift(int32 index, const FInventoryStack& gift);

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPInventoryComponent> mInventory;
	bool mIsPuttingGift = false;
	/** Server: maps the index of an inventory slot to the index of its reward in UQPCalendarRewards::GetRandomUnlocks. */
	TMap<int32, int32> mInventoryIndexToRandomRewardIndexMapping;
	/** Copy of mInventoryIndexToRandomRewardIndexMapping for clients. */
	UPROPERTY(Replicated)
	TArray<FSlotIndextoRandomRewardMapping> mReplicatedIndexMapping;
	/** Numbers of the open doors, in the order in which they were opened. */
	UPROPERTY(Replicated)
	TArray<int32> mOpenedSlotsInCalendar;
};
