// Parallel loops, compared with threads that wait on a condition variable; with empty work, and on one or all workers.

#include "Async/ParallelFor.h"
#include "Core/TestHooks.h"
#include "HAL/PlatformMisc.h"

#include <benchmark/benchmark.h>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

namespace
{
	constexpr int32 EmptyItems = 64;

	void EmptyPass(benchmark::State& state)
	{
		TestHooks::SetWorkerCount(0);
		for (auto _ : state)
		{
			ParallelFor(EmptyItems, [](int32 index) { benchmark::DoNotOptimize(index); });
		}
	}

	/** One thread per core. Each processes its share of the items. */
	class FPlainThreads
	{
	public:
		FPlainThreads()
		{
			const int32 count = FPlatformMisc::NumberOfCores();
			for (int32 thread = 0; thread < count; ++thread)
			{
				Threads.emplace_back([=, this] { Run(EmptyItems * thread / count, EmptyItems * (thread + 1) / count); });
			}
		}
		~FPlainThreads()
		{
			{
				std::lock_guard lock(Mutex);
				Turn = Stop;
			}
			Start.notify_all();
			for (std::thread& thread : Threads)
			{
				thread.join();
			}
		}

		void Pass()
		{
			std::unique_lock lock(Mutex);
			NumBusy = Threads.size();
			++Turn;
			Start.notify_all();
			End.wait(lock, [this] { return NumBusy == 0; });
		}

	private:
		static constexpr int64 Stop = -1;

		void Run(int32 begin, int32 end)
		{
			int64 turn = 0;
			std::unique_lock lock(Mutex);
			while (true)
			{
				Start.wait(lock, [&] { return Turn != turn; });
				turn = Turn;
				if (turn == Stop)
				{
					return;
				}
				lock.unlock();
				for (int32 index = begin; index < end; ++index)
				{
					benchmark::DoNotOptimize(index);
				}
				lock.lock();
				if (--NumBusy == 0)
				{
					End.notify_one();
				}
			}
		}

		std::mutex Mutex;
		std::condition_variable Start;
		std::condition_variable End;
		int64 Turn = 0;
		size_t NumBusy = 0;
		std::vector<std::thread> Threads;
	};

	void EmptyPassByHand(benchmark::State& state)
	{
		FPlainThreads threads;
		for (auto _ : state)
		{
			threads.Pass();
		}
	}

	/** Items that take a few microseconds each, as when buildings tick in groups. */
	void Work(benchmark::State& state)
	{
		TestHooks::SetWorkerCount(int32(state.range(0)));
		std::vector<double> results(2000);
		for (auto _ : state)
		{
			ParallelFor(int32(results.size()),
				[&](int32 index)
				{
					double value = index;
					for (int32 step = 0; step < 2000; ++step)
					{
						value = value * 0.999 + step;
					}
					results[index] = value;
				});
		}
		TestHooks::SetWorkerCount(0);
	}
}

BENCHMARK(EmptyPass)->UseRealTime();
BENCHMARK(EmptyPassByHand)->UseRealTime();
BENCHMARK(Work)->ArgName("workers")->Arg(1)->Arg(8)->UseRealTime()->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
