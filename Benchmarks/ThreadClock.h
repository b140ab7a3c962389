#pragma once

#include <time.h>

/** Milliseconds that this thread has worked: others may share the processor. */
inline double GetThreadMilliseconds()
{
	timespec time;
	clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
	return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}
