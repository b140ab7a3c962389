#pragma once

#include "Serialization/MemoryReader.h"

/** Reads the data that FObjectWriter wrote into an existing object. Subclasses override the same operators. */
class ENGINE_API FObjectReader : public FMemoryReader
{
public:
	/** Reads nothing yet, so that subclasses can set versions and flags before they call `object->Serialize(*this)`. */
	explicit FObjectReader(const TArray<uint8>& bytes) : FMemoryReader(bytes) {}
	FObjectReader(UObject* object, const TArray<uint8>& bytes);

	using FMemoryReader::operator<<;
	FArchive& operator<<(UObject*& value) override;
	FArchive& operator<<(FObjectPtr& value) override;
	FArchive& operator<<(FWeakObjectPtr& value) override;
	FArchive& operator<<(FLazyObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPath& value) override;
	FString GetArchiveName() const override { return TEXT("FObjectReader"); }
};
