#pragma once

#include "Containers/Array.h"
#include "Serialization/MemoryArchive.h"

/** Reads the bytes of an array, which must exist longer than the reader. */
class ENGINE_API FMemoryReader : public FMemoryArchive
{
public:
	explicit FMemoryReader(const TArray<uint8>& bytes, bool isPersistent = false);

	void Serialize(void* data, int64 length) override;
	int64 TotalSize() override { return Bytes.Num(); }
	FString GetArchiveName() const override { return TEXT("FMemoryReader"); }

protected:
	const TArray<uint8>& Bytes;
};
