#include "Saving/QPLocalPersistenceStore.h"

#include "HAL/PlatformTime.h"
#include "Misc/CoreGlobals.h"

bool UQPLocalPersistenceStore::StoreData(const FString& key, const FQPLocalPersistenceStoreEntry& data, bool overwrite)
{
	if (!overwrite && mLocalStore.Contains(key))
	{
		return false;
	}
	mLocalStore.Add(key, data).StoreTime = FPlatformTime::Seconds();
	return true;
}

bool UQPLocalPersistenceStore::GetStoredData(const FString& key, FQPLocalPersistenceStoreEntry& out_data) const
{
	const FQPLocalPersistenceStoreEntry* const entry = mLocalStore.Find(key);
	if (entry)
	{
		out_data = *entry;
	}
	return entry != nullptr;
}

bool UQPLocalPersistenceStore::RemoveStoredData(const FString& key)
{
	return mLocalStore.Remove(key) > 0;
}

void UQPLocalPersistenceStore::Tick(float)
{
	// Every world of the process calls this, but once per frame is enough.
	if (Exchange(mLastTickedFrame, uint64(GFrameCounter)) == GFrameCounter)
	{
		return;
	}
	const double now = FPlatformTime::Seconds();
	for (auto entry = mLocalStore.CreateIterator(); entry; ++entry)
	{
		if (entry->Value.ValidTime > 0.f && now - entry->Value.StoreTime > entry->Value.ValidTime)
		{
			entry.RemoveCurrent();
		}
	}
}
