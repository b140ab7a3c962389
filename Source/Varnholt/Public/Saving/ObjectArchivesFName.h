#pragma once

#include "Saving/ObjectReferenceDisc.h"
#include "Serialization/ObjectReader.h"
#include "Serialization/ObjectWriter.h"

/**
 * Remembers where the latest references are in the data of an object. Long lists refer to the same few objects again and again, mostly in
 * the same order. With this cache, the text of a reference does not have to be created or resolved each time.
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

	/** Returns null if no entry matches. */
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
	/** Replaces an older entry if the cache is full. */
	void Add(const FEntry& entry)
	{
		Next = NumEntries < int32(UE_ARRAY_COUNT(Entries)) ? NumEntries++ : Next % NumEntries;
		Entries[Next++] = entry;
	}

private:
	FEntry Entries[12];
	int32 NumEntries = 0;
	/** Index of the entry that Find() tries first: the one after the last match. */
	int32 Next = 0;
};

/** Writes the saved members of one object. Names and references are written as text. Can be used on any thread. */
class VARNHOLT_API FObjectWriterFName : public FObjectWriter
{
public:
	/** Writes the object in the constructor, and appends the data to `bytes`. */
	FObjectWriterFName(UObject* object, TArray<uint8>& bytes, int32 saveVersion);

	using FObjectWriter::operator<<;
	FArchive& operator<<(UObject*& value) override;
	FString GetArchiveName() const override { return TEXT("FObjectWriterFName"); }

private:
	FRecentReferences mRecent;
};

/** Reads the saved members of one object. If this fails on a worker thread, the game thread reads the object again. */
class VARNHOLT_API FObjectReaderFName : public FObjectReader
{
public:
	/**
	 * Reads the object immediately.
	 * @param saveVersion                  version with which the object was written
	 * @param packageVersion               package version of the archive that contains the bytes
	 * @param needsPartitionedWorldFixup   see FObjectSaveData
	 */
	FObjectReaderFName(UObject* object, const TArray<uint8>& bytes, int32 saveVersion, UWorld* world,
		const FPackageFileVersion& packageVersion, bool needsPartitionedWorldFixup = false);

	using FObjectReader::operator<<;
	FArchive& operator<<(UObject*& value) override;
	FString GetArchiveName() const override { return TEXT("FObjectReaderFName"); }

	/** Reads an object reference as a soft path, without searching for the object. Empty for objects in levels. */
	static void SerializeObjectWithoutLoading(FArchive& archive, FSoftObjectPath& out_path);

protected:
	/** Sets up the archive without reading the object, for subclasses that resolve references in their own way. */
	FObjectReaderFName(const UObject& object, const TArray<uint8>& bytes, int32 saveVersion, UWorld* world,
		const FPackageFileVersion& packageVersion);
	/**
	 * Sets `value` to `found`, unless `value` is a default subobject, which a save must not replace. Keeps other parts of the object if
	 * `found` is no part of it, and subsystems if `found` is null.
	 */
	void Replace(UObject*& value, UObject* found) const;

	UWorld* const mWorld;

private:
	const UObject& mObject;
	UObject* ResolveObjectWithRedirect(FObjectReferenceDisc& reference) const;

	bool mNeedsPartitionedWorldFixup = false;
	FRecentReferences mRecent;
};
