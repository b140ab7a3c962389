#pragma once

#include "Serialization/ObjectReader.h"
#include "Serialization/ObjectWriter.h"
#include "UObject/ObjectGlobals.h"

#include <gtest/gtest.h>

/** Writes references to objects as paths, as saved games do. */
class FSaveWriter : public FObjectWriter
{
public:
	explicit FSaveWriter(TArray<uint8>& bytes) : FObjectWriter(bytes) { ArIsSaveGame = true; }
	using FObjectWriter::operator<<;
	FArchive& operator<<(UObject*& value) override
	{
		FString path = value ? value->GetPathName() : FString();
		return *this << path;
	}
};

class FSaveReader : public FObjectReader
{
public:
	explicit FSaveReader(const TArray<uint8>& bytes) : FObjectReader(bytes) { ArIsSaveGame = true; }
	using FObjectReader::operator<<;
	FArchive& operator<<(UObject*& value) override
	{
		FString path;
		*this << path;
		value = FindObject<UObject>(nullptr, *path);
		return *this;
	}
};

inline TArray<uint8> SaveObject(UObject* object)
{
	TArray<uint8> bytes;
	FSaveWriter writer(bytes);
	object->Serialize(writer);
	EXPECT_FALSE(writer.IsError());
	return bytes;
}
