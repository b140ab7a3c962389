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

/** Runs an FRunnable on its own thread. The creator has to delete this object, and the runnable must outlive it. */
class ENGINE_API FRunnableThread
{
public:
	/**
	 * Starts the thread and returns after the runnable's Init. Returns null if no thread could be created. A stack size of 0
	 * means the default of the system. A priority or affinity that the system refuses is ignored.
	 */
	static FRunnableThread* Create(FRunnable* runnable, const TCHAR* name, uint32 stackSize = 0,
		EThreadPriority priority = TPri_Normal, uint64 affinityMask = ~uint64(0));

	/** Stops the runnable and waits for it. */
	~FRunnableThread();
	FRunnableThread(const FRunnableThread&) = delete;
	FRunnableThread& operator=(const FRunnableThread&) = delete;

	/** Waits until Run and Exit have returned. In tests, a check that failed on the thread is reported again here. */
	void WaitForCompletion();
	/** Asks the runnable to stop. Waits for it if `shouldWait` is true. */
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
