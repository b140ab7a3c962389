#pragma once

#include "CoreTypes.h"

class FString;

/** The clocks. Tests may set them: see Core/TestHooks.h. */
struct FPlatformTime
{
	/** Seconds on a clock that never goes back; only differences mean something. */
	ENGINE_API static double Seconds();
	/** The same clock in small whole steps. */
	ENGINE_API static uint64 Cycles64();
	static constexpr double GetSecondsPerCycle64() { return 1e-9; }
	static double ToSeconds64(uint64 cycles) { return double(cycles) * GetSecondsPerCycle64(); }

	/** The date and time of the day in steps of 100 ns since the year 1: what FDateTime counts. */
	ENGINE_API static int64 UtcTicks();
	/** The same in the time zone of this machine. */
	ENGINE_API static int64 LocalTicks();
};
