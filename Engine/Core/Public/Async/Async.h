#pragma once

#include "Async/TaskGraphInterfaces.h"

/**
 * Runs a function later on the given kind of thread. Any thread may call this.
 *
 * Functions for the game thread run once a frame, in the order in which they were posted. They never run during a tick or a ParallelFor. If
 * such a function posts another one, the new function runs in the next frame. Functions for AnyThread run on background threads and may
 * take seconds.
 */
ENGINE_API void AsyncTask(ENamedThreads::Type thread, TUniqueFunction<void()> function);
