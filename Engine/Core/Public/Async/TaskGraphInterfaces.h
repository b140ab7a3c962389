#pragma once

#include "Templates/Atomic.h"
#include "Templates/Function.h"
#include "Templates/SharedPointer.h"

/** Threads on which a task can run. */
namespace ENamedThreads
{
	enum Type : int32
	{
		/** The game thread. The task runs in the next PumpGameThreadTasks, never during the call that posts it. */
		GameThread,
		/** Any background thread. The task may take long. */
		AnyThread,
		AnyBackgroundThreadNormalTask = AnyThread,
	};
}

/** Completion state of a posted task. */
class FGraphEvent
{
public:
	bool IsComplete() const { return Complete.Load(EMemoryOrder::Acquire); }
	/** Called by the thread that ran the task. Threads that see the completed event also see the task's data. */
	void SetComplete() { Complete.Store(true, EMemoryOrder::Release); }

private:
	TAtomic<bool> Complete = false;
};
using FGraphEventRef = TSharedPtr<FGraphEvent>;

/** Profiler name of a task. Not used, because there is no profiler. */
struct TStatId
{
};

/** Posts a function as a task and returns its event. */
class FFunctionGraphTask
{
public:
	/** Does not support prerequisites. Tasks for the game thread run in the order in which they were posted. */
	ENGINE_API static FGraphEventRef CreateAndDispatchWhenReady(TUniqueFunction<void()> function, TStatId statId = TStatId(),
		TYPE_OF_NULLPTR prerequisites = nullptr, ENamedThreads::Type desiredThread = ENamedThreads::AnyThread);
};

class FTaskGraphInterface
{
public:
	ENGINE_API static FTaskGraphInterface& Get();

	/** Returns the number of threads that run the items of a ParallelFor. At least 1. */
	ENGINE_API int32 GetNumWorkerThreads() const;
};

/** Runs the queued game thread tasks, but not tasks posted meanwhile. Called once a frame, never during a tick or a ParallelFor. */
ENGINE_API void PumpGameThreadTasks();

/** Waits until no AnyThread task is queued or running. Called before the program exits, so that saved games are written completely. */
ENGINE_API void WaitForBackgroundTasks();
