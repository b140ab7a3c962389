#pragma once

#include "Serialization/MemoryReader.h"

/** Reads what FObjectWriter wrote into an object that lives already. Subclasses replace the same operators. */
class ENGINE_API FObjectReader : public FMemoryReader
{
public:
	/** Reads nothing yet: subclasses set versions and flags first, then call `object->Serialize(*this)`. */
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
