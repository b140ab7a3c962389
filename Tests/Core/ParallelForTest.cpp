#include "Async/ParallelFor.h"

#include "Async/Async.h"
#include "Core/TestHooks.h"
#include "FatalError.h"
#include "Misc/CoreGlobals.h"

#include <atomic>
#include <thread>
#include <vector>

namespace
{
	/** Runs each test with one, two and eight workers. The results must not depend on their number. */
	class FParallelFor : public testing::TestWithParam<int32>
	{
	protected:
		FParallelFor() { TestHooks::SetWorkerCount(GetParam()); }
		~FParallelFor() override { TestHooks::ResetAll(); }
	};

	/** Counts the calls for each item. Fails if a call comes from the game thread. */
	struct FCalls
	{
		explicit FCalls(int32 count) : Counts(count) {}

		void Note(int32 index)
		{
			WereElsewhere = WereElsewhere && !IsInGameThread();
			++Counts[index];
		}
		void ExpectEach(int32 times) const
		{
			for (size_t index = 0; index < Counts.size(); ++index)
			{
				ASSERT_EQ(Counts[index], times) << "item " << index << " of " << Counts.size();
			}
			EXPECT_TRUE(WereElsewhere);
		}

		std::vector<std::atomic<int32>> Counts;
		std::atomic<bool> WereElsewhere = true;
	};
}
INSTANTIATE_TEST_SUITE_P(Workers, FParallelFor, testing::Values(1, 2, 8));

TEST(WorkerPool, StopsBothSpinningAndSleepingWorkers)
{
	for (int32 round = 0; round < 3000; ++round)
	{
		TestHooks::SetWorkerCount(1 + round % 2);
		TAtomic<int32> sum = 0;
		ParallelFor(TEXT("Test"), 8, 1, [&](int32 index) { sum += index; });
		ASSERT_EQ(sum.Load(), 28);
		// Waits for a different time in each round, because workers look for new work for a while before they sleep.
		for (int32 wait = 0; wait < round % 100 * 50; ++wait)
		{
			__builtin_ia32_pause();
		}
	}
	TestHooks::ResetAll();
}

TEST_P(FParallelFor, CallsEachItemOnceAndNeverOnTheGameThread)
{
	for (const EParallelForFlags flags :
		{EParallelForFlags::None, EParallelForFlags::Unbalanced, EParallelForFlags::ForceSingleThread})
	{
		for (const int32 count : {0, 1, 7, 10'000})
		{
			for (const int32 minBatchSize : {1, 64, 100'000})
			{
				FCalls calls(count);
				ParallelFor(
					TEXT("Test"), count, minBatchSize, [&](int32 index) { calls.Note(index); }, flags);
				calls.ExpectEach(1);
				EXPECT_TRUE(IsInGameThread());
			}
		}
	}
}

TEST_P(FParallelFor, CanBeNestedAndCalledFromAnyThread)
{
	constexpr int32 count = 12;
	FCalls calls(count * count * count);
	const auto runAll = [&]
	{
		ParallelFor(count,
			[&](int32 x)
			{
				ParallelFor(count,
					[&](int32 y)
					{
						ParallelFor(
							count, [&](int32 z) { calls.Note((x * count + y) * count + z); }, EParallelForFlags::Unbalanced);
					});
			});
	};
	std::thread first(runAll);
	std::thread second(runAll);
	runAll();
	ParallelFor(
		1, [&](int32) { runAll(); }, EParallelForFlags::ForceSingleThread);
	first.join();
	second.join();
	calls.ExpectEach(4);
}

TEST_P(FParallelFor, PassesFailedChecksToTheCaller)
{
	const auto failInside = [](EParallelForFlags flags)
	{
		ParallelFor(
			100,
			[=](int32 x)
			{
				ParallelFor(
					100, [=](int32 y) { checkf(x + y != 99, TEXT("too much")); }, flags);
			},
			flags);
	};
	for (const EParallelForFlags flags : {EParallelForFlags::None, EParallelForFlags::ForceSingleThread})
	{
		EXPECT_FATAL(failInside(flags), "too much");
		EXPECT_TRUE(IsInGameThread());
	}
	FCalls calls(100);
	ParallelFor(100, [&](int32 index) { calls.Note(index); });
	calls.ExpectEach(1);
}

TEST_P(FParallelFor, IsNotHeldUpByLongItemsAndTasks)
{
	// A long background task must not occupy a worker of ParallelFor().
	std::atomic<bool> mayEnd = false;
	AsyncTask(ENamedThreads::AnyThread,
		[&mayEnd]
		{
			while (!mayEnd)
			{
				std::this_thread::yield();
			}
		});

	// One item waits for all others, so the items have to be distributed one by one.
	constexpr int32 count = 1000;
	std::atomic<int32> numDone = 0;
	ParallelFor(
		TEXT("Test"), count, 100,
		[&](int32 index)
		{
			while (index == 0 && GetParam() > 1 && numDone < count - 1)
			{
				std::this_thread::yield();
			}
			++numDone;
		},
		EParallelForFlags::Unbalanced);
	EXPECT_EQ(numDone, count);
	mayEnd = true;
	WaitForBackgroundTasks();
}
