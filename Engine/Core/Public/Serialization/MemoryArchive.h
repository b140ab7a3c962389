#pragma once

#include "Containers/String.h"
#include "Serialization/Archive.h"

/** Base class of memory readers and writers. Stores the position. Positions have 64 bits, because some arrays are larger than 2 GB. */
class ENGINE_API FMemoryArchive : public FArchive
{
public:
	int64 Tell() override { return Offset; }
	void Seek(int64 position) override;
	FString GetArchiveName() const override { return TEXT("FMemoryArchive"); }

protected:
	int64 Offset = 0;
};
