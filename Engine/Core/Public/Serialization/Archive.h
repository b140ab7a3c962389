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

/** Version of the format in which an archive stores engine types, such as vectors. */
struct FPackageFileVersion
{
	constexpr FPackageFileVersion() = default;
	constexpr FPackageFileVersion(int32 legacyVersion, int32 objectVersion)
		: LegacyVersion(legacyVersion), ObjectVersion(objectVersion)
	{
	}

	/** Old version number, which no longer changes. New versions have a higher ObjectVersion. */
	int32 LegacyVersion = 522;
	int32 ObjectVersion = 1009;

	/** First version in which vectors, rotations and transforms are stored as doubles. */
	static constexpr int32 LargeWorldCoordinates = 1004;
};

/** Settings of an archive: its mode, and the versions of its data. Can be copied to another archive. */
class ENGINE_API FArchiveState
{
public:
	/** If both IsLoading and IsSaving return false, the archive only examines values. Serialization code must not change them. */
	bool IsLoading() const { return ArIsLoading; }
	bool IsSaving() const { return ArIsSaving; }
	/** Returns true if only data for saved games is serialized. */
	bool IsSaveGame() const { return ArIsSaveGame; }

	void SetIsLoading(bool loading) { ArIsLoading = loading; }
	void SetIsSaving(bool saving) { ArIsSaving = saving; }
	void SetIsPersistent(bool persistent) { ArIsPersistent = persistent; }
	void SetIsNetArchive(bool netArchive) { ArIsNetArchive = netArchive; }

	const FPackageFileVersion& UEVer() const { return PackageVersion; }
	void SetUEVer(const FPackageFileVersion& version) { PackageVersion = version; }

	/**
	 * Returns the version that was set for the data format `key`. If none was set:
	 * - After a call of SetCustomVersions, returns -1, because the data is older than the format's first version.
	 * - Otherwise, returns the newest registered version, or -1 if there is none.
	 */
	int32 CustomVer(const FGuid& key) const;
	void SetCustomVersion(const FGuid& key, int32 version, FName friendlyName);
	/** Sets the versions that were stored with the data. CustomVer returns -1 for keys that are missing here. */
	void SetCustomVersions(const FCustomVersionArray& table);
	/** Returns the versions of the data in this archive. After saving, this table has to be stored together with the data. */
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
	/** True if only data for saved games is serialized. Set by the code that prepares the archive. */
	bool ArIsSaveGame : 1 = false;

protected:
	/** Maximum memory for one container or text, in bytes. 0 means no limit. Set for data from other computers. */
	int64 ArMaxSerializeSize = 0;

private:
	FPackageFileVersion PackageVersion;
	FCustomVersionArray CustomVersions;
};

/**
 * Stream of bytes. The same code writes and reads it: `archive << value`.
 *
 * Subclasses define where the bytes are stored and how references are written. Data may be damaged or malicious. Invalid data gives an
 * empty value and sets the error flag, which is never reset. Only one thread at a time may use an archive.
 */
class ENGINE_API FArchive : public FArchiveState
{
public:
	FArchive() = default;
	FArchive(const FArchive&) = default;
	FArchive& operator=(const FArchive&) = default;
	virtual ~FArchive() = default;

	/** Reads or writes raw bytes. If there are not enough bytes to read, sets the error flag and returns zeros. */
	virtual void Serialize(void* data, int64 length) {}
	/** Returns -1 if the archive cannot seek. */
	virtual int64 Tell() { return -1; }
	virtual int64 TotalSize() { return -1; }
	virtual void Seek(int64 position) {}
	virtual bool AtEnd();
	virtual void Flush() {}
	/** Closes the file or buffer. Returns false if there was an error since the archive was opened. */
	virtual bool Close() { return !IsError(); }
	virtual FString GetArchiveName() const;

	virtual bool IsError() const { return ArIsError; }
	virtual void SetError() { ArIsError = true; }

	virtual FArchive& operator<<(FName& value);
	virtual FArchive& operator<<(FText& value);
	/** References to objects. An archive that does not support objects writes nothing, and does not change references when it reads. */
	virtual FArchive& operator<<(UObject*& value);
	virtual FArchive& operator<<(FObjectPtr& value);
	virtual FArchive& operator<<(FWeakObjectPtr& value);
	virtual FArchive& operator<<(FLazyObjectPtr& value);
	virtual FArchive& operator<<(FSoftObjectPtr& value);
	virtual FArchive& operator<<(FSoftObjectPath& value);

	/** Must be called before serializing a format with versions. `key` identifies the format. */
	virtual void UsingCustomVersion(const FGuid& key);

	/** Reads or writes a number. It takes 1 to 5 bytes, or up to 10 bytes for 64 bits. Small numbers take fewer bytes. */
	virtual void SerializeIntPacked(uint32& value);
	virtual void SerializeIntPacked64(uint64& value);
	/** SerializeBits handles single bits. SerializeInt handles a number below `max`. Bit streams use only the necessary bits. */
	virtual void SerializeBits(void* data, int64 lengthBits);
	virtual void SerializeInt(uint32& value, uint32 max);

	/** Writes or reads one compressed block of up to 131072 bytes, through Serialize. Every `format` uses the same codec. */
	void SerializeCompressed(
		void* data, int64 length, FName format, ECompressionFlags flags = COMPRESS_None, bool treatBufferAsFileReader = false);
	/**
	 * Like SerializeCompressed, but a block may contain fewer than `length` bytes. outPartialReadLength receives the decompressed size.
	 * `oldFormat` is ignored.
	 */
	void SerializeCompressedNew(void* data, int64 length, FName format, FName oldFormat, ECompressionFlags flags = COMPRESS_None,
		bool treatBufferAsFileReader = false, int64* outPartialReadLength = nullptr);

	void SerializeNumbers(void* data, int64 count, int32 numberSize) { Serialize(data, count * numberSize); }

	/** Returns -1 if the number is unknown. */
	virtual int64 BytesLeft();
	/** Reads or writes the number of elements of a container. If it is invalid, sets the error flag and returns 0. */
	int64 SerializeCount(int64 count, bool wide, int64 minElementBytes, int64 elementSize);
	/**
	 * Checks the number of elements in a container. Returns false and sets the error flag if `count` is negative, above the archive's
	 * limit, or too high for the remaining bytes.
	 *
	 * `minElementBytes` is the minimum size of an element in the archive, and may be 0. `elementSize` is its size in memory.
	 */
	bool AcceptCount(int64 count, int64 minElementBytes, int64 elementSize);
	/** Returns the number of elements to allocate first. Memory is allocated in steps, because `count` may be invalid. */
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

/** Numbers and enums are stored as in memory. */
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

/** Stored as the 32-bit number 0 or 1. Other numbers are read as true and set the error flag. */
ENGINE_API FArchive& operator<<(FArchive& archive, bool& value);

#include "Serialization/ArchiveContainers.h"
#include "Serialization/ArchiveValues.h"
