#pragma once

#include "Templates/Function.h"

/**
 * Threads for tasks that take their time, apart from the workers of parallel passes.
 *
 * A task begins at once as long as threads may be added, otherwise when one of them is free, first come first served.
 * What a task throws reaches the game thread at its next pump.
 */
namespace BackgroundThreads
{
	void Post(TUniqueFunction<void()> task);

	/** Returns once no task waits or runs. */
	void WaitUntilIdle();
}
