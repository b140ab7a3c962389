#pragma once

/** While this object lives, IsInGameThread() is false on its thread, because the thread runs the body of a ParallelFor. */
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
