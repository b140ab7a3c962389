#include "Decor/QPBuildableCalendar.h"

#include "Engine/World.h"
#include "Environment/QPEventSubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Progression/QPUnlocks.h"
#include "Progression/QPUnlockSubsystem.h"

AQPBuildableCalendar::AQPBuildableCalendar()
{
	NetDormancy = DORM_Awake;
	mInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("CalendarInventory"));
	mInventory->SetIsReplicatedByDefault(true);
}

void AQPBuildableCalendar::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableCalendar, mOpenedSlotsInCalendar);
	DOREPLIFETIME(AQPBuildableCalendar, mReplicatedIndexMapping);
}

void AQPBuildableCalendar::BeginPlay()
{
	Super::BeginPlay();
	mInventory->SetDefaultSize(mNumberOfSlotsInCalendar);
	mInventory->mItemFilter.BindWeakLambda(this, [this](TSubclassOf<UObject>, int32) { return mIsPuttingGift; });
	if (HasAuthority())
	{
		mInventory->SetCanBeRearranged(false);
		RestoreData();
		DrawRandomRewards();
		mInventory->OnItemRemovedDelegate.AddUniqueDynamic(this, &AQPBuildableCalendar::OnInventoryItemRemoved);
	}
}

void AQPBuildableCalendar::EndPlay(const EEndPlayReason::Type reason)
{
	StoreDataToEventSubsystem();
	Super::EndPlay(reason);
}

// Storing the opened doors and the remaining gifts

void AQPBuildableCalendar::Dismantle_Implementation()
{
	// Dismantling empties the inventory. So the remaining gifts are stored first. The next calendar that is built contains them again.
	StoreDataToEventSubsystem();
	Super::Dismantle_Implementation();
}

void AQPBuildableCalendar::RestoreData()
{
	const AQPEventSubsystem* const events = AQPEventSubsystem::Get(GetWorld());
	FCalendarData data;
	if (!events || !events->GetStoredCalendarData(mCalendarRewardsClass, data))
	{
		return;
	}
	mInventoryIndexToRandomRewardIndexMapping = data.InventoryIndexToRandomRewardIndexMapping;
	for (const int32 slot : data.OpenedSlotsInCalendar)
	{
		mOpenedSlotsInCalendar.AddUnique(slot);
		const int32 index = slot - 1;
		if (mInventory->IsValidIndex(index) && data.InventoryStacks.IsValidIndex(index) && data.InventoryStacks[index].HasItems())
		{
			PutGift(index, data.InventoryStacks[index]);
		}
	}
}

void AQPBuildableCalendar::PutGift(int32 index, const FInventoryStack& gift)
{
	if (gift.NumItems > mInventory->GetSlotSize(index, gift.Item.GetItemClass()))
	{
		mInventory->AddArbitrarySlotSize(index, gift.NumItems);
	}
	mIsPuttingGift = true;
	mInventory->AddStackToIndex(index, gift);
	mIsPuttingGift = false;
}

void AQPBuildableCalendar::StoreDataToEventSubsystem() const
{
	AQPEventSubsystem* const events = HasAuthority() ? AQPEventSubsystem::Get(GetWorld()) : nullptr;
	if (events && !GetIsDismantled())
	{
		FCalendarData data;
		mInventory->GetInventoryStacks(data.InventoryStacks, true);
		data.OpenedSlotsInCalendar = mOpenedSlotsInCalendar;
		data.InventoryIndexToRandomRewardIndexMapping = mInventoryIndexToRandomRewardIndexMapping;
		events->StoreCalendarData(mCalendarRewardsClass, data);
	}
}

void AQPBuildableCalendar::OnInventoryItemRemoved(TSubclassOf<UQPItemDescriptor>, int32, UQPInventoryComponent*)
{
	StoreDataToEventSubsystem();
}

// Rewards behind the doors of the calendar

void AQPBuildableCalendar::DrawRandomRewards()
{
	const TArray<UQPUnlock*> unlocks = UQPCalendarRewards::GetSlotUnlocks(mCalendarRewardsClass);
	const TArray<UQPUnlock*> pool = UQPCalendarRewards::GetRandomUnlocks(mCalendarRewardsClass);
	TMap<int32, int32>& drawn = mInventoryIndexToRandomRewardIndexMapping;

	// Collects the rewards that were not drawn yet. Only these can be drawn below.
	TArray<int32> free;
	for (int32 reward = 0; reward < pool.Num(); ++reward)
	{
		if (!drawn.FindKey(reward))
		{
			free.Add(reward);
		}
	}
	for (auto pair = drawn.CreateIterator(); pair; ++pair)
	{
		if (pair->Key >= mNumberOfSlotsInCalendar)
		{
			pair.RemoveCurrent();
		}
	}
	for (int32 index = 0; index < FMath::Min(unlocks.Num(), mNumberOfSlotsInCalendar); ++index)
	{
		if (IsSlotOpened(index + 1))
		{
			continue;
		}
		const int32* const known = drawn.Find(index);
		if (unlocks[index] || (known && !pool.IsValidIndex(*known)))
		{
			drawn.Remove(index);
		}
		if (!unlocks[index] && !drawn.Contains(index) && !free.IsEmpty())
		{
			const int32 choice = FMath::RandHelper(free.Num());
			drawn.Add(index, free[choice]);
			free.RemoveAtSwap(choice);
		}
	}
	mReplicatedIndexMapping.Reset();
	for (const auto& [index, reward] : drawn)
	{
		mReplicatedIndexMapping.Add({index, reward});
	}
	StoreDataToEventSubsystem();
}

bool AQPBuildableCalendar::GetContentOnSlot(int32 slot, FInventoryStack& out_stack) const
{
	return IsSlotOpened(slot) && mInventory->GetStackFromIndex(slot - 1, out_stack);
}

UQPUnlock* AQPBuildableCalendar::GetUnlockOnSlot(int32 slot) const
{
	const FSlotIndextoRandomRewardMapping* const drawn = mReplicatedIndexMapping.FindByPredicate(
		[slot](const FSlotIndextoRandomRewardMapping& entry) { return entry.SlotIndex == slot - 1; });
	return drawn ? UQPCalendarRewards::GetRandomUnlock(mCalendarRewardsClass, drawn->RandomRewardIndex)
				 : UQPCalendarRewards::GetSlotUnlock(mCalendarRewardsClass, slot - 1);
}

/** Returns an empty stack if the unlock gives no items. */
static FInventoryStack GetGift(const UQPUnlock* unlock)
{
	const UQPUnlockGiveItem* const gift = Cast<UQPUnlockGiveItem>(unlock);
	const TArray<FItemAmount> items = gift ? gift->GetItemsToGive() : TArray<FItemAmount>();
	return items.IsEmpty() || !items[0].ItemClass ? FInventoryStack() : FInventoryStack(items[0].Amount, items[0].ItemClass);
}

void AQPBuildableCalendar::OpenSlot(int32 slot)
{
	if (!HasAuthority() || slot < 1 || slot > mNumberOfSlotsInCalendar || IsSlotOpened(slot))
	{
		return;
	}
	UQPUnlock* const unlock = GetUnlockOnSlot(slot);
	mOpenedSlotsInCalendar.Add(slot);
	if (const FInventoryStack gift = GetGift(unlock); gift.HasItems())
	{
		PutGift(slot - 1, gift);
	}
	StoreDataToEventSubsystem();
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	if (unlock && unlocks)
	{
		unlock->Unlock(unlocks);
	}
}
