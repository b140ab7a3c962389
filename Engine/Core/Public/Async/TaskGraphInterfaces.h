#pragma once

#include "Templates/Atomic.h"
#include "Templates/Function.h"
#include "Templates/SharedPointer.h"

/** Where a task wants to run. */
namespace ENamedThreads
{
	enum Type : int32
	{
		/** At the next pump of the game thread: never inside the call that posts the task. */
		GameThread,
		/** On a background thread, for as long as it likes. */
		AnyThread,
		AnyBackgroundThreadNormalTask = AnyThread,
	};
}

/** Tells whoever posted a task when it is through. */
class FGraphEvent
{
public:
	bool IsComplete() const { return Complete.Load(EMemoryOrder::Acquire); }
	/** Called by whatever runs the task: what the task did is visible to those who see the event complete. */
	void SetComplete() { Complete.Store(true, EMemoryOrder::Release); }

private:
	TAtomic<bool> Complete = false;
};
using FGraphEventRef = TSharedPtr<FGraphEvent>;

/** Names a task to a profiler. There is none here. */
struct TStatId
{
};

/** Posts a function as a task and gives its event. */
class FFunctionGraphTask
{
public:
	/** Tasks here have no prerequisites: they run in the order in which they were posted. */
	ENGINE_API static FGraphEventRef CreateAndDispatchWhenReady(TUniqueFunction<void()> function, TStatId statId = TStatId(),
		TYPE_OF_NULLPTR prerequisites = nullptr, ENamedThreads::Type desiredThread = ENamedThreads::AnyThread);
};

class FTaskGraphInterface
{
public:
	ENGINE_API static FTaskGraphInterface& Get();

	/** The threads that share parallel passes: at least 1. */
	ENGINE_API int32 GetNumWorkerThreads() const;
};

/**
 * Runs the tasks of the game thread that are queued now; what they post waits for the next turn. The engine calls this once a
 * frame, outside ticks and parallel passes.
 */
ENGINE_API void PumpGameThreadTasks();

/** Returns once no task of AnyThread waits or runs. The host calls this before the program exits, so that saves are finished. */
ENGINE_API void WaitForBackgroundTasks();
