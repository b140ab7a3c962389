#include "UObject/Collector.h"
#include "HAL/PlatformTime.h"
#include "Misc/ScopeLock.h"
#include "UObject/DeleteListeners.h"
#include "UObject/GCObject.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/ObjectMemory.h"
#include "UObject/ObjectNameIndex.h"
#include "UObject/ObjectPlaces.h"
#include "UObject/Package.h"
#include "UObject/ReferenceWalk.h"
#include "UObject/StructOps.h"

namespace
{
	/** Unreachable objects that had their farewell and wait to be freed. */
	struct FDying
	{
		TArray<UObject*> Objects;
		/** Classes and packages, which have to outlive what is made of them. */
		TArray<UObject*> Types;
		int32 NumFreed = 0;
	} Dying;

	void Free(UObject* object)
	{
		const int32 uniqueId = int32(object->GetUniqueID());
		object->~UObject();
		{
			const FScopeLock lock(&FObjectPlaces::GetLock());
			FObjectMemory::Free(object);
		}
		NotifyObjectDeleted(object, uniqueId);
	}
}

FObjectCollector::FObjectCollector(EObjectFlags keepFlags) : KeepFlags(keepFlags) {}

void FObjectCollector::Run()
{
	Reached.SetNumZeroed(FObjectTable::Num() / 64 + 1);
	MarkRoots();
	MarkStandalone();
	FGCObject::AddAllReferencedObjects(*this);
	Follow();
	Bury();
}

void FObjectCollector::Reach(UObject* object)
{
	const uint32 index = object->GetUniqueID();
	const uint64 bit = uint64(1) << index % 64;
	uint64& word = Reached[index / 64];
	if (!(word & bit))
	{
		word |= bit;
		Waiting.Add(object);
	}
}

void FObjectCollector::Settle(UObject*& object)
{
	if (IsValid(object))
	{
		Reach(object);
	}
	else
	{
		object = nullptr;
	}
}

void FObjectCollector::Visit(UObject*& object)
{
	// Whatever it points at is rarely in the cache: ask for it now, look at it a little later.
	__builtin_prefetch(object);
	UObject**& place = Pending[NextPending++ % NumPending];
	UObject** const due = place;
	place = &object;
	if (due)
	{
		Settle(*due);
	}
}

bool FObjectCollector::VisitKey(UObject*& object)
{
	Settle(object);
	return object == nullptr;
}

void FObjectCollector::Report(const FReferencePlace& place, void* value)
{
	static_cast<const FStructProperty*>(place.Property)->Struct->GetOps().AddStructReferencedObjects(value, *this);
}

void FObjectCollector::MarkRoots()
{
	constexpr EInternalObjectFlags roots = EInternalObjectFlags::RootSet | EInternalObjectFlags::Native;
	for (int32 index = 0, end = FObjectTable::Num(); index < end; ++index)
	{
		const FObjectSlot& slot = FObjectTable::GetSlot(index);
		if (slot.HasAnyMarks(roots))
		{
			Reach(slot.Object.Load(EMemoryOrder::Relaxed));
		}
	}
}

void FObjectCollector::MarkStandalone()
{
	// Only what lies directly in a package can stand alone.
	for (int32 package = FObjectPlaces::FirstInner(nullptr); package != INDEX_NONE; package = FObjectPlaces::NextInner(package))
	{
		const UObject* const outer = FObjectTable::GetSlot(package).Object.Load(EMemoryOrder::Relaxed);
		if (outer == GetTransientPackage())
		{
			continue;
		}
		for (int32 index = FObjectPlaces::FirstInner(outer); index != INDEX_NONE; index = FObjectPlaces::NextInner(index))
		{
			UObject* const object = FObjectTable::GetSlot(index).Object.Load(EMemoryOrder::Relaxed);
			if (IsValid(object) && object->HasAnyFlags(KeepFlags))
			{
				Reach(object);
			}
		}
	}
}

void FObjectCollector::Scan(UObject* object)
{
	// Neither outer nor class can be cleared: a dead one stays as long as something lives in it.
	if (UObject* const outer = object->GetOuter())
	{
		Reach(outer);
	}
	UClass* const type = object->GetClass();
	if (!type->IsNative())
	{
		Reach(type);
	}
	WalkReferences(FStructLayout::Get(type).Strong, reinterpret_cast<uint8*>(object), *this);
	if (type->ClassAddReferencedObjects != &UObject::AddReferencedObjects)
	{
		type->ClassAddReferencedObjects(object, *this);
	}
}

void FObjectCollector::Follow()
{
	for (;;)
	{
		while (!Waiting.IsEmpty())
		{
			Scan(Waiting.Pop(false));
		}
		for (UObject**& place : Pending)
		{
			if (UObject** const due = place)
			{
				place = nullptr;
				Settle(*due);
			}
		}
		if (Waiting.IsEmpty())
		{
			return;
		}
	}
}

void FObjectCollector::Bury()
{
	TArray<UObject*>& dead = Dying.Objects;
	const int32 first = dead.Num();
	for (int32 index = 0, end = FObjectTable::Num(); index < end; ++index)
	{
		if (Reached[index / 64] & uint64(1) << index % 64)
		{
			continue;
		}
		const FObjectSlot& slot = FObjectTable::GetSlot(index);
		UObject* const object = slot.Object.Load(EMemoryOrder::Relaxed);
		if (object && !slot.HasAnyMarks(EInternalObjectFlags::Unreachable))
		{
			FObjectPlaces::Mark(object, EInternalObjectFlags::Unreachable);
			dead.Add(object);
		}
	}

	// All of them are still there while each takes its leave.
	for (int32 index = first; index < dead.Num(); ++index)
	{
		dead[index]->ConditionalBeginDestroy();
	}
	for (int32 index = first; index < dead.Num(); ++index)
	{
		dead[index]->ConditionalFinishDestroy();
	}

	const FScopeLock lock(&FObjectPlaces::GetLock());
	constexpr int32 ahead = 8;
	int32 numKept = first;
	for (int32 index = first; index < dead.Num(); ++index)
	{
		if (index + ahead < dead.Num())
		{
			FObjectNameIndex::Prefetch(dead[index + ahead]);
		}
		UObject* const object = dead[index];
		FObjectPlaces::Unlist(object);
		if (object->IsA<UField>() || object->IsA<UPackage>())
		{
			Dying.Types.Add(object);
		}
		else
		{
			dead[numKept++] = object;
		}
	}
	dead.SetNum(numKept, false);
	FObjectNameIndex::FreeRetiredTables();
}

bool FObjectCollector::Purge(double endTime)
{
	constexpr int32 ahead = 4;
	constexpr int32 batch = 64;
	TArray<UObject*>& dead = Dying.Objects;
	while (Dying.NumFreed < dead.Num())
	{
		if (Dying.NumFreed + ahead < dead.Num())
		{
			__builtin_prefetch(dead[Dying.NumFreed + ahead]);
		}
		Free(dead[Dying.NumFreed++]);
		if (Dying.NumFreed % batch == 0 && FPlatformTime::Seconds() >= endTime)
		{
			return false;
		}
	}
	dead.Reset();
	Dying.NumFreed = 0;
	// Functions were made after their class, and everything after its package.
	while (!Dying.Types.IsEmpty())
	{
		Free(Dying.Types.Pop(false));
	}
	return true;
}
