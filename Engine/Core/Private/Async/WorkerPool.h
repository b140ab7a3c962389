#pragma once

#include "Async/ParallelFor.h"
#include "Async/Sleepers.h"

#include <exception>
#include <thread>
#include <vector>

/**
 * Worker threads of ParallelFor. In the code, each call of ParallelFor is a pass. Its items are divided into batches.
 *
 * A pass occupies one of a fixed number of slots, in which idle workers find it. An atomic counter determines the next batch for each
 * thread. The pass is over when all batches are done and no thread works on the pass any more. This needs no lock and no allocation.
 *
 * The thread that calls ParallelFor also runs batches. The game thread is an exception: it only waits. A call inside a batch is not shared
 * with other threads.
 */
class FWorkerPool
{
public:
	static FWorkerPool& Get();

	/** Calls batch(body, begin, end) for ranges of `batchSize` items, and waits for all. Rethrows the first exception. */
	void Run(int32 count, int32 batchSize, UE::ParallelFor::FBatch batch, void* body);

	int32 GetNumWorkers() const { return int32(Threads.size()); }
	/** Replaces all threads. 0 means one thread per core. Must not be called while any ParallelFor is running. */
	void SetNumWorkers(int32 count);

private:
	struct alignas(PLATFORM_CACHE_LINE_SIZE) FPass
	{
		/** Bit 0: set while further threads may join this ParallelFor call. Higher bits: number of threads that work on it. */
		TAtomic<int32> State = 0;
		TAtomic<bool> IsTaken = false;
		TAtomic<bool> IsOwnerAsleep = false;
		TAtomic<bool> HasFailed = false;

		// The members from Count to Body are written only while no thread works on this ParallelFor call.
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
	static bool IsOpen(const FPass& pass) { return (pass.State.Load(EMemoryOrder::Relaxed) & 1) != 0; }
	bool TryEnter(FPass& pass);
	void Leave(FPass& pass);
	/** Runs batches of one ParallelFor call until none is left. With `givesWay`, also stops when the game thread calls ParallelFor. */
	void DoBatches(FPass& pass, bool givesWay);
	/** Runs batches of any ParallelFor call. Returns false if there is none. */
	bool Help();
	/** Waits until no thread works on the ParallelFor call any more. */
	void Wait(FPass& pass);

	/** Workers check this slot first. */
	FPass& GameThreadPass() { return Passes[0]; }

	static constexpr int32 MaxPasses = 64;
	FPass Passes[MaxPasses];
	/** Index after the last element of Passes that was ever used. Threads look for work only before this index. */
	TAtomic<int32> EndOfPlaces = 1;

	/** Workers that sleep because there is nothing to do. */
	FSleepers Idle;

	std::vector<std::thread> Threads;
	TAtomic<bool> IsStopping = false;
};
