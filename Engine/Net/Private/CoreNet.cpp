#include "UObject/CoreNet.h"

#include "UObject/SoftObjectPtr.h"
#include "UObject/WeakObjectPtr.h"

// Object references are written and read by the package map. Without a package map, they are left out.

namespace
{
	void SerializeObject(FArchive& archive, UPackageMap* map, UObject*& object)
	{
		if (map)
		{
			map->SerializeObject(archive, UObject::StaticClass(), object);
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
	FString text = value.ToString();
	*this << text;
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
	// First reads text, not FNames. FNames are never freed, so MayBringName limits how many a sender can create.
	FString text, package, asset;
	*this << text;
	value.Reset();
	if (!text.Split(TEXT("."), &package, &asset))
	{
		package = text;
	}
	FString part;
	asset = asset.Split(TEXT(":"), &part, nullptr) ? part : asset;
	for (const FString& name : {package, asset})
	{
		if (PackageMap && !name.IsEmpty() && FName(*name, FNAME_Find).IsNone() && !PackageMap->MayBringName(name))
		{
			SetError();
			return *this;
		}
	}
	value.SetPath(text);
	return *this;
}
