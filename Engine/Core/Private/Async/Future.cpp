#include "Async/Future.h"

#include "HAL/Futex.h"
#include "HAL/PlatformTime.h"
#include "Misc/ScopeLock.h"

void FFutureState::Wait() const
{
	while (!IsComplete())
	{
		UE::Futex::Wait(Completed, 0);
	}
}

bool FFutureState::WaitFor(double seconds) const
{
	const double end = FPlatformTime::Seconds() + seconds;
	for (double left = seconds; !IsComplete() && left > 0.0; left = end - FPlatformTime::Seconds())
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
