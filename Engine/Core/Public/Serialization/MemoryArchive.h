#pragma once

#include "Containers/String.h"
#include "Serialization/Archive.h"

/** What readers and writers of memory have in common: a position. Offsets have 64 bits, since some arrays do. */
class ENGINE_API FMemoryArchive : public FArchive
{
public:
	int64 Tell() override { return Offset; }
	void Seek(int64 position) override;
	FString GetArchiveName() const override { return TEXT("FMemoryArchive"); }

protected:
	int64 Offset = 0;
};
