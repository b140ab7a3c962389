#pragma once

#include "Async/TaskGraphInterfaces.h"

/**
 * Runs a function later on the thread it names. Any thread may post.
 *
 * Tasks of the game thread run in the order of posting, once a frame, outside ticks and parallel passes; what they post waits
 * for the next frame. Tasks of AnyThread have threads of their own and may take seconds without holding up anybody.
 */
ENGINE_API void AsyncTask(ENamedThreads::Type thread, TUniqueFunction<void()> function);
