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
	/** What any thread wants done on the game thread. */
	class FGameThreadTasks
	{
	public:
		static FGameThreadTasks& Get()
		{
			// Never destroyed: threads may post while the process goes down.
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
					// Somebody else is between the two steps of posting before this one.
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
		/** Counts a task once it can be taken. */
		TAtomic<int32> NumTasks = 0;
	};

	/** Tells that a task is over, also when it never ran or threw. */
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

		/** First, and so destroyed after the function with all it holds. */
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
