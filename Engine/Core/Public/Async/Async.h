#pragma once

#include "Async/TaskGraphInterfaces.h"

/**
 * Runs a function later on the given thread. May be called from any thread.
 *
 * Game thread tasks run once a frame in the order of posting, never during a tick or a ParallelFor. Tasks that they post run
 * in the next frame. AnyThread tasks run on background threads and may take seconds.
 */
ENGINE_API void AsyncTask(ENamedThreads::Type thread, TUniqueFunction<void()> function);
