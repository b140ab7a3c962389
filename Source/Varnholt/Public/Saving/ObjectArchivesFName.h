#pragma once

#include "Saving/ObjectReferenceDisc.h"
#include "Serialization/ObjectReader.h"
#include "Serialization/ObjectWriter.h"

/**
 * Where the latest references stand in the bytes of an object. Long lists name the same few objects again and again, mostly in the same
 * order: then their texts need not be made, or looked up, each time.
 */
class FRecentReferences
{
public:
	struct FEntry
	{
		UObject* Object = nullptr;
		int32 Start = 0;
		int32 Size = 0;
	};

	/** Null when none fits. */
	template <typename PredicateType>
	const FEntry* Find(PredicateType&& fits)
	{
		for (int32 tried = 0; tried < NumEntries; ++tried)
		{
			Next = Next < NumEntries ? Next : 0;
			const FEntry& entry = Entries[Next++];
			if (fits(entry))
			{
				return &entry;
			}
		}
		return nullptr;
	}
	/** In place of an old one. */
	void Add(const FEntry& entry)
	{
		Next = NumEntries < int32(UE_ARRAY_COUNT(Entries)) ? NumEntries++ : Next % NumEntries;
		Entries[Next++] = entry;
	}

private:
	FEntry Entries[12];
	int32 NumEntries = 0;
	/** The one behind that which was found last. */
	int32 Next = 0;
};

/** Writes the saved members of one object: names as texts, references as saves have them. Any thread. */
class VARNHOLT_API FObjectWriterFName : public FObjectWriter
{
public:
	/** Writes the object at once, behind what the array holds. */
	FObjectWriterFName(UObject* object, TArray<uint8>& bytes, int32 saveVersion);

	using FObjectWriter::operator<<;
	FArchive& operator<<(UObject*& value) override;
	FString GetArchiveName() const override { return TEXT("FObjectWriterFName"); }

private:
	FRecentReferences mRecent;
};

/**
 * Reads them back into an object that lives. Other threads than the game's fail with an error where something has to be loaded, or got
 * another path; the game thread then reads the object again.
 */
class VARNHOLT_API FObjectReaderFName : public FObjectReader
{
public:
	/**
	 * Reads the object at once.
	 * @param saveVersion                  that the object was written with
	 * @param packageVersion               of the archive that holds the bytes
	 * @param needsPartitionedWorldFixup   see FObjectSaveData
	 */
	FObjectReaderFName(UObject* object, const TArray<uint8>& bytes, int32 saveVersion, UWorld* world,
		const FPackageFileVersion& packageVersion, bool needsPartitionedWorldFixup = false);

	using FObjectReader::operator<<;
	FArchive& operator<<(UObject*& value) override;
	FString GetArchiveName() const override { return TEXT("FObjectReaderFName"); }

	/** For members that were a reference once and are a soft path today. Looks up nothing; empty for objects of levels. */
	static void SerializeObjectWithoutLoading(FArchive& archive, FSoftObjectPath& out_path);

protected:
	/** Sets the archive up and reads nothing: for readers with references of their own. */
	FObjectReaderFName(const UObject& object, const TArray<uint8>& bytes, int32 saveVersion, UWorld* world,
		const FPackageFileVersion& packageVersion);
	/** Objects cannot do without the parts that they were made with: no save takes one away, or puts a stranger in its place. */
	void Replace(UObject*& value, UObject* found) const;

	UWorld* const mWorld;

private:
	const UObject& mObject;
	UObject* ResolveObjectWithRedirect(FObjectReferenceDisc& reference) const;

	bool mNeedsPartitionedWorldFixup = false;
	FRecentReferences mRecent;
};
