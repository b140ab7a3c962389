#include "Async/Future.h"

#include "HAL/Futex.h"
#include "Misc/ScopeLock.h"

#include <chrono>

void FFutureState::Wait() const
{
	while (!IsComplete())
	{
		UE::Futex::Wait(Completed, 0);
	}
}

bool FFutureState::WaitFor(double seconds) const
{
	// Uses std::chrono, because tests may stop the clock of FPlatformTime.
	using FClock = std::chrono::steady_clock;
	const FClock::time_point end =
		FClock::now() + std::chrono::duration_cast<FClock::duration>(std::chrono::duration<double>(seconds));
	for (double left = seconds; !IsComplete() && left > 0.0; left = std::chrono::duration<double>(end - FClock::now()).count())
	{
		UE::Futex::Wait(Completed, 0, left);
	}
	return IsComplete();
}

void FFutureState::OnComplete(TUniqueFunction<void()> function)
{
	{
		FScopeLock lock(&Section);
		if (!IsComplete())
		{
			check(!Continuation);
			Continuation = MoveTemp(function);
			return;
		}
	}
	function();
}

void FFutureState::Complete()
{
	TUniqueFunction<void()> continuation;
	{
		FScopeLock lock(&Section);
		Completed.Store(1, EMemoryOrder::Release);
		continuation = MoveTemp(Continuation);
	}
	UE::Futex::Wake(Completed);
	if (continuation)
	{
		continuation();
	}
}
