#pragma once

#include "Templates/Function.h"

/**
 * Threads for long tasks, separate from the workers of ParallelFor.
 *
 * If no thread is free, a new one is created, up to a limit. Beyond it, tasks wait in the order of posting. An exception of a
 * task is thrown again on the game thread, in the next PumpGameThreadTasks.
 */
namespace BackgroundThreads
{
	void Post(TUniqueFunction<void()> task);

	/** Returns when no task is queued or running. */
	void WaitUntilIdle();
}
