#pragma once

#include "UObject/ObjectBase.h"

/**
 * Slot of the object table, which holds one object. Slots never move in memory. After an object is freed, another object can use its slot,
 * with another serial number.
 */
struct FObjectSlot
{
	TAtomic<UObject*> Object{nullptr};
	/** Combination of EInternalObjectFlags. */
	TAtomic<uint32> Marks{0};
	/** Incremented when the object is freed, so that weak pointers become null. Never 0, because null pointers use 0. */
	TAtomic<int32> Serial{1};

	bool HasAnyMarks(EInternalObjectFlags marks) const { return (Marks.Load(EMemoryOrder::Relaxed) & uint32(marks)) != 0; }
};

/**
 * Table of all objects in the process, by slot number.
 *
 * Any thread may read it without a lock, except during a garbage collection.
 */
class ENGINE_API FObjectTable
{
public:
	static constexpr int32 SlotsPerChunk = 1 << 16;
	static constexpr int32 MaxChunks = 1 << 11;

	static FObjectSlot& GetSlot(int32 index)
	{
		return Chunks[uint32(index) / SlotsPerChunk].Load(EMemoryOrder::Relaxed)[uint32(index) % SlotsPerChunk];
	}
	static FObjectSlot& GetSlot(const UObjectBase* object) { return GetSlot(object->SlotIndex); }
	static int32 GetIndex(const UObjectBase* object) { return object->SlotIndex; }

	/** Returns the object, or null if it no longer exists. Any numbers are safe, even from damaged data. */
	static UObject* Find(int32 index, int32 serial);

	/** Returns the number of slots that have ever been used. Some of them may be empty now. */
	static int32 Num() { return NumSlots.Load(EMemoryOrder::Acquire); }
	static int32 NumObjects();

private:
	friend class FObjectPlaces;

	static TAtomic<FObjectSlot*> Chunks[MaxChunks];
	static TAtomic<int32> NumSlots;
};
