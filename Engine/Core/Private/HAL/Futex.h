#pragma once

#include "CoreTypes.h"
#include "Templates/Atomic.h"

/** Functions with which threads sleep until a number changes. Wait may return too early, so callers have to check their condition again. */
namespace UE::Futex
{
	constexpr double Forever = -1.0;
	constexpr int32 Everybody = INT32_MAX;

	/** Sleeps until a thread calls Wake, for at most `seconds`. Returns immediately if `word` does not equal `value`. */
	void Wait(const TAtomic<int32>& word, int32 value, double seconds = Forever);
	/** Wakes at most `threads` of the threads that sleep on `word`. */
	void Wake(const TAtomic<int32>& word, int32 threads = Everybody);
}
