#pragma once

#include "UObject/ObjectBase.h"

/** Slot of one object. It never moves. A later object may reuse it with another serial number. */
struct FObjectSlot
{
	TAtomic<UObject*> Object{nullptr};
	/** Combination of EInternalObjectFlags. */
	TAtomic<uint32> Marks{0};
	/** Incremented when the object is freed, so that weak pointers become null. Never 0 for an object. */
	TAtomic<int32> Serial{1};

	bool HasAnyMarks(EInternalObjectFlags marks) const { return (Marks.Load(EMemoryOrder::Relaxed) & uint32(marks)) != 0; }
};

/**
 * All objects of the process by slot number.
 *
 * Any thread may read it without a lock while no collection runs. Only object creation and the garbage collector change it.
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

	/** Returns the object with this slot and serial number, or null if it no longer exists. Accepts any numbers, also from damaged data. */
	static UObject* Find(int32 index, int32 serial);

	/** End of the used slots. Slots before it may be empty. */
	static int32 Num() { return NumSlots.Load(EMemoryOrder::Acquire); }
	static int32 NumObjects();

private:
	friend class FObjectPlaces;

	static TAtomic<FObjectSlot*> Chunks[MaxChunks];
	static TAtomic<int32> NumSlots;
};
