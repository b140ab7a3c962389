#include "Async/BackgroundThreads.h"

#include "Async/Failure.h"
#include "HAL/PlatformMisc.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include <pthread.h>

namespace
{
	class FBackgroundThreads
	{
	public:
		static FBackgroundThreads& Get()
		{
			// Never destroyed, because the threads use this object until the process ends.
			static FBackgroundThreads& threads = *new FBackgroundThreads;
			return threads;
		}

		void Post(TUniqueFunction<void()>&& task)
		{
			std::lock_guard lock(Mutex);
			Tasks.push_back(MoveTemp(task));
			if (int32(Tasks.size()) > NumFree && NumThreads < MaxThreads)
			{
				++NumThreads;
				++NumFree;
				std::thread(&FBackgroundThreads::RunThread, this).detach();
			}
			TaskPosted.notify_one();
		}

		void WaitUntilIdle()
		{
			std::unique_lock lock(Mutex);
			TaskDone.wait(lock, [this] { return Tasks.empty() && NumFree == NumThreads; });
		}

	private:
		void RunThread()
		{
			pthread_setname_np(pthread_self(), "Background");
			std::unique_lock lock(Mutex);
			while (true)
			{
				TaskPosted.wait(lock, [this] { return !Tasks.empty(); });
				TUniqueFunction<void()> task = MoveTemp(Tasks.front());
				Tasks.pop_front();
				--NumFree;
				lock.unlock();
				Run(task);
				task = nullptr;
				lock.lock();
				++NumFree;
				TaskDone.notify_all();
			}
		}

		static void Run(TUniqueFunction<void()>& task)
		{
			try
			{
				task();
			}
			catch (...)
			{
				RethrowAtPump(std::current_exception());
			}
		}

		/** Two threads even with a single core, so that one long task does not block all others. */
		const int32 MaxThreads = FPlatformMisc::NumberOfCores() + 1;

		std::mutex Mutex;
		std::condition_variable TaskPosted;
		std::condition_variable TaskDone;
		std::deque<TUniqueFunction<void()>> Tasks;
		int32 NumThreads = 0;
		int32 NumFree = 0;
	};
}

void BackgroundThreads::Post(TUniqueFunction<void()> task)
{
	FBackgroundThreads::Get().Post(MoveTemp(task));
}

void BackgroundThreads::WaitUntilIdle()
{
	FBackgroundThreads::Get().WaitUntilIdle();
}
