#pragma once

#include "CoreTypes.h"

enum class EParallelForFlags : uint8
{
	None = 0,
	/** Runs every item on the calling thread, in order. */
	ForceSingleThread = 1,
	/**
	 * For items that need very different amounts of time. Each thread takes only one item at a time, so that a long item does not delay
	 * others.
	 */
	Unbalanced = 2,
};
ENUM_CLASS_FLAGS(EParallelForFlags)

namespace UE::ParallelFor
{
	/** Function that runs the items [begin, end) of one ParallelFor. */
	using FBatch = void (*)(void* body, int32 begin, int32 end);
	ENGINE_API void Run(int32 count, int32 minBatchSize, FBatch batch, void* body, EParallelForFlags flags);
}

/**
 * Calls body(index) for each index from 0 to count - 1 on the worker threads, and returns when all calls have returned.
 *
 * Inside `body`, IsInGameThread() always returns false. Any thread may call ParallelFor, also inside `body`. Results must not depend on the
 * number of workers.
 */
template <typename Body>
void ParallelFor(
	const TCHAR* debugName, int32 count, int32 minBatchSize, Body&& body, EParallelForFlags flags = EParallelForFlags::None)
{
	using FBody = std::remove_reference_t<Body>;
	UE::ParallelFor::Run(
		count, minBatchSize,
		[](void* context, int32 begin, int32 end)
		{
			FBody& function = *static_cast<FBody*>(context);
			for (int32 index = begin; index < end; ++index)
			{
				function(index);
			}
		},
		const_cast<void*>(static_cast<const void*>(&body)), flags);
}

template <typename Body>
void ParallelFor(int32 count, Body&& body, EParallelForFlags flags = EParallelForFlags::None)
{
	ParallelFor(TEXT("ParallelFor"), count, 1, body, flags);
}
