#include "Async/TaskGraphInterfaces.h"

#include "Async/Async.h"
#include "Async/BackgroundThreads.h"
#include "Async/Failure.h"
#include "Async/WorkerPool.h"
#include "Containers/Queue.h"
#include "Misc/AssertionMacros.h"
#include "Misc/CoreGlobals.h"

namespace
{
	/** Queue of tasks for the game thread. Any thread can add tasks. */
	class FGameThreadTasks
	{
	public:
		static FGameThreadTasks& Get()
		{
			// Never destroyed, because other threads may still add tasks while the process exits.
			static FGameThreadTasks& tasks = *new FGameThreadTasks;
			return tasks;
		}

		void Post(TUniqueFunction<void()>&& task)
		{
			check(task);
			Tasks.Enqueue(MoveTemp(task));
		}

		void Pump()
		{
			// An empty task marks the end of those that were posted before this call. If one of them throws an exception, the next call
			// finds two marks.
			++NumMarks;
			Tasks.Enqueue(TUniqueFunction<void()>());
			while (NumMarks > 0)
			{
				TUniqueFunction<void()> task;
				while (!Tasks.Dequeue(task))
				{
					// Another thread has begun to add a task, but has not finished yet.
					std::this_thread::yield();
				}
				if (!task)
				{
					--NumMarks;
				}
				else if (GIsRunning)
				{
					task();
				}
			}
		}

	private:
		TQueue<TUniqueFunction<void()>, EQueueMode::Mpsc> Tasks;
		/** Number of marks in the queue. Only the game thread uses it. */
		int32 NumMarks = 0;
	};

	/** Task that marks its event as complete when it is destroyed, even if the function has thrown or never run. */
	struct FTaskWithEvent
	{
		struct FCompletion
		{
			FCompletion(FGraphEventRef event) : Event(MoveTemp(event)) {}
			FCompletion(FCompletion&&) = default;
			~FCompletion()
			{
				if (Event.IsValid())
				{
					Event->SetComplete();
				}
			}

			FGraphEventRef Event;
		};

		void operator()() { Function(); }

		/** Has to be the first member, so that it is destroyed after the function and all objects that the function owns. */
		FCompletion Completion;
		TUniqueFunction<void()> Function;
	};
}

void AsyncTask(ENamedThreads::Type thread, TUniqueFunction<void()> function)
{
	if (thread == ENamedThreads::GameThread)
	{
		FGameThreadTasks::Get().Post(MoveTemp(function));
	}
	else
	{
		BackgroundThreads::Post(MoveTemp(function));
	}
}

void RethrowAtPump(std::exception_ptr failure)
{
	AsyncTask(ENamedThreads::GameThread, [failure = MoveTemp(failure)] { std::rethrow_exception(failure); });
}

FGraphEventRef FFunctionGraphTask::CreateAndDispatchWhenReady(
	TUniqueFunction<void()> function, TStatId statId, TYPE_OF_NULLPTR prerequisites, ENamedThreads::Type desiredThread)
{
	FGraphEventRef event = MakeShared<FGraphEvent>();
	AsyncTask(desiredThread, FTaskWithEvent{event, MoveTemp(function)});
	return event;
}

FTaskGraphInterface& FTaskGraphInterface::Get()
{
	static FTaskGraphInterface graph;
	return graph;
}

int32 FTaskGraphInterface::GetNumWorkerThreads() const
{
	return FWorkerPool::Get().GetNumWorkers();
}

void PumpGameThreadTasks()
{
	check(IsInGameThread());
	GLog->FlushThreadedLogs();
	FGameThreadTasks::Get().Pump();
}

void WaitForBackgroundTasks()
{
	BackgroundThreads::WaitUntilIdle();
}
