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
	/** Queue of tasks that any thread posts to the game thread. */
	class FGameThreadTasks
	{
	public:
		static FGameThreadTasks& Get()
		{
			// Never destroyed, because other threads may still post while the process exits.
			static FGameThreadTasks& tasks = *new FGameThreadTasks;
			return tasks;
		}

		void Post(TUniqueFunction<void()>&& task)
		{
			Tasks.Enqueue(MoveTemp(task));
			++NumTasks;
		}

		void Pump()
		{
			for (int32 left = NumTasks; left > 0; --left)
			{
				TUniqueFunction<void()> task;
				while (!Tasks.Dequeue(task))
				{
					// Another thread has not finished posting an earlier task yet.
					std::this_thread::yield();
				}
				--NumTasks;
				if (GIsRunning)
				{
					task();
				}
			}
		}

	private:
		TQueue<TUniqueFunction<void()>, EQueueMode::Mpsc> Tasks;
		/** Number of queued tasks. A task is counted after it was enqueued. */
		TAtomic<int32> NumTasks = 0;
	};

	/** Task that completes its event when it is destroyed, even if the function threw or never ran. */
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

		/** First member, so that it is destroyed after the function and everything the function holds. */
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
