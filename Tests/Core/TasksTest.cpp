#include "Async/Async.h"

#include "Async/AsyncWork.h"
#include "Async/Future.h"
#include "Async/ParallelFor.h"
#include "Core/TestHooks.h"
#include "FatalError.h"
#include "HAL/Runnable.h"
#include "HAL/RunnableThread.h"
#include "Misc/CoreGlobals.h"

#include <string>
#include <thread>

namespace
{
	class FTasks : public testing::Test
	{
	protected:
		~FTasks() override { TestHooks::ResetAll(); }

		void Post(char letter)
		{
			AsyncTask(ENamedThreads::GameThread, [this, letter] { Done += letter; });
		}

		std::string Done;
	};
}

TEST_F(FTasks, OfTheGameThreadRunInOrderWhenPumped)
{
	Post('a');
	AsyncTask(ENamedThreads::GameThread,
		[this]
		{
			Done += 'b';
			Post('d');
		});
	// Neither a call from another thread nor a wait for ParallelFor() runs posted functions.
	ParallelFor(8, [this](int32 index) { index == 5 ? Post('c') : void(); });
	EXPECT_EQ(Done, "");

	PumpGameThreadTasks();
	EXPECT_EQ(Done, "abc");
	PumpGameThreadTasks();
	EXPECT_EQ(Done, "abcd");
}

TEST_F(FTasks, RunInTheOrderInWhichEachThreadPostedThem)
{
	constexpr int32 numThreads = 4;
	constexpr int32 numTasks = 500;
	int32 next[numThreads] = {};
	std::atomic<int32> numPosting = numThreads;
	std::vector<std::thread> threads;
	for (int32& expected : next)
	{
		threads.emplace_back(
			[&]
			{
				for (int32 index = 0; index < numTasks; ++index)
				{
					AsyncTask(ENamedThreads::GameThread, [&expected, index] { EXPECT_EQ(expected++, index); });
				}
				--numPosting;
			});
	}
	int32 numDone = 0;
	for (int32 numPumps = 1; numPosting > 0; ++numPumps)
	{
		AsyncTask(ENamedThreads::GameThread, [&numDone] { ++numDone; });
		PumpGameThreadTasks();
		EXPECT_EQ(numDone, numPumps) << "a task waits for a later pump";
	}
	PumpGameThreadTasks();
	for (int32 index = 0; index < numThreads; ++index)
	{
		threads[index].join();
		EXPECT_EQ(next[index], numTasks);
	}
}

TEST_F(FTasks, AreDroppedOnceTheProgramExits)
{
	const TSharedRef<int32> owned = MakeShared<int32>(1);
	const FGraphEventRef event = FFunctionGraphTask::CreateAndDispatchWhenReady(
		[this, owned] { Done += 'a'; }, TStatId(), nullptr, ENamedThreads::GameThread);
	EXPECT_FALSE(event->IsComplete());
	GIsRunning = false;
	PumpGameThreadTasks();
	EXPECT_EQ(Done, "");
	// Waiting code continues, and the captured values are released.
	EXPECT_TRUE(event->IsComplete());
	EXPECT_EQ(owned.GetSharedReferenceCount(), 1);
}

TEST_F(FTasks, PassFailedChecksToTheGameThread)
{
	AsyncTask(ENamedThreads::GameThread, [] { checkNoEntry(); });
	Post('a');
	EXPECT_FATAL(PumpGameThreadTasks(), "never be called");
	PumpGameThreadTasks();
	EXPECT_EQ(Done, "a");

	AsyncTask(ENamedThreads::AnyThread, [] { unimplemented(); });
	WaitForBackgroundTasks();
	EXPECT_FATAL(PumpGameThreadTasks(), "Unimplemented");
}

namespace
{
	struct FAddition : FNonAbandonableTask
	{
		FAddition(int32 a, int32 b) : A(a), B(b) {}
		void DoWork()
		{
			EXPECT_FALSE(IsInGameThread() && A > 0);
			check(B != 0);
			Sum = A + B;
		}

		int32 A;
		int32 B;
		int32 Sum = 0;
	};
}

