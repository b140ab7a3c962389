#pragma once

#include "Containers/Array.h"
#include "Serialization/MemoryArchive.h"

/** Writes into an array, over what it holds and on beyond its end. The array must outlive the writer. */
class ENGINE_API FMemoryWriter : public FMemoryArchive
{
public:
	/** @param setOffset   begins behind the present content instead of over it */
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
