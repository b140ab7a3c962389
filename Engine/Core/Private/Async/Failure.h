#pragma once

#include <exception>

/** Makes the next PumpGameThreadTasks throw an exception that was caught on another thread. For tasks whose result no caller waits for. */
void RethrowAtPump(std::exception_ptr failure);
