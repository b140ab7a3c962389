#pragma once

#include "HAL/Futex.h"

/**
 * Threads that sleep until there may be new work.
 *
 * Turn is a counter that each call of Wake increments. A thread calls GetTurn, looks for work, and then passes this value to Sleep. If Wake
 * was called since GetTurn, Sleep returns immediately, so that the thread misses no work.
 */
class alignas(PLATFORM_CACHE_LINE_SIZE) FSleepers
{
public:
	int32 GetTurn() const { return Turn.Load(); }

	void Sleep(int32 turn)
	{
		++NumAsleep;
		UE::Futex::Wait(Turn, turn);
		--NumAsleep;
	}

	/** Wakes at most `threads` threads. Makes a system call only if a thread sleeps. */
	void Wake(int32 threads = UE::Futex::Everybody)
	{
		++Turn;
		if (NumAsleep.Load() > 0)
		{
			UE::Futex::Wake(Turn, threads);
		}
	}

private:
	TAtomic<int32> Turn = 0;
	TAtomic<int32> NumAsleep = 0;
};
