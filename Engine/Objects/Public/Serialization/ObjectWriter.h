#pragma once

#include "Serialization/MemoryWriter.h"

/**
 * Writes the data of an object to memory. FObjectReader can read the data in the same process.
 *
 * References are written as handles that are valid only in this process. Subclasses for permanent data override the operators for
 * `UObject*&`, `FObjectPtr&` and `FName&`. Weak references are also written with the operator for `UObject*&`. Soft references are written
 * as texts.
 */
class ENGINE_API FObjectWriter : public FMemoryWriter
{
public:
	/** Does not write anything yet. Subclasses can first set versions and flags, and then call `object->Serialize(*this)`. */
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
