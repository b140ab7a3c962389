#pragma once

#include "CoreTypes.h"
#include "Templates/Atomic.h"

/** Lets threads sleep until a number changes. Wait may return early, so callers have to check their condition again. */
namespace UE::Futex
{
	constexpr double Forever = -1.0;
	constexpr int32 Everybody = INT32_MAX;

	/** Sleeps for at most `seconds` while `word` equals `value` and no thread calls Wake. */
	void Wait(const TAtomic<int32>& word, int32 value, double seconds = Forever);
	/** Wakes at most `threads` of the threads that sleep on `word`. */
	void Wake(const TAtomic<int32>& word, int32 threads = Everybody);
}
