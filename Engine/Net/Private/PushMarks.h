#pragma once

#include "Templates/Function.h"
#include "UObject/WeakObjectPtr.h"

class FServedActor;

/**
 * Marks of replicated members that have changed. Each object has a word with one bit for each member, found by the object's index in the
 * object table. Another bit for every 64 of these words makes it fast to find the few that have marks.
 *
 * Words are never freed. So any thread may set a mark at any time, even on an object that stops being replicated.
 */
class FPushMarks
{
public:
	/** Starts to collect marks for the object, which gets its push id. */
	static void Begin(const UObject* object);
	static void End(const FWeakObjectPtr& object);

	/** All members from this index on share one bit. */
	static constexpr int32 LastBit = 62;

	/** Returns true if the object in this slot has marks. Can be called by any thread. */
	static bool IsAnySet(int32 slot);
	/** Clears the marks of an object, and returns what they were. */
	static uint64 Take(int32 slot);

	/** Sets the actor to which ForEachNews reports new marks of the object. Game thread only. */
	static void SetOwner(int32 slot, FServedActor* owner);
	static FServedActor* GetOwner(int32 slot);
	/**
	 * Calls `takes` for the owner of each object with new marks, possibly more than once. If `takes` returns false, the owner is reported
	 * again next time. Game thread only.
	 */
	static void ForEachNews(TFunctionRef<bool(FServedActor&)> takes);
};
