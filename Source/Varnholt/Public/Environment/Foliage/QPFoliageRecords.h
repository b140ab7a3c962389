#pragma once

#include "Containers/Map.h"
#include "Containers/Set.h"
#include "CoreMinimal.h"
#include "FoliageType.h"
#include "Math/IntVector.h"
#include "Math/Range.h"
#include "QPFoliageRecords.generated.h"

// Identifiers for foliage instances, which are not actors, and records of removed instances

/**
 * Identifies a plant by its location, because the index of an instance can change. The ID is the same on the server, on clients and in
 * saves.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FFoliageInstanceStableId
{
	GENERATED_BODY()

	bool IsValid() const { return InstanceHash != 0 && FoliageType; }

	/** Hash of the plant's location. */
	UPROPERTY()
	uint32 InstanceHash = 0;
	UPROPERTY()
	TObjectPtr<UFoliageType> FoliageType;
	/** Cell that contains the foliage actor. */
	UPROPERTY()
	FIntVector FoliageCell = FIntVector::ZeroValue;
};

/** Removed plants of one type in one cell. Entries are only added, never removed. */
USTRUCT()
struct VARNHOLT_API FFoliageRemovalSaveDataForFoliageType
{
	GENERATED_BODY()

	/** Returns false if the location is already recorded. */
	bool AddRemovedLocation(const FVector& location);
	/**
	 * Adds the locations as one bucket (a group of plants removed together), except for recorded ones. Returns false if all were recorded.
	 */
	bool AddRemovedLocations(TArrayView<const FVector> locations);
	bool ContainsLocation(const FVector& location) const;
	bool ContainsHash(uint32 hash) const { return RemovedLocationLookup.Contains(hash); }
	/** Merges RemovalBuckets[first] and all later buckets into one bucket. If `first` is not a valid index, merges all buckets. */
	void MergeBucketsFrom(int32 first);
	TArrayView<const FVector> GetBucket(int32 bucketId) const;
	/** Called after loading. Puts all locations in one bucket, because the buckets are not saved. */
	void PostSerialize(const FArchive& archive);

	/** Locations of the removed plants, in the order of their removal. */
	UPROPERTY(SaveGame)
	TArray<FVector> RemovedLocations;
	UPROPERTY(SaveGame)
	TSet<uint32> RemovedLocationLookup;
	/** For each call of AddRemovedLocations: the range of indices that it has added to RemovedLocations. */
	UPROPERTY()
	TArray<FInt32Range> RemovalBuckets;
};

template <>
struct TStructOpsTypeTraits<FFoliageRemovalSaveDataForFoliageType>
	: TStructOpsTypeTraitsBase2<FFoliageRemovalSaveDataForFoliageType>
{
	enum
	{
		WithPostSerialize = true
	};
};

USTRUCT()
struct FFoliageRemovalSaveDataPerCell
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TMap<TObjectPtr<UFoliageType>, FFoliageRemovalSaveDataForFoliageType> SaveDataMap;
};

/** Removed plants from old saves. Their keys are names, which are replaced with foliage types once the cell is loaded. */
USTRUCT()
struct FFoliageRemovalUnresolvedSaveDataPerCell
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TMap<FName, FFoliageRemovalSaveDataForFoliageType> SaveDataMap;
};

USTRUCT()
struct FFoliageHashes
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TSet<uint32> Hashes;
};

/** Plants that will be removed as soon as their cell is loaded. */
USTRUCT()
struct FFoliagePendingRemovalsPerCell
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TMap<TObjectPtr<UFoliageType>, FFoliageHashes> HashMap;
};
