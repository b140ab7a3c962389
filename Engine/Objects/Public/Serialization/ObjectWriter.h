#pragma once

#include "Serialization/MemoryWriter.h"

/**
 * Writes the data of an object to memory, for FObjectReader in the same process.
 *
 * References are written as handles that are valid only in this process. Subclasses for permanent data override the operators
 * for `UObject*&`, `FObjectPtr&` and `FName&`. Weak references are written with the operator for `UObject*&`, and soft
 * references as texts.
 */
class ENGINE_API FObjectWriter : public FMemoryWriter
{
public:
	/** Writes nothing yet, so that subclasses can set versions and flags before they call `object->Serialize(*this)`. */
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
