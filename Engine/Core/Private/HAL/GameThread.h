#pragma once

/** While it lives, the thread doesn't count as the game thread: it runs the bodies of a parallel pass. */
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
