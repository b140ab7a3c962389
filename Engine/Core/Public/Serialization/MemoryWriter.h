#pragma once

#include "Containers/Array.h"
#include "Serialization/MemoryArchive.h"

/** Writes to an array. Overwrites the existing bytes first, then extends the array. The array must exist longer than the writer. */
class ENGINE_API FMemoryWriter : public FMemoryArchive
{
public:
	/** With `setOffset`, the existing bytes are kept, and new bytes are appended. */
	explicit FMemoryWriter(TArray<uint8>& bytes, bool isPersistent = false, bool setOffset = false, FName archiveName = FName());

	void Serialize(void* data, int64 length) override;
	int64 TotalSize() override { return Bytes.Num(); }
	FString GetArchiveName() const override;

protected:
	TArray<uint8>& Bytes;

private:
	bool Grow(int64 end);

	FName ArchiveName;
};
