#pragma once

#include "HAL/Futex.h"

/**
 * Threads that sleep until there may be something new.
 *
 * A thread asks for the turn, then looks for work, then sleeps for that turn: whatever comes up in between keeps it awake.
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

	/** Costs a system call only when somebody sleeps. */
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
