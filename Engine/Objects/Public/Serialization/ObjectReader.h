#pragma once

#include "Serialization/MemoryReader.h"

/**
 * Reads data that was written by FObjectWriter into an existing object. A subclass has to override the same operators as the matching
 * subclass of FObjectWriter.
 */
class ENGINE_API FObjectReader : public FMemoryReader
{
public:
	/** Does not read anything yet. Subclasses can first set versions and flags, and then call `object->Serialize(*this)`. */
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
