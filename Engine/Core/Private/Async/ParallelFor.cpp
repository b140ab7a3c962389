#include "Async/ParallelFor.h"

#include "Async/WorkerPool.h"
#include "HAL/GameThread.h"

void UE::ParallelFor::Run(int32 count, int32 minBatchSize, FBatch batch, void* body, EParallelForFlags flags)
{
	if (count <= 0)
	{
		return;
	}
	if (EnumHasAnyFlags(flags, EParallelForFlags::ForceSingleThread))
	{
		FParallelBodyScope scope;
		batch(body, 0, count);
		return;
	}

	FWorkerPool& pool = FWorkerPool::Get();
	int32 batchSize = 1;
	if (!EnumHasAnyFlags(flags, EParallelForFlags::Unbalanced))
	{
		// Creates several batches for each worker, because some items take longer than others.
		constexpr int32 batchesPerWorker = 8;
		batchSize = count / (pool.GetNumWorkers() * batchesPerWorker) + 1;
		batchSize = batchSize > minBatchSize ? batchSize : minBatchSize;
	}
	pool.Run(count, batchSize, batch, body);
}
