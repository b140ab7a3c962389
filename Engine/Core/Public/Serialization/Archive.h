#pragma once

#include "CoreTypes.h"
#include "Misc/CompressionFlags.h"
#include "Serialization/CustomVersion.h"

#include <type_traits>

class FName;
class FString;
class FText;
class UObject;
struct FLazyObjectPtr;
struct FObjectPtr;
struct FSoftObjectPath;
struct FSoftObjectPtr;
struct FWeakObjectPtr;
template <typename Enum>
class TEnumAsByte;

/** Which form the engine's own types have in an archive. */
struct FPackageFileVersion
{
	constexpr FPackageFileVersion() = default;
	constexpr FPackageFileVersion(int32 legacyVersion, int32 objectVersion)
		: LegacyVersion(legacyVersion), ObjectVersion(objectVersion)
	{
	}

	/** The older of the two counters; it no longer moves. */
	int32 LegacyVersion = 522;
	int32 ObjectVersion = 1009;

	/** From here on vectors, rotations and transforms hold doubles. */
	static constexpr int32 LargeWorldCoordinates = 1004;
};

/** What an archive is and which versions its data have: everything about it that can be handed to another one. */
class ENGINE_API FArchiveState
{
public:
	/** An archive that neither loads nor saves only looks: serialisers pass it their values and leave them alone. */
	bool IsLoading() const { return ArIsLoading; }
	bool IsSaving() const { return ArIsSaving; }
	/** Whether only what belongs into a saved game is wanted. */
	bool IsSaveGame() const { return ArIsSaveGame; }

	void SetIsLoading(bool loading) { ArIsLoading = loading; }
	void SetIsSaving(bool saving) { ArIsSaving = saving; }
	void SetIsPersistent(bool persistent) { ArIsPersistent = persistent; }
	void SetIsNetArchive(bool netArchive) { ArIsNetArchive = netArchive; }

	const FPackageFileVersion& UEVer() const { return PackageVersion; }
	void SetUEVer(const FPackageFileVersion& version) { PackageVersion = version; }

	/**
	 * The version of a module's data: the one set here, else the newest registered, else -1.
	 * Under a stored table of versions, a key that it lacks is older than every version: -1.
	 */
	int32 CustomVer(const FGuid& key) const;
	void SetCustomVersion(const FGuid& key, int32 version, FName friendlyName);
	/** Takes over a stored table, after which keys that it lacks count as older than every version. */
	void SetCustomVersions(const FCustomVersionArray& table);
	/** The versions set so far: after saving, the table to store. */
	const FCustomVersionArray& GetCustomVersions() const { return CustomVersions; }

protected:
	const FCustomVersion* FindCustomVersion(const FGuid& key) const;

	bool ArIsLoading : 1 = false;
	bool ArIsSaving : 1 = false;
	bool ArIsPersistent : 1 = false;
	bool ArIsNetArchive : 1 = false;
	bool ArIsError : 1 = false;
	bool ArHasVersionTable : 1 = false;

public:
	/** Open to everyone: whoever prepares an archive for a saved game sets it. */
	bool ArIsSaveGame : 1 = false;

protected:
	/** Bytes that one container or text may claim in memory, 0 for no limit. For archives filled by a peer. */
	int64 ArMaxSerializeSize = 0;

private:
	FPackageFileVersion PackageVersion;
	FCustomVersionArray CustomVersions;
};

/**
 * A stream of bytes that is written and read by the same code: `archive << value`.
 *
 * Subclasses say where the bytes go and how references are written. Data may be damaged or hostile: whatever cannot be
 * right sets the error flag, which stays, and leaves the value empty. Used by one thread at a time.
 */
class ENGINE_API FArchive : public FArchiveState
{
public:
	FArchive() = default;
	FArchive(const FArchive&) = default;
	FArchive& operator=(const FArchive&) = default;
	virtual ~FArchive() = default;

	/** Moves raw bytes. A reader that cannot deliver them all sets the error flag and yields zeros. */
	virtual void Serialize(void* data, int64 length) {}
	/** The position, or -1 where there is none to return to. */
	virtual int64 Tell() { return -1; }
	virtual int64 TotalSize() { return -1; }
	virtual void Seek(int64 position) {}
	virtual bool AtEnd();
	virtual void Flush() {}
	/** Ends the work on the destination. False if anything went wrong since the archive was opened. */
	virtual bool Close() { return !IsError(); }
	virtual FString GetArchiveName() const;

