#pragma once

#include "Templates/Function.h"

/**
 * Threads for long tasks, separate from the worker threads of ParallelFor.
 *
 * If no thread is free, a new thread is created, up to a limit. If the limit is reached, tasks wait and run in the order in which they were
 * posted. If a task throws an exception, the next PumpGameThreadTasks throws it again on the game thread.
 */
namespace BackgroundThreads
{
	void Post(TUniqueFunction<void()> task);

	/** Returns when no task is queued or running. */
	void WaitUntilIdle();
}
