#pragma once

#include "Templates/Atomic.h"

/** Where a thread sleeps until another one has news for it. A trigger that nobody waits for is kept for the next who does. */
class ENGINE_API FEvent
{
public:
	/** Wakes one sleeper. */
	void Trigger();
	/** False when nobody triggered it in that time. A sleeper looks again for itself: the system may wake it early. */
	bool Wait(uint32 milliseconds);

private:
	TAtomic<int32> IsTriggered = 0;
};

/** Owns an event. */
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
