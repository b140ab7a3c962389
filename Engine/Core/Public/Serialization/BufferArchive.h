#pragma once

#include "Serialization/MemoryWriter.h"

/** Memory writer that contains the array to which it writes. */
class ENGINE_API FBufferArchive : public TArray<uint8>, public FMemoryWriter
{
public:
	explicit FBufferArchive(bool isPersistent = false, FName archiveName = FName())
		: FMemoryWriter(static_cast<TArray<uint8>&>(*this), isPersistent, false, archiveName)
	{
	}
	FBufferArchive(const FBufferArchive&) = delete;
	FBufferArchive& operator=(const FBufferArchive&) = delete;
};
