#include "UObject/CoreNet.h"

#include "UObject/SoftObjectPtr.h"
#include "UObject/WeakObjectPtr.h"

// References take the same road in both directions; without a package map they are left out.

namespace
{
	void SerializeObject(FArchive& archive, UPackageMap* map, UObject*& object)
	{
		if (map)
		{
			map->SerializeObject(archive, UObject::StaticClass(), object);
		}
	}

	void SerializePath(FArchive& archive, FSoftObjectPath& path)
	{
		FString text = archive.IsLoading() ? FString() : path.ToString();
		archive << text;
		if (archive.IsLoading())
		{
			path.SetPath(text);
		}
	}
}

FArchive& FNetBitWriter::operator<<(UObject*& value)
{
	SerializeObject(*this, PackageMap, value);
	return *this;
}

FArchive& FNetBitWriter::operator<<(FObjectPtr& value)
{
	UObject* object = value.Get();
	return *this << object;
}

FArchive& FNetBitWriter::operator<<(FWeakObjectPtr& value)
{
	UObject* object = value.Get();
	return *this << object;
}

FArchive& FNetBitWriter::operator<<(FSoftObjectPtr& value)
{
	FSoftObjectPath path = value.ToSoftObjectPath();
	return *this << path;
}

FArchive& FNetBitWriter::operator<<(FSoftObjectPath& value)
{
	SerializePath(*this, value);
	return *this;
}

FArchive& FNetBitReader::operator<<(FName& value)
{
	FString text;
	*this << text;
	value = FName(*text, FNAME_Find);
	const bool isNew = value.IsNone() && !text.IsEmpty() && !text.Equals(TEXT("None"), ESearchCase::IgnoreCase);
	if (isNew && PackageMap && !PackageMap->MayBringName(text))
	{
		SetError();
	}
	else if (isNew)
	{
		value = FName(*text);
	}
	return *this;
}

FArchive& FNetBitReader::operator<<(UObject*& value)
{
	SerializeObject(*this, PackageMap, value);
	return *this;
}

FArchive& FNetBitReader::operator<<(FObjectPtr& value)
{
	UObject* object = value.Get();
	*this << object;
	value.Set(object);
	return *this;
}

FArchive& FNetBitReader::operator<<(FWeakObjectPtr& value)
{
	UObject* object = value.Get();
	*this << object;
	value = object;
	return *this;
}

FArchive& FNetBitReader::operator<<(FSoftObjectPtr& value)
{
	FSoftObjectPath path;
	*this << path;
	value = path;
	return *this;
}

FArchive& FNetBitReader::operator<<(FSoftObjectPath& value)
{
	SerializePath(*this, value);
	return *this;
}
