#pragma once

#include <time.h>

/** Returns the processor time of this thread in ms. Other threads and processes do not distort it. */
inline double GetThreadMilliseconds()
{
	timespec time;
	clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
	return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}
