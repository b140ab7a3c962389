#include "Serialization/ObjectAndNameAsStringProxyArchive.h"

#include "Containers/String.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/ObjectPtr.h"
#include "UObject/SoftObjectPtr.h"
#include "UObject/WeakObjectPtr.h"

FArchive& FObjectAndNameAsStringProxyArchive::operator<<(UObject*& value)
{
	FString path = IsLoading() || !value ? FString() : value->GetPathName();
	InnerArchive << path;
	if (IsLoading())
	{
		value = path.IsEmpty() ? nullptr : FindObject<UObject>(nullptr, *path);
		if (!value && !path.IsEmpty() && bLoadIfFindFails)
		{
			value = LoadObject<UObject>(nullptr, *path);
		}
	}
	return *this;
}

FArchive& FObjectAndNameAsStringProxyArchive::operator<<(FObjectPtr& value)
{
	UObject* object = value.Get();
	*this << object;
	if (IsLoading())
	{
		value.Set(object);
	}
	return *this;
}

FArchive& FObjectAndNameAsStringProxyArchive::operator<<(FWeakObjectPtr& value)
{
	UObject* object = value.Get();
	*this << object;
	if (IsLoading())
	{
		value = object;
	}
	return *this;
}

FArchive& FObjectAndNameAsStringProxyArchive::operator<<(FSoftObjectPtr& value)
{
	FSoftObjectPath path = value.ToSoftObjectPath();
	*this << path;
	if (IsLoading())
	{
		value = path;
	}
	return *this;
}

FArchive& FObjectAndNameAsStringProxyArchive::operator<<(FSoftObjectPath& value)
{
	FString path = value.ToString();
	InnerArchive << path;
	if (IsLoading())
	{
		value.SetPath(path);
	}
	return *this;
}
