#pragma once

#include "Saving/SaveRecords.h"
#include "Serialization/ArchiveProxy.h"
#include "Templates/Function.h"

// These classes read and write saved objects one by one, with `proxy << object`. One proxy handles the table of contents, and another one
// the data of the objects: these are the two blobs of a record (see SaveRecords.h). Several threads may write different objects at the same
// time, each with its own pair of proxies. Only the game thread may call the functions that read

/** First save version that contains a package version. The data of older saves is read with OldSavePackageVersion. */
inline constexpr int32 FirstSaveWithPackageVersion = 37;
inline constexpr FPackageFileVersion OldSavePackageVersion(522, 1000);

/**
 * If the save in the archive is older than FirstSaveWithPackageVersion, sets the archive's package version to OldSavePackageVersion.
 * Returns the archive.
 */
VARNHOLT_API FArchive& WithPackageVersion(FArchive& archive);
/** Returns null and logs a line if an object of this class cannot be created in `outer`. */
VARNHOLT_API UObject* MakeSavedObject(const FObjectSaveHeader& header, UClass* type, UObject* outer);

/** An entry that is read from a table of contents, and the object in the world that the entry describes. */
struct VARNHOLT_API FSavedEntry
{
	/**
	 * Callback that the constructor calls when it knows the entry's class. Returns the entry's object, or null to search the world for it.
	 */
	using FPrepare = TFunctionRef<UObject*(FSavedEntry& entry)>;

	/** Keeps pointers into the header, which has to outlive the entry. */
	FSavedEntry(FAnySaveHeader& header, UWorld* world, const FPrepare& prepare);
	FObjectBaseSaveHeader& GetBase() { return Actor ? *Actor : static_cast<FObjectBaseSaveHeader&>(*Part); }

	/** Pointers into the header: Actor for actors, Part for all other objects. The other pointer is null. */
	FActorSaveHeader* Actor = nullptr;
	FObjectSaveHeader* Part = nullptr;
	/** Null if the entry cannot be used. `Problem` then contains the reason, or is empty if the class was removed intentionally. */
	UClass* Class = nullptr;
	FString Problem;
	/** Existing object of the entry. If it is null or being destroyed, the caller has to create a new one. */
	UObject* Object = nullptr;
	UObject* Outer = nullptr;
};

/** Writes an object's entry to a table of contents. When reading, finds the object or creates it. */
class VARNHOLT_API FArchiveObjectTOCProxy : public FArchiveProxy
{
public:
	/** The world may be null for writing. */
	FArchiveObjectTOCProxy(FArchive& innerArchive, UWorld* world);

	using FArchiveProxy::operator<<;
	/** When reading, sets `object` to null and logs the reason if the object can be neither found nor created. */
	FArchive& operator<<(UObject*& object) override;
	TArray<UObject*> ReadObjects();

private:
	/** @param known   the object, if the caller has already found it. It is then not searched again */
	UObject* GetObject(FAnySaveHeader& header, UObject* known = nullptr);
	/** Adds a redirect for the game mode and the game state. Both already exist, maybe under another name than in the save. */
	void RedirectSingleton(const FActorSaveHeader& header, const UClass* type) const;
	UObject* SpawnActor(FActorSaveHeader& header, UClass* type, UObject* outer, bool wasGarbageFound) const;

	UWorld* const mWorld;
};

/** Reads or writes the data of one object. When reading, skips the data if the object is null. */
class VARNHOLT_API FArchiveObjectDataProxy : public FArchiveProxy
{
public:
	FArchiveObjectDataProxy(FArchive& innerArchive, UWorld* world, bool unused = false);

	using FArchiveProxy::operator<<;
	FArchive& operator<<(UObject*& object) override;

	/** Reads or writes the data of these objects. Reads nothing if their number differs from the save. */
	void SerializeObjects(TArray<UObject*>& objects);

private:
	void ReadObjects(const TArray<UObject*>& objects);
	/** Notifies an object that its data will be read. Does nothing for null. */
	static void Announce(UObject* object, const FObjectSaveData& data);
	void Apply(UObject* object, const FObjectSaveData& data) const;
	/** Reads the members of the object. Returns false if the data is damaged, or if an object must be loaded on a worker thread. */
	bool Read(UObject* object, const FObjectSaveData& data) const;

	UWorld* const mWorld;
};
