#pragma once

#include <exception>

/** For what a thread has thrown when nobody waits for it: the game thread throws it at its next pump. */
void RethrowAtPump(std::exception_ptr failure);
