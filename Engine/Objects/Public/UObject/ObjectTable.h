#pragma once

#include "UObject/ObjectBase.h"

/** The place of one object. It never moves; a later object may take it over under another serial number. */
struct FObjectSlot
{
	TAtomic<UObject*> Object{nullptr};
	/** EInternalObjectFlags: rooted, garbage, unreachable. */
	TAtomic<uint32> Marks{0};
	/** Raised when the object is freed, so that weak pointers notice. Never 0 for an object. */
	TAtomic<int32> Serial{1};

	bool HasAnyMarks(EInternalObjectFlags marks) const { return (Marks.Load(EMemoryOrder::Relaxed) & uint32(marks)) != 0; }
};

/**
 * All objects of the process by slot number.
 *
 * Read without locks from any thread while no collection runs. Only object creation and the collector change it.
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

	/** The object that has this slot under this serial number. Any numbers may come, from data too; null when it is gone. */
	static UObject* Find(int32 index, int32 serial);

	/** Where a walk over all slots ends. Slots in between may be empty. */
	static int32 Num() { return NumSlots.Load(EMemoryOrder::Acquire); }
	static int32 NumObjects();

private:
	friend class FObjectPlaces;

	static TAtomic<FObjectSlot*> Chunks[MaxChunks];
	static TAtomic<int32> NumSlots;
};
