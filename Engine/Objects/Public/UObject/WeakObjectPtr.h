#pragma once

#include "UObject/ObjectTable.h"

/**
 * A reference that keeps nothing alive: the slot of an object and its serial number.
 *
 * Empty from the moment the object is marked as garbage. Made on the game thread, resolved on any.
 * Equal when both name the same object, or when neither resolves; the hash stays what it was after the object's death.
 */
struct ENGINE_API FWeakObjectPtr
{
	constexpr FWeakObjectPtr() = default;
	constexpr FWeakObjectPtr(TYPE_OF_NULLPTR) {}
	FWeakObjectPtr(const UObjectBase* object)
	{
		if (object)
		{
			Index = FObjectTable::GetIndex(object);
			Serial = FObjectTable::GetSlot(Index).Serial.Load(EMemoryOrder::Relaxed);
		}
	}

	/** With `evenIfGarbage`, a marked object is still given until it is freed. */
	UObject* Get(bool evenIfGarbage = false) const
	{
		if (Serial == 0)
		{
			return nullptr;
		}
		const FObjectSlot& slot = FObjectTable::GetSlot(Index);
		const EInternalObjectFlags dead =
			evenIfGarbage ? EInternalObjectFlags::Unreachable : EInternalObjectFlags::Unreachable | EInternalObjectFlags::Garbage;
		const bool resolves = slot.Serial.Load(EMemoryOrder::Relaxed) == Serial && !slot.HasAnyMarks(dead);
		return resolves ? slot.Object.Load(EMemoryOrder::Relaxed) : nullptr;
	}
	UObject* GetEvenIfUnreachable() const
	{
		const FObjectSlot* const slot = Serial ? &FObjectTable::GetSlot(Index) : nullptr;
		return slot && slot->Serial.Load(EMemoryOrder::Relaxed) == Serial ? slot->Object.Load(EMemoryOrder::Relaxed) : nullptr;
	}

	bool IsValid(bool evenIfGarbage = false) const { return Get(evenIfGarbage) != nullptr; }
	/** Named an object once that is gone now. */
	bool IsStale(bool includingGarbage = true) const { return Serial != 0 && !IsValid(!includingGarbage); }
	bool IsExplicitlyNull() const { return Serial == 0; }
	void Reset() { *this = FWeakObjectPtr(); }

	bool HasSameIndexAndSerialNumber(const FWeakObjectPtr& other) const { return Index == other.Index && Serial == other.Serial; }

	friend bool operator==(const FWeakObjectPtr& a, const FWeakObjectPtr& b)
	{
		return a.HasSameIndexAndSerialNumber(b) || (!a.IsValid() && !b.IsValid());
	}
	friend constexpr uint32 GetTypeHash(const FWeakObjectPtr& pointer)
	{
		return uint32(pointer.Index) * 0x9E3779B1u ^ uint32(pointer.Serial);
	}

private:
	int32 Index = 0;
	/** 0 for a pointer that was never set. */
	int32 Serial = 0;
};

#include "UObject/WeakObjectPtrTemplates.h"
