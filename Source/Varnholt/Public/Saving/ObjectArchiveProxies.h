#pragma once

#include "Saving/SaveRecords.h"
#include "Serialization/ArchiveProxy.h"
#include "Templates/Function.h"

// The two blobs of a record, object by object: `proxy << object`. Several pairs may write different objects at once. The
// game thread reads; with whole blobs, all cores help it.

/** Data below this save version are older than the engine's present types, and have the package version that follows. */
inline constexpr int32 FirstSaveWithPackageVersion = 37;
inline constexpr FPackageFileVersion OldSavePackageVersion(522, 1000);

/** The archive, told its package version where its data do not know one. */
VARNHOLT_API FArchive& WithPackageVersion(FArchive& archive);
/** Null, and a line in the log, for a class that cannot be made there. */
VARNHOLT_API UObject* MakeSavedObject(const FObjectSaveHeader& header, UClass* type, UObject* outer);

/** An entry of a table of contents as it is read, and what it stands for in the world. */
struct VARNHOLT_API FSavedEntry
{
	/** Knows the class already; may change the reference, or answer the object. */
	using FPrepare = TFunctionRef<UObject*(FSavedEntry& entry)>;

	/** Keeps pointers to the header. */
	FSavedEntry(FAnySaveHeader& header, UWorld* world, const FPrepare& prepare);
	FObjectBaseSaveHeader& GetBase() { return Actor ? *Actor : static_cast<FObjectBaseSaveHeader&>(*Part); }

	/** One of them is the header. */
	FActorSaveHeader* Actor = nullptr;
	FObjectSaveHeader* Part = nullptr;
	/** Null when nothing can become of it; the problem then says why, unless nobody minds. */
	UClass* Class = nullptr;
	FString Problem;
	/** Null, or an object that is about to go, when it has to be made: in the outer, if there is one. */
	UObject* Object = nullptr;
	UObject* Outer = nullptr;
};

/** One entry of a table of contents: written for an object, and read into the object that is found or made for it. */
class VARNHOLT_API FArchiveObjectTOCProxy : public FArchiveProxy
{
public:
	/** The world may be null for writing. */
	FArchiveObjectTOCProxy(FArchive& innerArchive, UWorld* world);

	using FArchiveProxy::operator<<;
	/** Reads null for what is no longer known or no longer saved, and says so in the log. */
	FArchive& operator<<(UObject*& object) override;
	/** All entries of a blob, as an array of objects has them. */
	TArray<UObject*> ReadObjects();

private:
	/** @param known   the object, if somebody has found it already */
	UObject* GetObject(FAnySaveHeader& header, UObject* known = nullptr);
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
	void ReadObjects(const TArray<UObject*>& objects);
	/** Tells an object that its data come. Does nothing for null, like the next. */
	static void Announce(UObject* object, const FObjectSaveData& data);
	void Apply(UObject* object, const FObjectSaveData& data) const;
	/** False for damaged data; on other threads than the game's also when something has to be loaded first. */
	bool Read(UObject* object, const FObjectSaveData& data) const;

	UWorld* const mWorld;
};
