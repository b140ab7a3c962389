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

/** Runs an FRunnable on a thread of its own. Whoever creates it waits for it and deletes it; the runnable outlives it. */
class ENGINE_API FRunnableThread
{
public:
	/**
	 * Returns once the runnable's Init has run on the new thread, and null when no thread could be made.
	 * A stack size of 0 is the system's own. A priority or affinity that the system refuses is passed over.
	 */
	static FRunnableThread* Create(FRunnable* runnable, const TCHAR* name, uint32 stackSize = 0,
		EThreadPriority priority = TPri_Normal, uint64 affinityMask = ~uint64(0));

	/** Stops the runnable and waits for it. */
	~FRunnableThread();
	FRunnableThread(const FRunnableThread&) = delete;
	FRunnableThread& operator=(const FRunnableThread&) = delete;

	/** Waits until Run and Exit are through. A check that failed on the thread is reported again here, in tests. */
	void WaitForCompletion();
	/** Asks the runnable to stop and, if told so, waits for it. */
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
