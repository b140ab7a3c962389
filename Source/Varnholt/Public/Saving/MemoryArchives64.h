#pragma once

#include "Containers/Array.h"
#include "Serialization/MemoryArchive.h"

// Memory archives that can grow beyond 2 GB, because the data of a whole world may be larger

/** Writes into an array. Overwrites its contents, and grows the array if necessary. The array must outlive the writer. */
class VARNHOLT_API FMemoryWriter64 : public FMemoryArchive
{
public:
	/** @param setOffset   true to append to the present contents instead of overwriting them */
	explicit FMemoryWriter64(
		TArray64<uint8>& bytes, bool isPersistent = false, bool setOffset = false, FName archiveName = FName());

	void Serialize(void* data, int64 length) override;
	int64 TotalSize() override { return Bytes.Num(); }
	FString GetArchiveName() const override;

protected:
	TArray64<uint8>& Bytes;
	FName ArchiveName;
};

/** Writes to its own array. When the writer is no longer needed, the array can be moved out of it. */
class VARNHOLT_API FBufferArchive64 : public TArray64<uint8>, public FMemoryWriter64
{
public:
	explicit FBufferArchive64(bool isPersistent = false, FName archiveName = FName())
		: FMemoryWriter64(static_cast<TArray64<uint8>&>(*this), isPersistent, false, archiveName)
	{
	}
	FBufferArchive64(const FBufferArchive64&) = delete;
	FBufferArchive64& operator=(const FBufferArchive64&) = delete;

	FString GetArchiveName() const override;
};

/** Reads an array, but not beyond `limit` bytes. The array must outlive the reader. */
class VARNHOLT_API FQPMemoryReader64 : public FMemoryArchive
{
public:
	explicit FQPMemoryReader64(const TArray64<uint8>& bytes, bool isPersistent = false, int64 limit = INT64_MAX);

	void Serialize(void* data, int64 length) override;
	int64 TotalSize() override { return Bytes.Num(); }
	FString GetArchiveName() const override { return TEXT("FQPMemoryReader64"); }

private:
	const TArray64<uint8>& Bytes;
	int64 LimitSize;
};
