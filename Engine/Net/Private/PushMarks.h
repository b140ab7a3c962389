#pragma once

#include "Templates/Function.h"
#include "UObject/WeakObjectPtr.h"

class FServedActor;

/**
 * Which members of replicated objects were marked as changed: one word for each object, by its place in the object table, and one bit
 * for every 64 of these words, so that the few that have marks are found among many.
 *
 * Words are never freed, so any thread may set a mark at any time, also on an object that stops being replicated.
 */
class FPushMarks
{
public:
	/** From here on marks count; the object's number is given out. */
	static void Begin(const UObject* object);
	static void End(const FWeakObjectPtr& object);

	/** Marks of all members from this number on share one bit. */
	static constexpr int32 LastBit = 62;

	/** Any thread. */
	static bool IsAnySet(int32 slot);
	/** Takes the marks away and says which there were. */
	static uint64 Take(int32 slot);

	/** Who is told of new marks. Game thread. */
	static void SetOwner(int32 slot, FServedActor* owner);
	static FServedActor* GetOwner(int32 slot);
	/** Whose objects got marks since the last time, some more than once. Whoever is not wanted is told of again. Game thread. */
	static void ForEachNews(TFunctionRef<bool(FServedActor&)> takes);
};
