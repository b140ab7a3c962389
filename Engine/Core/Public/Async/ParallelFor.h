#pragma once

#include "CoreTypes.h"

enum class EParallelForFlags : uint8
{
	None = 0,
	/** Runs every item on the calling thread, in order. */
	ForceSingleThread = 1,
	/** Items differ much in cost: hand them out one by one, so that a long one holds nothing up. */
	Unbalanced = 2,
};
ENUM_CLASS_FLAGS(EParallelForFlags)

namespace UE::ParallelFor
{
	/** Runs the items [begin, end) of a pass. */
	using FBatch = void (*)(void* body, int32 begin, int32 end);
	ENGINE_API void Run(int32 count, int32 minBatchSize, FBatch batch, void* body, EParallelForFlags flags);
}

/**
 * Calls body(index) for 0 to count - 1 on the worker threads and returns when all calls are through.
 *
 * The game thread only waits: IsInGameThread() is false in every body, whichever thread runs it. Passes may be nested and may
 * be started from any thread. Results must not depend on who runs what: the number of workers differs between machines.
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
