#pragma once

#include "Templates/Function.h"
#include "UObject/WeakObjectPtr.h"

class FServedActor;

/**
 * Marks of replicated members that have changed. Each object has a 64-bit word with one bit for each member. The word is found by the
 * object's index in the object table. One more bit for each group of 64 words tells whether the group contains new marks, so that these are
 * found quickly.
 *
 * Words are never freed. So any thread may set a mark at any time, even on an object whose replication ends at the same moment.
 */
class FPushMarks
{
public:
	/** Starts to collect marks for the object. From then on, the object has a push id. */
	static void Begin(const UObject* object);
	static void End(const FWeakObjectPtr& object);

	/** Bit of the member with index 62. Members with higher indices share this bit. */
	static constexpr int32 LastBit = 62;

	/** Returns true if the object at this index of the object table has marks. Can be called on any thread. */
	static bool IsAnySet(int32 slot);
	/** Clears the marks of an object, and returns the marks that were set. */
	static uint64 Take(int32 slot);

	/** Sets the actor to which ForEachNews reports new marks of the object. Game thread only. */
	static void SetOwner(int32 slot, FServedActor* owner);
	static FServedActor* GetOwner(int32 slot);
	/**
	 * Calls `takes` for the owner of each object with new marks, possibly several times for the same owner. If `takes` returns false, the
	 * next call of ForEachNews reports the owner again. Game thread only.
	 */
	static void ForEachNews(TFunctionRef<bool(FServedActor&)> takes);
};