	virtual bool IsError() const { return ArIsError; }
	virtual void SetError() { ArIsError = true; }

	virtual FArchive& operator<<(FName& value);
	virtual FArchive& operator<<(FText& value);
	/** References: an archive that knows no objects leaves them out, and leaves them alone when it reads. */
	virtual FArchive& operator<<(UObject*& value);
	virtual FArchive& operator<<(FObjectPtr& value);
	virtual FArchive& operator<<(FWeakObjectPtr& value);
	virtual FArchive& operator<<(FLazyObjectPtr& value);
	virtual FArchive& operator<<(FSoftObjectPtr& value);
	virtual FArchive& operator<<(FSoftObjectPath& value);

	/** Declares that a module's versioned data follow. A writer notes the newest version, unless one was set. */
	virtual void UsingCustomVersion(const FGuid& key);

	/** A number in 1 to 5 bytes (10 for the long form), small ones in few. */
	virtual void SerializeIntPacked(uint32& value);
	virtual void SerializeIntPacked64(uint64& value);
	/** The lowest bits of some bytes, and a number below a limit. Bit streams spend no more than these need; others whole bytes. */
	virtual void SerializeBits(void* data, int64 lengthBits);
	virtual void SerializeInt(uint32& value, uint32 max);

	/**
	 * Moves up to 131072 bytes as one compressed block, written and read through this archive's own Serialize, which may
	 * therefore be running already. Every format name stands for the same codec.
	 */
	void SerializeCompressed(
		void* data, int64 length, FName format, ECompressionFlags flags = COMPRESS_None, bool treatBufferAsFileReader = false);
	/** The same; a reader takes a block of any length up to the given one and says how long it was. */
	void SerializeCompressedNew(void* data, int64 length, FName format, FName oldFormat, ECompressionFlags flags = COMPRESS_None,
		bool treatBufferAsFileReader = false, int64* outPartialReadLength = nullptr);

	/** Moves numbers that lie side by side. */
	void SerializeNumbers(void* data, int64 count, int32 numberSize) { Serialize(data, count * numberSize); }

	/** Bytes left to read, or -1 where that is unknown. */
	virtual int64 BytesLeft();
	/**
	 * Moves the count in front of a container's elements and returns it. A count that cannot be right gives 0.
	 * @param wide   whether the count takes 64 bits
	 */
	int64 SerializeCount(int64 count, bool wide, int64 minElementBytes, int64 elementSize);
	/**
	 * Whether a count can be right. If it is negative, above the archive's limit, or more than the bytes left can hold, sets
	 * the error flag.
	 * @param minElementBytes   the least that an element takes in the archive; 0 where that may be nothing
	 * @param elementSize       what it takes in memory
	 */
	bool AcceptCount(int64 count, int64 minElementBytes, int64 elementSize);
	/** How many elements to make room for at first, so that a false count never claims much more memory than there are data. */
	int64 GetLoadStep(int64 count, int64 elementSize)
	{
		return LIKELY(count * elementSize <= LoadStepBytes) ? count : GetLongLoadStep(count, elementSize);
	}

private:
	static constexpr int64 LoadStepBytes = 1 << 16;
	int64 GetLongLoadStep(int64 count, int64 elementSize);
};

template <typename T>
concept CArchiveNumber = (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) || std::is_enum_v<T>;

/** Numbers and enums: as in memory. */
template <CArchiveNumber T>
inline FArchive& operator<<(FArchive& archive, T& value)
{
	archive.SerializeNumbers(&value, 1, sizeof(T));
	return archive;
}

template <typename Enum>
inline FArchive& operator<<(FArchive& archive, TEnumAsByte<Enum>& value)
{
	archive.Serialize(&value, 1);
	return archive;
}

/** Four bytes, 0 or 1. Anything else reads as true and sets the error flag. */
ENGINE_API FArchive& operator<<(FArchive& archive, bool& value);

#include "Serialization/ArchiveContainers.h"
#include "Serialization/ArchiveValues.h"
