#pragma once

#include "CoreTypes.h"
#include "Templates/Atomic.h"

/** Sleeping until a number changes: what pools, tasks and futures wait with. A sleeper may return early and looks again. */
namespace UE::Futex
{
	constexpr double Forever = -1.0;
	constexpr int32 Everybody = INT32_MAX;

	/** Sleeps while the word holds this value and nobody wakes it, for so many seconds at most. */
	void Wait(const TAtomic<int32>& word, int32 value, double seconds = Forever);
	/** Wakes so many of the threads that sleep on the word. */
	void Wake(const TAtomic<int32>& word, int32 threads = Everybody);
}
