#include "UObject/SoftObjectPtr.h"
#include "Serialization/Archive.h"
#include "Templates/Casts.h"

FSoftObjectPtr::FSoftObjectPtr(const UClass* type) : FSoftObjectPtr(static_cast<const UObject*>(type)) {}

UObject* FSoftObjectPtr::Find() const
{
	UObject* const found = Path.ResolveObject();
	if (!::IsValid(found))
	{
		return nullptr;
	}
	Cache.Store(FWeakObjectPtr(found), EMemoryOrder::Relaxed);
	return found;
}

UObject* FSoftObjectPtr::LoadSynchronous() const
{
	UObject* object = Get();
	if (!object && !IsNull())
	{
		object = Path.TryLoad();
		Cache.Store(FWeakObjectPtr(object), EMemoryOrder::Relaxed);
	}
	return object;
}

UClass* FSoftObjectPtr::CastToClass(UObject* object, const UClass* base)
{
	UClass* const type = Cast<UClass>(object);
	return type && type->IsChildOf(base) ? type : nullptr;
}

UObject* SerializeObjectReference(FArchive& archive, UObject* object, const UClass* type, bool startsNull)
{
	if (!archive.IsLoading())
	{
		archive << object;
		return object;
	}
	UObject* read = startsNull ? nullptr : object;
	archive << read;
	return read && read->IsA(type) ? read : nullptr;
}
