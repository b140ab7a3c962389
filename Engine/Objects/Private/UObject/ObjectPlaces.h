#pragma once

#include "HAL/CriticalSection.h"
#include "Templates/Function.h"
#include "UObject/ObjectTable.h"

/**
 * Gives objects their places: a slot in the table, an entry in the name index and a link in the chain of their outer.
 *
 * Whoever changes anything here holds the lock.
 */
class FObjectPlaces
{
public:
	static FCriticalSection& GetLock();

	/** The object's class, outer and name are set, and it is found by all of them afterwards. */
	static void Add(UObjectBase* object);
	/** Weak pointers to the object read empty from here on, and its slot goes to the next object. */
	static void FreeSlot(int32 index);
	/** Moves a living object to another outer and name. */
	static void Move(UObject* object, UObject* outer, FName name);

	/** Takes a dying object out of name index and chain, for good, while it keeps its slot. */
	static void Unlist(UObjectBase* object);

	/** The objects directly below an outer in order of creation: INDEX_NONE ends the chain. Packages lie below null. */
	static int32 FirstInner(const UObject* outer);
	static int32 NextInner(int32 index);

	/** Begins a collection: nothing is reached yet. */
	static void ForgetReached() { Reached ^= ReachedFlag; }
	/** False when the collection has reached the object before. Any thread. */
	static bool Reach(UObjectBase* object)
	{
		uint32 flags = object->ObjectFlags.Load(EMemoryOrder::Relaxed);
		while ((flags & ReachedFlag) != Reached)
		{
			if (object->ObjectFlags.CompareExchange(flags, flags ^ ReachedFlag, EMemoryOrder::Relaxed))
			{
				return true;
			}
		}
		return false;
	}

	/** Adds marks of the collector. Any thread. */
	static void Mark(UObjectBase* object, EInternalObjectFlags marks);

private:
	/**
	 * Stands in the object itself, whose memory the collector fetches anyway: threads that mark in a shared table spend most of their
	 * time waiting for one another's lines. What it means changes with each collection, so that nobody has to clear it.
	 */
	static constexpr uint32 ReachedFlag = UObjectBase::ReachedFlag;
	static inline uint32 Reached = 0;

	struct FLinks;
	static FLinks& GetLinks(int32 index);
	static int32& GetLastInner(const UObject* outer);
	static void Link(UObjectBase* object);
	static void Unlink(UObjectBase* object);
};
