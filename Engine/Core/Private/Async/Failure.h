#pragma once

#include <exception>

/** Throws an exception of another thread again in the next PumpGameThreadTasks. For tasks whose result no caller waits for. */
void RethrowAtPump(std::exception_ptr failure);
