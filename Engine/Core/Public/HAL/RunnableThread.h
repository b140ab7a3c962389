#pragma once

#include "Containers/String.h"
#include "Templates/UniquePtr.h"

class FRunnable;

enum EThreadPriority
{
	TPri_Normal,
	TPri_AboveNormal,
	TPri_BelowNormal,
	TPri_Highest,
	TPri_Lowest,
	TPri_SlightlyBelowNormal,
	TPri_TimeCritical,
};

/** Runs an FRunnable on its own thread. The creator deletes this object. The FRunnable must outlive it. */
class ENGINE_API FRunnableThread
{
public:
	/** Starts the thread and waits for the runnable's Init. Returns null on failure. A `stackSize` of 0 means the system's default. */
	static FRunnableThread* Create(FRunnable* runnable, const TCHAR* name, uint32 stackSize = 0,
		EThreadPriority priority = TPri_Normal, uint64 affinityMask = ~uint64(0));

	/** Stops the runnable and waits until the thread has ended. */
	~FRunnableThread();
	FRunnableThread(const FRunnableThread&) = delete;
	FRunnableThread& operator=(const FRunnableThread&) = delete;

	/** Waits until Run and Exit have returned. If the runnable threw an exception, this function throws the exception again. */
	void WaitForCompletion();
	/** Asks the runnable to stop. With `shouldWait`, waits until the thread has ended. */
	void Kill(bool shouldWait = true);

private:
	FRunnableThread(FRunnable* runnable, const TCHAR* name, EThreadPriority priority, uint64 affinityMask);
	void Run();
	void Join();

	FRunnable* Runnable;
	FString Name;
	EThreadPriority Priority;
	uint64 AffinityMask;
	uint32 ThreadId = 0;

	struct FNative;
	TUniquePtr<FNative> Native;
};
