#include "Decor/QPCalendarRewards.h"

#include "Progression/QPUnlock.h"
#include "VarnholtLog.h"

static const UQPCalendarRewards* GetDefaults(const TSubclassOf<UQPCalendarRewards>& type)
{
	return type ? type.GetDefaultObject() : nullptr;
}

static TArray<UQPUnlock*> Copy(const TArray<TObjectPtr<UQPUnlock>>& unlocks)
{
	TArray<UQPUnlock*> copy;
	for (UQPUnlock* const unlock : unlocks)
	{
		copy.Add(unlock);
	}
	return copy;
}

UQPUnlock* UQPCalendarRewards::GetSlotUnlock(TSubclassOf<UQPCalendarRewards> inClass, int32 index)
{
	const UQPCalendarRewards* const rewards = GetDefaults(inClass);
	return rewards && rewards->mSlotUnlocks.IsValidIndex(index) ? rewards->mSlotUnlocks[index].Get() : nullptr;
}

UQPUnlock* UQPCalendarRewards::GetRandomUnlock(TSubclassOf<UQPCalendarRewards> inClass, int32 index)
{
	const UQPCalendarRewards* const rewards = GetDefaults(inClass);
	return rewards && rewards->mRandomUnlocks.IsValidIndex(index) ? rewards->mRandomUnlocks[index].Get() : nullptr;
}

TArray<UQPUnlock*> UQPCalendarRewards::GetSlotUnlocks(TSubclassOf<UQPCalendarRewards> inClass)
{
	const UQPCalendarRewards* const rewards = GetDefaults(inClass);
	UE_CLOG(!rewards, LogGame, Warning, TEXT("QPCalendarRewards::GetSlotUnlocks: class was nullpeter."));
	return rewards ? Copy(rewards->mSlotUnlocks) : TArray<UQPUnlock*>();
}

TArray<UQPUnlock*> UQPCalendarRewards::GetRandomUnlocks(TSubclassOf<UQPCalendarRewards> inClass)
{
	const UQPCalendarRewards* const rewards = GetDefaults(inClass);
	UE_CLOG(!rewards, LogGame, Warning, TEXT("QPCalendarRewards::GetRandomUnlocks: class was nullpeter."));
	return rewards ? Copy(rewards->mRandomUnlocks) : TArray<UQPUnlock*>();
}