TEST_F(FTasks, ReturnResultsAndCanBeCanceled)
{
	FAsyncTask<FAddition> task(1, 2);
	task.StartBackgroundTask();
	task.EnsureCompletion(false);
	EXPECT_TRUE(task.IsDone());
	EXPECT_EQ(task.GetTask().Sum, 3);
	EXPECT_FALSE(task.Cancel());

	task.GetTask().B = 0;
	task.StartBackgroundTask();
	EXPECT_FATAL(task.EnsureCompletion(false), "B != 0");

	// A canceled task never runs, and may be deleted at once.
	std::atomic<bool> mayEnd = false;
	for (int32 index = 0; index < 100; ++index)
	{
		AsyncTask(ENamedThreads::AnyThread, [&] { mayEnd.wait(false); });
	}
	{
		FAsyncTask<FAddition> cancelled(1, 0);
		cancelled.StartBackgroundTask();
		EXPECT_FALSE(cancelled.IsDone());
		EXPECT_TRUE(cancelled.Cancel());

		FAsyncTask<FAddition> doneHere(0, 5);
		doneHere.StartBackgroundTask();
		doneHere.EnsureCompletion();
		EXPECT_EQ(doneHere.GetTask().Sum, 5);
	}
	mayEnd = true;
	mayEnd.notify_all();
	WaitForBackgroundTasks();
}

TEST_F(FTasks, FulfilPromises)
{
	std::string heard;
	{
		TPromise<std::string> promise;
		TFuture<std::string> future = promise.GetFuture();
		EXPECT_FALSE(future.WaitFor(0.0));
		std::thread supplier([&promise] { promise.SetValue("value"); });
		EXPECT_EQ(future.Get(), "value");
		supplier.join();
		EXPECT_FATAL(promise.SetValue("again"), "IsComplete()");
		future.Next([&heard](std::string value) { heard += value + " at once;"; });
		EXPECT_FALSE(future.IsValid());
	}
	TPromise<std::string> later;
	later.GetFuture().Next([&heard](std::string value) { heard += value + " later"; });
	later.SetValue("value");
	EXPECT_EQ(heard, "value at once;value later");

	TFuture<std::string> dropped = TPromise<std::string>().GetFuture();
	EXPECT_TRUE(dropped.IsReady());
	EXPECT_FATAL(dropped.Get(), "Value.IsSet()");
}

namespace
{
	struct FCounting : FRunnable
	{
		bool Init() override
		{
			EXPECT_FALSE(IsInGameThread());
			StopCount = 0;
			Calls += "Init ";
			return ShouldRun;
		}
		uint32 Run() override
		{
			while (StopCount == 0)
			{
				std::this_thread::yield();
			}
			check(!ShouldFail);
			Calls += "Run ";
			return 0;
		}
		void Stop() override { ++StopCount; }
		void Exit() override { Calls += "Exit "; }

		std::atomic<int32> StopCount = 7;
		std::string Calls;
		bool ShouldRun = true;
		bool ShouldFail = false;
	};
}

TEST_F(FTasks, RunnableThreadsCallInitRunAndExit)
{
	const struct
	{
		bool ShouldRun;
		bool ShouldFail;
		const char* Calls;
	} cases[] = {{true, false, "Init Run Exit "}, {false, false, "Init "}, {true, true, "Init "}};
	for (const auto& [shouldRun, shouldFail, calls] : cases)
	{
		FCounting runnable;
		runnable.ShouldRun = shouldRun;
		runnable.ShouldFail = shouldFail;
		TUniquePtr<FRunnableThread> thread(
			FRunnableThread::Create(&runnable, TEXT("A thread with quite a long name"), 0, TPri_Lowest));
		// Init() has run, so a Stop() from now on is not lost.
		EXPECT_EQ(runnable.StopCount, 0);
		if (shouldFail)
		{
			EXPECT_FATAL(thread->Kill(), "ShouldFail");
		}
		else
		{
			thread->Kill();
		}
		EXPECT_EQ(runnable.Calls, calls);
	}

	// PumpGameThreadTasks() reports failures of threads that nobody waits for.
	FCounting runnable;
	runnable.ShouldFail = true;
	delete FRunnableThread::Create(&runnable, TEXT("Failing"));
	EXPECT_FATAL(PumpGameThreadTasks(), "ShouldFail");
}
