#pragma once

#include "HAL/CriticalSection.h"
#include "Templates/Function.h"
#include "UObject/ObjectTable.h"

/**
 * Adds objects to the object table, to the name index and to the list of their outer's inner objects.
 *
 * The caller has to hold the lock of the object table for every change.
 */
class FObjectPlaces
{
public:
	static FCriticalSection& GetLock();

	/** Adds an object whose class, outer and name are set. Afterwards, searches by class, outer or name can find the object. */
	static void Add(UObjectBase* object);
	/** Makes a slot available for another object. From then on, weak pointers to the old object are null. */
	static void FreeSlot(int32 index);
	/** Changes the outer and the name of an object. Not for objects that are being destroyed. */
	static void Move(UObject* object, UObject* outer, FName name);

	/** Removes a destroyed object from the name index and the list of its outer. The object keeps its slot. */
	static void Unlist(UObjectBase* object);

	/** Iterate over the objects directly inside `outer` in order of creation. If null, iterate over packages. INDEX_NONE marks the end. */
	static int32 FirstInner(const UObject* outer);
	static int32 NextInner(int32 index);

	/** Makes all objects count as not reached, by inverting the flag's meaning. Before, all of them must be marked as reached. */
	static void ForgetReached() { Reached ^= ReachedFlag; }
	/** Marks an object as reached. Returns false if the current collection has already reached the object. Any thread. */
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

	/** May be called on any thread. */
	static void Mark(UObjectBase* object, EInternalObjectFlags marks);

private:
	/**
	 * The current collection has reached an object if this flag equals `Reached`. Each collection inverts `Reached`, so the flags are never
	 * cleared.
	 *
	 * The flag is stored in the object. With a separate table, threads would often have to wait for each other's cache lines.
	 */
	static constexpr uint32 ReachedFlag = UObjectBase::ReachedFlag;
	static inline uint32 Reached = 0;

	struct FLinks;
	static FLinks& GetLinks(int32 index);
	static int32& GetLastInner(const UObject* outer);
	static void Link(UObjectBase* object);
	static void Unlink(UObjectBase* object);
};
