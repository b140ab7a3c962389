// Growth of plants and other pickups after they were taken

#include "Environment/QPItemRegrowSubsystem.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Items/QPItemPickup.h"
#include "TimerManager.h"

void AQPItemPickup::RegisterToRegrowSystem()
{
	if (AQPItemRegrowSubsystem* const regrowth = AQPItemRegrowSubsystem::Get(this))
	{
		regrowth->AddPickup(this);
	}
	else
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPItemPickup::RegisterToRegrowSystem);
	}
}

void AQPItemPickup::RememberDay()
{
	if (const AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(this))
	{
		mUpdatedOnDayNr = time->GetPassedDays();
	}
}

void AQPItemPickup::ClearPickup()
{
	if (HasAuthority())
	{
		RemoveItems(mPickupItems.NumItems);
		RememberDay();
	}
	UpdateVisuals();
	ForceNetUpdate();
}

void AQPItemPickup::PlantPickup()
{
	if (HasAuthority())
	{
		mItemState = EItemState::ES_SEED;
	}
	ClearPickup();
}

void AQPItemPickup::Grow()
{
	const AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(this);
	if (mUpdatedOnDayNr == -1 || !time || (mMaxRespawns != -1 && mNumRespawns >= mMaxRespawns))
	{
		return;
	}
	const int32 days = time->GetPassedDays() - mUpdatedOnDayNr;
	if (mItemState == EItemState::ES_SEED && days >= mGrowTimeInDays)
	{
		mItemState = EItemState::ES_NORMAL;
		RememberDay();
		UpdateVisuals();
		ForceNetUpdate();
	}
	else if (mItemState == EItemState::ES_NORMAL && days >= mRespawnTimeInDays)
	{
		RespawnItems();
	}
}

void AQPItemPickup::RespawnItems()
{
	if (HasAuthority())
	{
		mPickupItems.Item = GetClass()->GetDefaultObject<AQPItemPickup>()->mPickupItems.Item;
		mPickupItems.NumItems = mSavedNumItems;
		++mNumRespawns;
		mUpdatedOnDayNr = -1;
		UpdateRadioactivity();
		UpdateVisuals();
		ForceNetUpdate();
	}
}
