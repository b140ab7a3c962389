#pragma once

#include "Templates/Function.h"
#include "UObject/WeakObjectPtr.h"

class FServedActor;

/**
 * Dirty flags of replicated members: a flag is set when the member has changed. Each object has a 64-bit word with one flag for each
 * member. The word is found by the object's index in the object table. One more bit for each group of 64 words tells whether any flag in
 * the group was set, so that these flags are found quickly.
 *
 * Words are never freed. So any thread may set a flag at any time, even on an object whose replication ends at the same moment.
 */
class FPushMarks
{
public:
	/** Starts to collect dirty flags for the object. */
	static void Begin(const UObject* object);
	static void End(const FWeakObjectPtr& object);

	/** Index of an object's last dirty flag. Members with a higher index share it. Bit 63 marks the object as replicated. */
	static constexpr int32 LastBit = 62;

	/** Returns true if the object at this index of the object table has a dirty flag. Any thread. */
	static bool IsAnySet(int32 slot);
	/** Returns the dirty flags of an object. */
	static uint64 Get(int32 slot);
	/** Clears the dirty flags of an object, and returns the flags that were set. */
	static uint64 Take(int32 slot);

	/** Sets the actor that ForEachNews reports when a dirty flag of the object is set. Game thread only. */
	static void SetOwner(int32 slot, FServedActor* owner);
	static FServedActor* GetOwner(int32 slot);
	/**
	 * Calls `takes` at least once for each owner of objects with new dirty flags. If `takes` returns false, the next ForEachNews reports
	 * the owner again. Game thread only.
	 */
	static void ForEachNews(TFunctionRef<bool(FServedActor&)> takes);
};
