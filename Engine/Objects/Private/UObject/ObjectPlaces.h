#pragma once

#include "HAL/CriticalSection.h"
#include "Templates/Function.h"
#include "UObject/ObjectTable.h"

/**
 * Registers objects in the object table, in the name index and in the list of their outer.
 *
 * The caller has to hold the lock for every change.
 */
class FObjectPlaces
{
public:
	static FCriticalSection& GetLock();

	/** Registers an object whose class, outer and name are set. Afterwards it can be found by all three. */
	static void Add(UObjectBase* object);
	/** Frees a slot for the next object. Weak pointers to the old object are null from here on. */
	static void FreeSlot(int32 index);
	/** Moves a living object to another outer and name. */
	static void Move(UObject* object, UObject* outer, FName name);

	/** Removes a dying object from the name index and from the list of its outer. It keeps its slot. */
	static void Unlist(UObjectBase* object);

	/** Iterate over the objects directly inside `outer`, in order of creation. INDEX_NONE is the end. A null `outer` lists the packages. */
	static int32 FirstInner(const UObject* outer);
	static int32 NextInner(int32 index);

	/** Begins a collection: no object has been reached yet. */
	static void ForgetReached() { Reached ^= ReachedFlag; }
	/** Marks an object as reached. Returns false if the collection has reached it before. May be called on any thread. */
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

	/** Adds marks of the garbage collector. May be called on any thread. */
	static void Mark(UObjectBase* object, EInternalObjectFlags marks);

private:
	/**
	 * An object has been reached if this flag of it equals `Reached`. Each collection inverts `Reached`, so that the flags never
	 * have to be cleared. The flag is in the object itself, whose memory the collector loads anyway. In a table for all objects,
	 * the threads would mostly wait for each other's cache lines.
	 */
	static constexpr uint32 ReachedFlag = UObjectBase::ReachedFlag;
	static inline uint32 Reached = 0;

	struct FLinks;
	static FLinks& GetLinks(int32 index);
	static int32& GetLastInner(const UObject* outer);
	static void Link(UObjectBase* object);
	static void Unlink(UObjectBase* object);
};
