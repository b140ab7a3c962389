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

/**
 * Runs an FRunnable on its own thread. The code that creates this object has to delete it. The FRunnable must exist longer than this
 * object.
 */
class ENGINE_API FRunnableThread
{
public:
	/**
	 * Starts the thread. Returns after the runnable's Init has returned. Returns null if no thread could be created. If `stackSize` is 0,
	 * the system's default is used. If the system refuses the priority or the affinity, they are ignored.
	 */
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
