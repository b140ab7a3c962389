#pragma once

#include "Saving/SaveRecords.h"
#include "Serialization/ArchiveProxy.h"

// The two blobs of a record, object by object: `proxy << object`. Several pairs may write different objects at once; reading is
// for the game thread.

/** Data below this save version are older than the engine's present types, and have the package version that follows. */
inline constexpr int32 FirstSaveWithPackageVersion = 37;
inline constexpr FPackageFileVersion OldSavePackageVersion(522, 1000);

/** The archive, told its package version where its data do not know one. */
VARNHOLT_API FArchive& WithPackageVersion(FArchive& archive);
/** Null, and a line in the log, for a class that cannot be made there. */
VARNHOLT_API UObject* MakeSavedObject(const FObjectSaveHeader& header, UClass* type, UObject* outer);

/** One entry of a table of contents: written for an object, and read into the object that is found or made for it. */
class VARNHOLT_API FArchiveObjectTOCProxy : public FArchiveProxy
{
public:
	/** The world may be null for writing. */
	FArchiveObjectTOCProxy(FArchive& innerArchive, UWorld* world);

	using FArchiveProxy::operator<<;
	/** Reads null for what is no longer known or no longer saved, and says so in the log. */
	FArchive& operator<<(UObject*& object) override;

private:
	UObject* ReadObject();
	/** The mode and the state of a game are there before a save is, under names of their own. */
	void RedirectSingleton(const FActorSaveHeader& header, const UClass* type) const;
	UObject* SpawnActor(FActorSaveHeader& header, UClass* type, UObject* outer, bool wasGarbageFound) const;

	UWorld* const mWorld;
};

/** One object's data. An object that is null only has them skipped. */
class VARNHOLT_API FArchiveObjectDataProxy : public FArchiveProxy
{
public:
	FArchiveObjectDataProxy(FArchive& innerArchive, UWorld* world, bool unused = false);

	using FArchiveProxy::operator<<;
	FArchive& operator<<(UObject*& object) override;

	/** All data of a blob, for the objects that its table of contents gave. Other numbers than that fill nothing. */
	void SerializeObjects(TArray<UObject*>& objects);

private:
	UWorld* const mWorld;
};
