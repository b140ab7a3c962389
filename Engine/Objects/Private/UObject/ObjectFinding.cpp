#include "UObject/ObjectFactory.h"
#include "UObject/ObjectIterator.h"
#include "UObject/ObjectNameIndex.h"
#include "UObject/ObjectPlaces.h"
#include "UObject/ObjectPrefetch.h"
#include "UObject/Package.h"

UObject* StaticFindObjectFast(const UClass* type, const UObject* outer, FName name, bool exactClass)
{
	return FObjectNameIndex::Find(outer, name,
		[=](const UObject* object) { return !type || (exactClass ? object->GetClass() == type : object->IsA(type)); });
}

void PrefetchObject(const UObject* outer, FName name)
{
	FObjectNameIndex::Prefetch(outer, name);
}

UObject* StaticFindObject(const UClass* type, const UObject* outer, const TCHAR* path, bool exactClass)
{
	FStringView rest(path);
	while (!rest.IsEmpty())
	{
		int32 length = 0;
		while (length < rest.Len() && rest[length] != u'.' && rest[length] != u':')
		{
			++length;
		}
		// FNAME_Find does not add unknown text to the name table.
		const FName name(rest.Left(length), FNAME_Find);
		const bool isLast = length == rest.Len();
		UObject* const found =
			name.IsNone() ? nullptr : StaticFindObjectFast(isLast ? type : nullptr, outer, name, isLast && exactClass);
		if (!found || isLast)
		{
			return found;
		}
		outer = found;
		rest = rest.Mid(length + 1);
	}
	return nullptr;
}

void ForEachObjectWithOuter(const UObject* outer, TFunctionRef<void(UObject*)> visit, bool includeNested, EObjectFlags exclude)
{
	// Collects the objects before the visitor is called, because it may create and move objects.
	TArray<UObject*, TInlineAllocator<32>> inners;
	for (int32 index = FObjectPlaces::FirstInner(outer); index != INDEX_NONE; index = FObjectPlaces::NextInner(index))
	{
		inners.Add(FObjectTable::GetSlot(index).Object.Load(EMemoryOrder::Relaxed));
	}
	for (UObject* const inner : inners)
	{
		if (!IsValid(inner))
		{
			continue;
		}
		if (!inner->HasAnyFlags(exclude))
		{
			visit(inner);
		}
		if (includeNested)
		{
			ForEachObjectWithOuter(inner, visit, true, exclude);
		}
	}
}

FObjectIterator::FObjectIterator(const UClass* type, bool onlyValid) : Type(type), bOnlyValid(onlyValid)
{
	Advance();
}

void FObjectIterator::Advance()
{
	constexpr EObjectFlags unfit = RF_ClassDefaultObject | RF_NeedLoad | RF_BeginDestroyed;
	for (const int32 end = FObjectTable::Num(); ++Index < end;)
	{
		const FObjectSlot& slot = FObjectTable::GetSlot(Index);
		UObject* const object = slot.Object.Load(EMemoryOrder::Acquire);
		if (object && !slot.HasAnyMarks(EInternalObjectFlags::Unreachable) && !object->HasAnyFlags(unfit) && object->IsA(Type) &&
			(!bOnlyValid || IsValid(object)))
		{
			Current = object;
			return;
		}
	}
	Current = nullptr;
}

UObject* StaticFindFirstObject(const UClass* type, const TCHAR* name)
{
	const FName wanted(name, FNAME_Find);
	for (FObjectIterator object(type); object && !wanted.IsNone(); ++object)
	{
		if (object->GetFName() == wanted)
		{
			return *object;
		}
	}
	return nullptr;
}

void GetObjectsOfClass(const UClass* type, TArray<UObject*>& out, bool includeDerivedClasses)
{
	for (FObjectIterator object(type); object; ++object)
	{
		if (includeDerivedClasses || object->GetClass() == type)
		{
			out.Add(*object);
		}
	}
}

UPackage* FindPackage(const TCHAR* name)
{
	const FName packageName(name, FNAME_Find);
	return static_cast<UPackage*>(packageName.IsNone() ? nullptr : StaticFindObjectFast(nullptr, nullptr, packageName));
}

UPackage* CreatePackage(const TCHAR* name)
{
	UPackage* package = FindPackage(name);
	if (!package || !IsValid(package))
	{
		// CreateDescription does not set the class.
		package = FObjectFactory::CreateDescription<UPackage>(nullptr, FName(name), EInternalObjectFlags::None);
		FObjectFactory::SetClass(package, UPackage::StaticClass());
	}
	return package;
}

UPackage* GetTransientPackage()
{
	static UPackage* const package = []
	{
		UPackage* const made = CreatePackage(TEXT("/Engine/Transient"));
		made->AddToRoot();
		return made;
	}();
	return package;
}
