#include "Serialization/ObjectReader.h"
#include "Serialization/ObjectWriter.h"
#include "UObject/LazyObjectPtr.h"
#include "UObject/Object.h"
#include "UObject/SoftObjectPtr.h"

FObjectWriter::FObjectWriter(UObject* object, TArray<uint8>& bytes) : FMemoryWriter(bytes)
{
	object->Serialize(*this);
}

FArchive& FObjectWriter::operator<<(UObject*& value)
{
	// A reference is stored as slot index and serial number. Null is stored as two zeros.
	int32 index = value ? FObjectTable::GetIndex(value) : 0;
	int32 serial = value ? FObjectTable::GetSlot(index).Serial.Load(EMemoryOrder::Relaxed) : 0;
	return *this << index << serial;
}

FArchive& FObjectWriter::operator<<(FObjectPtr& value)
{
	UObject* object = value.Get();
	return *this << object;
}

FArchive& FObjectWriter::operator<<(FWeakObjectPtr& value)
{
	UObject* object = value.Get(true);
	return *this << object;
}

FArchive& FObjectWriter::operator<<(FLazyObjectPtr& value)
{
	return *this << value.UniqueID;
}

FArchive& FObjectWriter::operator<<(FSoftObjectPtr& value)
{
	FSoftObjectPath path = value.ToSoftObjectPath();
	return *this << path;
}

FArchive& FObjectWriter::operator<<(FSoftObjectPath& value)
{
	FString text = value.ToString();
	return *this << text;
}

FObjectReader::FObjectReader(UObject* object, const TArray<uint8>& bytes) : FMemoryReader(bytes)
{
	object->Serialize(*this);
}

FArchive& FObjectReader::operator<<(UObject*& value)
{
	int32 index = 0;
	int32 serial = 0;
	*this << index << serial;
	value = FObjectTable::Find(index, serial);
	return *this;
}

FArchive& FObjectReader::operator<<(FObjectPtr& value)
{
	UObject* object = nullptr;
	*this << object;
	value.Set(object);
	return *this;
}

FArchive& FObjectReader::operator<<(FWeakObjectPtr& value)
{
	UObject* object = nullptr;
	*this << object;
	value = object;
	return *this;
}

FArchive& FObjectReader::operator<<(FLazyObjectPtr& value)
{
	return *this << value.UniqueID;
}

FArchive& FObjectReader::operator<<(FSoftObjectPtr& value)
{
	FSoftObjectPath path;
	*this << path;
	value = path;
	return *this;
}

FArchive& FObjectReader::operator<<(FSoftObjectPath& value)
{
	FString text;
	*this << text;
	value.SetPath(text);
	return *this;
}
