#pragma once

#include "UObject/ObjectTable.h"

/**
 * Weak reference to an object. Stores the object's slot and serial number.
 *
 * The reference becomes null when the object is marked as garbage. Created on the game thread, read on any thread. Two references are equal
 * if they refer to the same object, or if both objects no longer exist. The hash does not change when the object is destroyed.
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

	/** With `evenIfGarbage`, also returns an object that is marked as garbage, until it is freed. */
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
	/** Returns true if the reference was set, but its object no longer exists. */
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
	/** Serial number of the object. 0 if the reference was never set, or set to null. */
	int32 Serial = 0;
};

#include "UObject/WeakObjectPtrTemplates.h"
