#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Math/Transform.h"
#include "Misc/TVariant.h"
#include "Saving/ObjectReferenceDisc.h"
#include "Saving/SaveCustomVersion.h"
#include "Templates/UniquePtr.h"

class FArchive;

// The body of a save, once decompressed. Everything is little-endian; texts and arrays are as archives write them.
//
//   validation data of the world's cells     FWPSaveDataMigrationContext
//   int32  number of level records
//   each:  text  the level's key
//          FPerStreamingLevelSaveData
//   FPersistentAndRuntimeSaveData
//   array of FObjectReferenceDisc            destroyed actors whose level is not known
//
// A record keeps its objects in two blobs. The first, its table of contents, says what they are and where: the number of objects, a
// header for each, and the destroyed actors once more. The second has their data in the same order, each with its length.

/** What is saved of one level that comes and goes. */
struct VARNHOLT_API FPerStreamingLevelSaveData
{
	TArray64<uint8> TOCBlob64;
	TArray64<uint8> DataBlob64;
	/** Actors of the level that were placed by its designers and are gone for good. */
	TArray<FObjectReferenceDisc> DestroyedActors;
	/** Of the blobs. */
	int32 SaveVersion = FSaveCustomVersion::LatestVersion;
	/** The blobs are ahead of the level: it is not loaded, or was never given them. */
	uint8 HasUnappliedState : 1 = false;
	/** The level is always there: its objects are in the other record. Never written. */
	uint8 IsPersistentLevelData : 1 = false;
	/** Stands in where there is no level. Never written. */
	uint8 IsRuntimeData : 1 = false;

	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FPerStreamingLevelSaveData& data);
};

/** What is saved of the levels that are always there, and of everything that was made in play. */
struct VARNHOLT_API FPersistentAndRuntimeSaveData
{
	TArray64<uint8> TOCBlob64;
	TArray64<uint8> DataBlob64;
	/** By the level's full name. */
	TMap<FString, TArray<FObjectReferenceDisc>> LevelToDestroyedActors;

	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FPersistentAndRuntimeSaveData& data);
};

struct FUnresolvedWorldSaveData
{
	/** Nobody found their level. Tried again with every level that comes. */
	TArray<FObjectReferenceDisc> DestroyedActors;
};

/** By the name of the cell, or the full name of the level in worlds without cells. */
using FLevelRecords = TMap<FString, TUniquePtr<FPerStreamingLevelSaveData>>;
VARNHOLT_API void SerializeLevelRecords(FArchive& archive, FLevelRecords& records);

/** All of it, but for the validation data in front. */
struct VARNHOLT_API FWorldSaveData
{
	FLevelRecords PerLevelDataMap;
	FPersistentAndRuntimeSaveData PersistentAndRuntimeData;
	FUnresolvedWorldSaveData UnresolvedWorldSaveData;

	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FWorldSaveData& data);
};

// Tables of contents.

struct VARNHOLT_API FObjectBaseSaveHeader
{
	FString ClassName;
	FObjectReferenceDisc Reference;

	void Set(const UObject* object);
	/** The class of that name, or what it is called now; null when it is gone. */
	UClass* ResolveClass() const;
	/** The same, if its objects are still saved. Otherwise null, and a line for the log unless nobody misses the class. */
	UClass* ResolveSavedClass(FString& out_problem) const;
	ULevel* FindLevel(UWorld* world) const { return Reference.FindLevel(world); }
	FString ToString() const { return Reference.ToString(); }
	void Reset();
};

struct VARNHOLT_API FObjectSaveHeader : FObjectBaseSaveHeader
{
	FString OuterPathName;

	void Set(const UObject* object);
	FString ToString() const { return OuterPathName; }
	void Reset();
	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FObjectSaveHeader& header);
};

struct VARNHOLT_API FActorSaveHeader : FObjectBaseSaveHeader
{
	FTransform3f Transform = FTransform3f::Identity;
	/** The actor moves: one that is there already is put in its place. */
	bool NeedTransform = false;
	/** It came with its level, and is not made anew. */
	bool WasPlacedInLevel = false;

	/** False for what is no actor. */
	bool Set(UObject* object);
	bool Set(UObject* object, const FTransform& transform);
	void Reset();
	void ParseObjectName(FString& out_name) const { Reference.ParseObjectName(out_name); }
	/** Makes the place one that an actor can be spawned at, and says so in the log. */
	void RepairTransform();
	FTransform GetTransform() const;
	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FActorSaveHeader& header);
};

/** An entry of a table of contents: whether it is an actor, then its header. */
using FAnySaveHeader = TVariant<FActorSaveHeader, FObjectSaveHeader>;
VARNHOLT_API FArchive& operator<<(FArchive& archive, FAnySaveHeader& header);

/** One object's data. */
struct VARNHOLT_API FObjectSaveData
{
	/** Saves before it do not have the first two members. */
	static constexpr int32 FirstSaveWithVersions = 38;

	/** The version that the object was written with. */
	int32 SaveVersion = FSaveCustomVersion::LatestVersion;
	/** References in the bytes are older than the world's cells. */
	bool NeedsPartitionedWorldFixup = false;
	TArray<uint8> Bytes;

	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FObjectSaveData& data);
};

/** Whether the blobs of a record fit each other and can be walked to their ends: asked before a load changes anything. */
VARNHOLT_API bool AreBlobsSound(const TArray64<uint8>& tocBlob, const TArray64<uint8>& dataBlob, int32 saveVersion);
