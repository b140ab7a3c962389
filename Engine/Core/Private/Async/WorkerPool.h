#pragma once

#include "Async/ParallelFor.h"
#include "Async/Sleepers.h"

#include <exception>
#include <thread>
#include <vector>

/**
 * The threads that share parallel passes.
 *
 * A pass stands in one of a fixed number of places, where idle workers find it. One counter hands out its batches, and it is
 * over when nobody is inside any more: no lock, no allocation. Whoever starts a pass takes batches too and, while others finish
 * the last ones, helps with the passes that those have started in turn. Only the game thread does nothing but wait.
 */
class FWorkerPool
{
public:
	static FWorkerPool& Get();

	/** Calls batch(body, begin, end) for all items, so many at a time. Throws what a batch has thrown. */
	void Run(int32 count, int32 batchSize, UE::ParallelFor::FBatch batch, void* body);

	int32 GetNumWorkers() const { return int32(Threads.size()); }
	/** Replaces all threads; 0 stands for one per core. No pass may run meanwhile. */
	void SetNumWorkers(int32 count);

private:
	struct alignas(PLATFORM_CACHE_LINE_SIZE) FPass
	{
		/** Bit 0: open, threads may come in. The rest: twice the number of threads inside. */
		TAtomic<int32> State = 0;
		TAtomic<bool> IsTaken = false;
		TAtomic<bool> IsOwnerAsleep = false;
		TAtomic<bool> HasFailed = false;

		// Written while nobody is inside.
		/** How many passes this one was started inside of. */
		int32 Depth;
		int32 Count;
		int32 BatchSize;
		int32 NumBatches;
		UE::ParallelFor::FBatch Batch;
		void* Body;

		std::exception_ptr Failure;

		alignas(PLATFORM_CACHE_LINE_SIZE) TAtomic<int32> NextBatch;
	};

	FWorkerPool();
	void RunWorker();

	FPass* TakePlace(bool isGameThread);
	void Open(FPass& pass, bool isGameThread);
	static bool IsOpen(const FPass& pass) { return (pass.State.Load(EMemoryOrder::Relaxed) & 1) != 0; }
	bool TryEnter(FPass& pass);
	void Leave(FPass& pass);
	/** Takes batches until none is left, or until the game thread wants something if the caller gives way to it. */
	void DoBatches(FPass& pass, bool givesWay);
	/** Does a part of some pass that is at least so deep. False when there is nothing to do. */
	bool Help(int32 minDepth);
	void WaitAsGameThread(FPass& pass);
	void WaitAndHelp(FPass& pass);

	/** The game thread has one pass at a time, in the first place; workers turn to it first. */
	FPass& GameThreadPass() { return Passes[0]; }

	static constexpr int32 MaxPasses = 64;
	FPass Passes[MaxPasses];
	/** Nobody needs to look for passes from here on. */
	TAtomic<int32> EndOfPlaces = 1;

	/** Workers without a pass. */
	FSleepers Idle;
	/** Threads whose own pass is in the hands of others, and who could help with passes inside it. */
	FSleepers Helpers;

	std::vector<std::thread> Threads;
	TAtomic<bool> IsStopping = false;
};
