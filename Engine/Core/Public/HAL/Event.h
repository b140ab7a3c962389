#pragma once

#include "Templates/Atomic.h"

/**
 * Lets a thread sleep until another thread triggers the event. If no thread is waiting when the event is triggered, the next call of Wait
 * returns immediately.
 */
class ENGINE_API FEvent
{
public:
	/** Wakes one waiting thread. */
	void Trigger();
	/** Returns false on timeout. May also return false early, so callers have to check their condition again. */
	bool Wait(uint32 milliseconds);

private:
	TAtomic<int32> IsTriggered = 0;
};

class FEventRef
{
public:
	FEventRef() = default;
	FEventRef(const FEventRef&) = delete;
	FEventRef& operator=(const FEventRef&) = delete;

	FEvent* operator->() { return &Event; }

private:
	FEvent Event;
};
