#pragma once

/** Marks the current thread as running the body of a ParallelFor. IsInGameThread() returns false on this thread while the object exists. */
class FParallelBodyScope
{
public:
	FParallelBodyScope();
	~FParallelBodyScope();
	FParallelBodyScope(const FParallelBodyScope&) = delete;
	FParallelBodyScope& operator=(const FParallelBodyScope&) = delete;

private:
	bool WasInGameThread;
};
