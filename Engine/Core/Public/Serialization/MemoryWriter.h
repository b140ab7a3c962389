#pragma once

#include "Containers/Array.h"
#include "Serialization/MemoryArchive.h"

/** Writes to an array: overwrites its content, then extends it. The array must outlive the writer. */
class ENGINE_API FMemoryWriter : public FMemoryArchive
{
public:
	/** @param setOffset   true to append to the content instead of overwriting it */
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
