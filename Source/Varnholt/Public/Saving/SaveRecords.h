#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Math/Transform.h"
#include "Misc/TVariant.h"
#include "Saving/ObjectReferenceDisc.h"
#include "Saving/SaveCustomVersion.h"
#include "Templates/UniquePtr.h"

class FArchive;

// Layout of the decompressed world data of a save. All numbers are little-endian. Texts and arrays have the usual format of archives.
//
//   validation data of the world's cells     see FWPSaveDataMigrationContext
//   int32  number of level records
//   each:  text  key of the level
//          FPerStreamingLevelSaveData
//   FPersistentAndRuntimeSaveData
//   array of FObjectReferenceDisc            destroyed actors whose level is not known
//
// A record stores its objects in two blobs. The first blob is the table of contents: the number of objects, a header for each object,
// and a copy of the list of destroyed actors. The second blob contains the data of the objects in the same order, each with its length.

/** Saved state of one streaming level. */
struct VARNHOLT_API FPerStreamingLevelSaveData
{
	TArray64<uint8> TOCBlob64;
	TArray64<uint8> DataBlob64;
	/** Placed actors of the level that were destroyed for good. */
	TArray<FObjectReferenceDisc> DestroyedActors;
	/** Version of the blobs. */
	int32 SaveVersion = FSaveCustomVersion::LatestVersion;
	/** True until the saved state in the blobs is applied to the level's objects. */
	uint8 HasUnappliedState : 1 = false;
	/** True if the level is always loaded. Its objects are then in FPersistentAndRuntimeSaveData, and this record is not written. */
	uint8 IsPersistentLevelData : 1 = false;
	/** True for the placeholder that UQPSaveSession::GetLevelSaveData() returns for an invalid level. Not saved. */
	uint8 IsRuntimeData : 1 = false;

	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FPerStreamingLevelSaveData& data);
};

/** Saved state of the always loaded levels, and of all objects that were created during the game. */
struct VARNHOLT_API FPersistentAndRuntimeSaveData
{
	TArray64<uint8> TOCBlob64;
	TArray64<uint8> DataBlob64;
	/** Destroyed actors of each level. The key is the full name of the level. */
	TMap<FString, TArray<FObjectReferenceDisc>> LevelToDestroyedActors;

	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FPersistentAndRuntimeSaveData& data);
};

struct FUnresolvedWorldSaveData
{
	/** Destroyed actors whose level was not found. Whenever another level is loaded, these actors are searched for in it. */
	TArray<FObjectReferenceDisc> DestroyedActors;
};

/** Records by cell name, or by the full name of the level in worlds without cells. */
using FLevelRecords = TMap<FString, TUniquePtr<FPerStreamingLevelSaveData>>;
VARNHOLT_API void SerializeLevelRecords(FArchive& archive, FLevelRecords& records);

/** Complete world data of a save, except for the validation data at its beginning. */
struct VARNHOLT_API FWorldSaveData
{
	FLevelRecords PerLevelDataMap;
	FPersistentAndRuntimeSaveData PersistentAndRuntimeData;
	FUnresolvedWorldSaveData UnresolvedWorldSaveData;

	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FWorldSaveData& data);
};

// Table of contents of the saved objects

struct VARNHOLT_API FObjectBaseSaveHeader
{
	FString ClassName;
	FObjectReferenceDisc Reference;

	void Set(const UObject* object);
	/** Returns the class, even if it was renamed. Null if it no longer exists. */
	UClass* ResolveClass() const;
	/** Returns the class, or null and a text for the log if it cannot be loaded. The text is empty for intentionally removed classes. */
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
	/** True if an actor that already exists has to be moved to the transform. */
	bool NeedTransform = false;
	/** True if a designer placed the actor in the level. Such an actor is never spawned from a save. */
	bool WasPlacedInLevel = false;

	/** Returns false if the object is not an actor. */
	bool Set(UObject* object);
	bool Set(UObject* object, const FTransform& transform);
	void Reset();
	void ParseObjectName(FString& out_name) const { Reference.ParseObjectName(out_name); }
	/** If the transform is invalid, replaces it with one at which an actor can be spawned, and logs a line. */
	void RepairTransform();
	FTransform GetTransform() const;
	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FActorSaveHeader& header);
};

/** Entry of a table of contents. In an archive, a flag tells which of the two headers follows. */
using FAnySaveHeader = TVariant<FActorSaveHeader, FObjectSaveHeader>;
VARNHOLT_API FArchive& operator<<(FArchive& archive, FAnySaveHeader& header);

struct VARNHOLT_API FObjectSaveData
{
	/** First save version that contains SaveVersion and NeedsPartitionedWorldFixup. */
	static constexpr int32 FirstSaveWithVersions = 38;

	/** Version with which the object was written. */
	int32 SaveVersion = FSaveCustomVersion::LatestVersion;
	/** True if the bytes refer to cells of the world that no longer exist. These references have to be converted. */
	bool NeedsPartitionedWorldFixup = false;
	TArray<uint8> Bytes;

	friend VARNHOLT_API FArchive& operator<<(FArchive& archive, FObjectSaveData& data);
};
