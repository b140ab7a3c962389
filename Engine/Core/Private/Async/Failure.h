#pragma once

#include <exception>

/**
 * Makes the next PumpGameThreadTasks throw `failure`, an exception that was caught on another thread. Used if no caller waits for the
 * result of the failed task.
 */
void RethrowAtPump(std::exception_ptr failure);
