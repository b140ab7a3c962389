#include "HAL/RunnableThread.h"

#include "Async/Failure.h"
#include "Containers/StringConv.h"
#include "HAL/Futex.h"
#include "HAL/PlatformTLS.h"
#include "HAL/Runnable.h"

#include <exception>

#include <pthread.h>
#include <sched.h>
#include <sys/resource.h>

FRunnable::~FRunnable() = default;

namespace
{
	void ApplyPriority(EThreadPriority priority, uint32 threadId)
	{
		// On Linux, each thread has its own niceness. Only privileged users may set it below 0.
		int niceness = 0;
		switch (priority)
		{
		case TPri_TimeCritical:
			niceness = -15;
			break;
		case TPri_Highest:
			niceness = -10;
			break;
		case TPri_AboveNormal:
			niceness = -5;
			break;
		case TPri_Normal:
			return;
		case TPri_SlightlyBelowNormal:
			niceness = 5;
			break;
		case TPri_BelowNormal:
			niceness = 10;
			break;
		case TPri_Lowest:
			niceness = 19;
			break;
		}
		setpriority(PRIO_PROCESS, threadId, niceness);
	}

	void ApplyAffinity(uint64 mask)
	{
		if (mask != ~uint64(0))
		{
			cpu_set_t cores;
			CPU_ZERO(&cores);
			for (int32 core = 0; core < 64; ++core)
			{
				if (mask >> core & 1)
				{
					CPU_SET(core, &cores);
				}
			}
			pthread_setaffinity_np(pthread_self(), sizeof(cores), &cores);
		}
	}
}

struct FRunnableThread::FNative
{
	pthread_t Thread;
	bool IsJoined = false;
	/** 1 after the runnable's Init has returned. */
	TAtomic<int32> IsInitialised = 0;
	/** Exception that ended the thread. May be read only after the thread was joined. */
	std::exception_ptr Failure;
};

FRunnableThread::FRunnableThread(FRunnable* runnable, const TCHAR* name, EThreadPriority priority, uint64 affinityMask)
	: Runnable(runnable), Name(name), Priority(priority), AffinityMask(affinityMask), Native(MakeUnique<FNative>())
{
}

FRunnableThread* FRunnableThread::Create(
	FRunnable* runnable, const TCHAR* name, uint32 stackSize, EThreadPriority priority, uint64 affinityMask)
{
	TUniquePtr<FRunnableThread> thread(new FRunnableThread(runnable, name, priority, affinityMask));
	FNative& native = *thread->Native;

	pthread_attr_t attributes;
	pthread_attr_init(&attributes);
	if (stackSize > 0)
	{
		pthread_attr_setstacksize(&attributes, stackSize);
	}
	const int error = pthread_create(
		&native.Thread, &attributes,
		[](void* self) -> void*
		{
			static_cast<FRunnableThread*>(self)->Run();
			return nullptr;
		},
		thread.Get());
	pthread_attr_destroy(&attributes);
	if (error != 0)
	{
		native.IsJoined = true;
		return nullptr;
	}

	while (native.IsInitialised == 0)
	{
		UE::Futex::Wait(native.IsInitialised, 0);
	}
	return thread.Release();
}

FRunnableThread::~FRunnableThread()
{
	if (!Native->IsJoined)
	{
		Runnable->Stop();
		Join();
	}
	if (Native->Failure)
	{
		RethrowAtPump(Native->Failure);
	}
}

void FRunnableThread::Run()
{
	ThreadId = FPlatformTLS::GetCurrentThreadId();
	pthread_setname_np(pthread_self(), TCHAR_TO_UTF8(*Name.Left(15)));
	ApplyPriority(Priority, ThreadId);
	ApplyAffinity(AffinityMask);

	const auto tellInitialised = [this]
	{
		Native->IsInitialised = 1;
		UE::Futex::Wake(Native->IsInitialised);
	};
	try
	{
		const bool shouldRun = Runnable->Init();
		tellInitialised();
		if (shouldRun)
		{
			Runnable->Run();
			Runnable->Exit();
		}
	}
	catch (...)
	{
		Native->Failure = std::current_exception();
		tellInitialised();
	}
}

void FRunnableThread::Join()
{
	if (!Native->IsJoined)
	{
		pthread_join(Native->Thread, nullptr);
		Native->IsJoined = true;
	}
}

void FRunnableThread::WaitForCompletion()
{
	Join();
	if (Native->Failure)
	{
		std::exception_ptr failure;
		Swap(failure, Native->Failure);
		std::rethrow_exception(failure);
	}
}

void FRunnableThread::Kill(bool shouldWait)
{
	Runnable->Stop();
	if (shouldWait)
	{
		WaitForCompletion();
	}
}
