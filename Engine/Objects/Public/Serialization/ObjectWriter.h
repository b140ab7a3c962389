#pragma once

#include "Serialization/MemoryWriter.h"

/**
 * Writes an object's data into memory, for the same process to read with FObjectReader.
 *
 * A reference is written as a handle that only this process understands. Subclasses for lasting data replace the operators for
 * `UObject*&`, `FObjectPtr&` and `FName&`; weak references follow the first of them, soft ones are texts.
 */
class ENGINE_API FObjectWriter : public FMemoryWriter
{
public:
	/** Writes nothing yet: subclasses set versions and flags first, then call `object->Serialize(*this)`. */
	explicit FObjectWriter(TArray<uint8>& bytes) : FMemoryWriter(bytes) {}
	FObjectWriter(UObject* object, TArray<uint8>& bytes);

	using FMemoryWriter::operator<<;
	FArchive& operator<<(UObject*& value) override;
	FArchive& operator<<(FObjectPtr& value) override;
	FArchive& operator<<(FWeakObjectPtr& value) override;
	FArchive& operator<<(FLazyObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPtr& value) override;
	FArchive& operator<<(FSoftObjectPath& value) override;
	FString GetArchiveName() const override { return TEXT("FObjectWriter"); }
};
