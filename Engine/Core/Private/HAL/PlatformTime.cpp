#include "HAL/PlatformTime.h"

#include "Containers/String.h"
#include "Core/TestHooks.h"
#include "Templates/Atomic.h"

#include <time.h>

namespace
{
	constexpr int64 TicksPerSecond = 10'000'000;
	constexpr int64 UnixEpochTicks = 621'355'968'000'000'000;

	TAtomic<bool> AreClocksStopped = false;
	TAtomic<int64> StoppedUtcTicks;
	TAtomic<int64> StoppedCycles;

	int64 Nanoseconds(clockid_t clock)
	{
		timespec now;
		clock_gettime(clock, &now);
		return int64(now.tv_sec) * 1'000'000'000 + now.tv_nsec;
	}

	tm LocalTime(int64 utcTicks)
	{
		const time_t unixSeconds = (utcTicks - UnixEpochTicks) / TicksPerSecond;
		tm local;
		localtime_r(&unixSeconds, &local);
		return local;
	}
}

uint64 FPlatformTime::Cycles64()
{
	return AreClocksStopped ? StoppedCycles.Load() : Nanoseconds(CLOCK_MONOTONIC);
}

double FPlatformTime::Seconds()
{
	return ToSeconds64(Cycles64());
}

int64 FPlatformTime::UtcTicks()
{
	return AreClocksStopped ? StoppedUtcTicks.Load() : UnixEpochTicks + Nanoseconds(CLOCK_REALTIME) / 100;
}

int64 FPlatformTime::LocalTicks()
{
	const int64 utc = UtcTicks();
	return utc + LocalTime(utc).tm_gmtoff * TicksPerSecond;
}

void TestHooks::StopClocks(int64 utcTicks)
{
	StoppedCycles = FPlatformTime::Cycles64();
	StoppedUtcTicks = utcTicks;
	AreClocksStopped = true;
}

void TestHooks::AdvanceClocks(double seconds)
{
	check(AreClocksStopped);
	StoppedCycles += int64(seconds / FPlatformTime::GetSecondsPerCycle64());
	StoppedUtcTicks += int64(seconds * TicksPerSecond);
}

void TestHooks::RestartClocks()
{
	AreClocksStopped = false;
}
