#pragma once

#include "Containers/Map.h"
#include "Containers/Set.h"
#include "CoreMinimal.h"
#include "FoliageType.h"
#include "Math/IntVector.h"
#include "Math/Range.h"
#include "QPFoliageRecords.generated.h"

// How plants are known that are no actors, and what is remembered of those that are gone.

/** One plant, the same on every machine and in every game: its index among the others changes, its place does not. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FFoliageInstanceStableId
{
	GENERATED_BODY()

	bool IsValid() const { return InstanceHash != 0 && FoliageType; }

	/** Of its place. */
	UPROPERTY()
	uint32 InstanceHash = 0;
	UPROPERTY()
	TObjectPtr<UFoliageType> FoliageType;
	/** In which its foliage actor stands. */
	UPROPERTY()
	FIntVector FoliageCell = FIntVector::ZeroValue;
};

/** The plants of one type that are gone from one cell. It only grows. */
USTRUCT()
struct VARNHOLT_API FFoliageRemovalSaveDataForFoliageType
{
	GENERATED_BODY()

	/** False when it is known already. */
	bool AddRemovedLocation(const FVector& location);
	/** Those that are new become one batch. False when all are known. */
	bool AddRemovedLocations(TArrayView<const FVector> locations);
	bool ContainsLocation(const FVector& location) const;
	bool ContainsHash(uint32 hash) const { return RemovedLocationLookup.Contains(hash); }
	/** This batch and all after it become one; an index that there is not takes them all. */
	void MergeBucketsFrom(int32 first);
	TArrayView<const FVector> GetBucket(int32 bucketId) const;
	/** What is read is one batch. */
	void PostSerialize(const FArchive& archive);

	/** In the order in which they went. */
	UPROPERTY(SaveGame)
	TArray<FVector> RemovedLocations;
	UPROPERTY(SaveGame)
	TSet<uint32> RemovedLocationLookup;
	/** From the first place of a batch to the one behind its last. */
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

/** From old saves, which know types by name only: until their cell comes and shows which type that is. */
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

/** Plants that are to go as soon as their cell comes. */
USTRUCT()
struct FFoliagePendingRemovalsPerCell
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TMap<TObjectPtr<UFoliageType>, FFoliageHashes> HashMap;
};
