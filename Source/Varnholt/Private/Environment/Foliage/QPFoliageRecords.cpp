#include "Environment/Foliage/QPFoliageRecords.h"

#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Serialization/Archive.h"

bool FFoliageRemovalSaveDataForFoliageType::AddRemovedLocation(const FVector& location)
{
	return AddRemovedLocations(MakeArrayView(&location, 1));
}

bool FFoliageRemovalSaveDataForFoliageType::AddRemovedLocations(TArrayView<const FVector> locations)
{
	const int32 numBefore = RemovedLocations.Num();
	for (const FVector& location : locations)
	{
		bool isKnown = false;
		RemovedLocationLookup.Add(AQPFoliageRemovalSubsystem::HashFoliageInstanceLocation(location), &isKnown);
		if (!isKnown)
		{
			RemovedLocations.Add(location);
		}
	}
	if (RemovedLocations.Num() == numBefore)
	{
		return false;
	}
	RemovalBuckets.Emplace(numBefore, RemovedLocations.Num());
	return true;
}

bool FFoliageRemovalSaveDataForFoliageType::ContainsLocation(const FVector& location) const
{
	return ContainsHash(AQPFoliageRemovalSubsystem::HashFoliageInstanceLocation(location));
}

void FFoliageRemovalSaveDataForFoliageType::MergeBucketsFrom(int32 first)
{
	const bool isThere = RemovalBuckets.IsValidIndex(first);
	const int32 start = isThere ? RemovalBuckets[first].GetLowerBoundValue() : 0;
	RemovalBuckets.SetNum(isThere ? first : 0);
	RemovalBuckets.Emplace(start, RemovedLocations.Num());
}

TArrayView<const FVector> FFoliageRemovalSaveDataForFoliageType::GetBucket(int32 bucketId) const
{
	check(RemovalBuckets.IsValidIndex(bucketId));
	const FInt32Range& bucket = RemovalBuckets[bucketId];
	const int32 first = bucket.GetLowerBoundValue();
	return MakeArrayView(RemovedLocations.GetData() + first, bucket.GetUpperBoundValue() - first);
}

void FFoliageRemovalSaveDataForFoliageType::PostSerialize(const FArchive& archive)
{
	if (archive.IsLoading())
	{
		RemovalBuckets.Emplace(0, RemovedLocations.Num());
	}
}
