#pragma once

#include "Containers/String.h"
#include "Serialization/Archive.h"

/** Common base of memory readers and writers, with the position. Offsets have 64 bits, because some arrays are that large. */
class ENGINE_API FMemoryArchive : public FArchive
{
public:
	int64 Tell() override { return Offset; }
	void Seek(int64 position) override;
	FString GetArchiveName() const override { return TEXT("FMemoryArchive"); }

protected:
	int64 Offset = 0;
};
