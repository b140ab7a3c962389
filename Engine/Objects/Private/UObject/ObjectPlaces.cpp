#include "UObject/ObjectPlaces.h"
#include "Containers/Array.h"
#include "HAL/Memory.h"
#include "UObject/Object.h"
#include "UObject/ObjectNameIndex.h"

TAtomic<FObjectSlot*> FObjectTable::Chunks[MaxChunks];
TAtomic<int32> FObjectTable::NumSlots;

/**
 * Links between objects with the same outer. They form a ring. The outer refers to the newest object, and the newest object refers to the
 * oldest.
 */
struct FObjectPlaces::FLinks
{
	int32 LastInner = INDEX_NONE;
	int32 Next = INDEX_NONE;
	int32 Previous = INDEX_NONE;
};

namespace
{
	struct FState
	{
		FCriticalSection Lock;
		TArray<int32> FreeSlots;
		TAtomic<int32> NumObjects{0};
	};

	/** Never destroyed, because it is used before main is called and until the process ends. */
	FState& GetState()
	{
		static FState* const state = new FState;
		return *state;
	}

	void* LinkChunks[FObjectTable::MaxChunks];
}

UObject* FObjectTable::Find(int32 index, int32 serial)
{
	if (index < 0 || index >= Num())
	{
		return nullptr;
	}
	const FObjectSlot& slot = GetSlot(index);
	const bool isThere =
		slot.Serial.Load(EMemoryOrder::Relaxed) == serial && !slot.HasAnyMarks(EInternalObjectFlags::Unreachable);
	return isThere ? slot.Object.Load(EMemoryOrder::Relaxed) : nullptr;
}

int32 FObjectTable::NumObjects()
{
	return GetState().NumObjects.Load(EMemoryOrder::Relaxed);
}

FCriticalSection& FObjectPlaces::GetLock()
{
	return GetState().Lock;
}

FObjectPlaces::FLinks& FObjectPlaces::GetLinks(int32 index)
{
	constexpr uint32 size = FObjectTable::SlotsPerChunk;
	return static_cast<FLinks*>(LinkChunks[uint32(index) / size])[uint32(index) % size];
}

int32& FObjectPlaces::GetLastInner(const UObject* outer)
{
	static int32 lastPackage = INDEX_NONE;
	return outer ? GetLinks(FObjectTable::GetIndex(outer)).LastInner : lastPackage;
}

void FObjectPlaces::Add(UObjectBase* object)
{
	FState& state = GetState();
	int32 index;
	if (state.FreeSlots.Num())
	{
		index = state.FreeSlots.Pop(false);
	}
	else
	{
		index = FObjectTable::NumSlots.Load(EMemoryOrder::Relaxed);
		const int32 chunk = index / FObjectTable::SlotsPerChunk;
		if (index % FObjectTable::SlotsPerChunk == 0)
		{
			checkf(chunk < FObjectTable::MaxChunks, TEXT("Out of slots for objects: %d are in use."), index);
			LinkChunks[chunk] = new FLinks[FObjectTable::SlotsPerChunk];
			FObjectTable::Chunks[chunk].Store(new FObjectSlot[FObjectTable::SlotsPerChunk], EMemoryOrder::Release);
		}
		FObjectTable::NumSlots.Store(index + 1, EMemoryOrder::Release);
	}
	object->SlotIndex = index;
	object->ObjectFlags.Store(object->ObjectFlags.Load(EMemoryOrder::Relaxed) | Reached, EMemoryOrder::Relaxed);
	FObjectSlot& slot = FObjectTable::GetSlot(index);
	slot.Marks.Store(0, EMemoryOrder::Relaxed);
	slot.Object.Store(static_cast<UObject*>(object), EMemoryOrder::Release);
	state.NumObjects.Store(state.NumObjects.Load(EMemoryOrder::Relaxed) + 1, EMemoryOrder::Relaxed);
	Link(object);
	FObjectNameIndex::Add(object);
}

void FObjectPlaces::FreeSlot(int32 index)
{
	FState& state = GetState();
	FObjectSlot& slot = FObjectTable::GetSlot(index);
	const uint32 serial = uint32(slot.Serial.Load(EMemoryOrder::Relaxed)) + 1;
	// Skips 0, because 0 is the serial number of weak pointers that are null.
	slot.Serial.Store(serial ? int32(serial) : 1, EMemoryOrder::Relaxed);
	slot.Object.Store(nullptr, EMemoryOrder::Relaxed);
	state.FreeSlots.Add(index);
	state.NumObjects.Store(state.NumObjects.Load(EMemoryOrder::Relaxed) - 1, EMemoryOrder::Relaxed);
}

void FObjectPlaces::Unlist(UObjectBase* object)
{
	if (GetLinks(object->SlotIndex).Next != INDEX_NONE)
	{
		FObjectNameIndex::Remove(object);
		Unlink(object);
	}
}

void FObjectPlaces::Move(UObject* object, UObject* outer, FName name)
{
	Unlist(object);
	object->OuterPrivate = outer;
	object->NamePrivate = name;
	Link(object);
	FObjectNameIndex::Add(object);
}

void FObjectPlaces::Mark(UObjectBase* object, EInternalObjectFlags marks)
{
	FObjectTable::GetSlot(object).Marks.FetchOr(uint32(marks), EMemoryOrder::Relaxed);
	if (EnumHasAnyFlags(marks, EInternalObjectFlags::Garbage | EInternalObjectFlags::Unreachable))
	{
		object->ObjectFlags.FetchOr(UObjectBase::DeadFlag, EMemoryOrder::Relaxed);
	}
}

void FObjectPlaces::Link(UObjectBase* object)
{
	const int32 index = object->SlotIndex;
	FLinks& links = GetLinks(index);
	links = {INDEX_NONE, index, index};
	int32& newest = GetLastInner(object->GetOuter());
	if (newest != INDEX_NONE)
	{
		FLinks& last = GetLinks(newest);
		links.Next = last.Next;
		links.Previous = newest;
		GetLinks(last.Next).Previous = index;
		last.Next = index;
	}
	newest = index;
}

void FObjectPlaces::Unlink(UObjectBase* object)
{
	const int32 index = object->SlotIndex;
	FLinks& links = GetLinks(index);
	GetLinks(links.Previous).Next = links.Next;
	GetLinks(links.Next).Previous = links.Previous;
	int32& newest = GetLastInner(object->GetOuter());
	if (newest == index)
	{
		newest = links.Previous == index ? INDEX_NONE : links.Previous;
	}
	links.Next = links.Previous = INDEX_NONE;
}

int32 FObjectPlaces::FirstInner(const UObject* outer)
{
	const int32 last = GetLastInner(outer);
	return last == INDEX_NONE ? INDEX_NONE : GetLinks(last).Next;
}

int32 FObjectPlaces::NextInner(int32 index)
{
	const UObject* const object = FObjectTable::GetSlot(index).Object.Load(EMemoryOrder::Relaxed);
	return index == GetLastInner(object->GetOuter()) ? INDEX_NONE : GetLinks(index).Next;
}
