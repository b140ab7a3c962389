#pragma once

#include "CoreTypes.h"

class FString;

/** Clocks. Tests may stop and set them; see Core/TestHooks.h. */
struct FPlatformTime
{
	/** Returns the time of a clock that never goes back, in seconds. Only differences between two calls are meaningful. */
	ENGINE_API static double Seconds();
	/** Returns the time of the clock of Seconds(), in cycles. */
	ENGINE_API static uint64 Cycles64();
	static constexpr double GetSecondsPerCycle64() { return 1e-9; }
	static double ToSeconds64(uint64 cycles) { return double(cycles) * GetSecondsPerCycle64(); }

	/** Current UTC date and time in steps of 100 ns since the year 1, like FDateTime. */
	ENGINE_API static int64 UtcTicks();
	/** Current date and time in the time zone of this computer, in steps of 100 ns. */
	ENGINE_API static int64 LocalTicks();
};
