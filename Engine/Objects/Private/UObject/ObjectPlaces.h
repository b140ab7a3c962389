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

	/** Removes an object that is being destroyed from the name index and from the list of its outer. The object keeps its slot. */
	static void Unlist(UObjectBase* object);

	/**
	 * Iterate over the objects directly inside `outer`, in order of creation. Return INDEX_NONE at the end. If `outer` is null, iterate
	 * over the packages.
	 */
	static int32 FirstInner(const UObject* outer);
	static int32 NextInner(int32 index);

	/**
	 * Called at the start of a garbage collection, when all objects are still marked as reached. Inverts the meaning of the flag, so that
	 * no object counts as reached.
	 */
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

	/** Sets internal flags of an object. May be called on any thread. */
	static void Mark(UObjectBase* object, EInternalObjectFlags marks);

private:
	/**
	 * Flag in each object that tells whether the current collection has reached it. This is the case if the flag equals `Reached`. Each
	 * collection inverts `Reached`, so that the flags never have to be cleared.
	 *
	 * The flag is stored in the object itself, because the collector reads the object's memory anyway. With a separate table, threads would
	 * often have to wait for each other's cache lines.
	 */
	static constexpr uint32 ReachedFlag = UObjectBase::ReachedFlag;
	static inline uint32 Reached = 0;

	struct FLinks;
	static FLinks& GetLinks(int32 index);
	static int32& GetLastInner(const UObject* outer);
	static void Link(UObjectBase* object);
	static void Unlink(UObjectBase* object);
};
