#include "UObject/ObjectMemory.h"
#include "Async/Async.h"
#include "HAL/Memory.h"
#include "Math/MathUtility.h"
#include "Misc/AssertionMacros.h"
#include "Templates/Atomic.h"
#include "Templates/Utility.h"

#include <sys/mman.h>

namespace
{
	constexpr UPTRINT PageSize = 1 << 16;
	constexpr int32 Step = 16;
	constexpr int32 MaxPooledSize = 4096;

	/** Header of each memory page. The objects follow after it. */
	struct FPage
	{
		/** Index of the pool to which the page belongs. INDEX_NONE if the page was allocated for a single large object. */
		int32 Pool;
	};
	constexpr int32 FirstObject = PLATFORM_CACHE_LINE_SIZE;

	struct FFreeObject
	{
		FFreeObject* Next;
	};

	struct FPool
	{
		FFreeObject* Freed = nullptr;
		/** Memory from Fresh to End: the part of the newest page in which no object was created yet. */
		uint8* Fresh = nullptr;
		uint8* End = nullptr;
		int32 NumPages = 0;
	};
	FPool Pools[MaxPooledSize / Step + 1];

	uint8* SetUpPage(void* memory, int32 pool)
	{
		static_cast<FPage*>(memory)->Pool = pool;
		return static_cast<uint8*>(memory) + FirstObject;
	}

	constexpr UPTRINT LargePageSize = 1 << 21;

	uint8* MakeLargePage()
	{
		uint8* const page = static_cast<uint8*>(FMemory::Malloc(LargePageSize, LargePageSize));
		madvise(page, LargePageSize, MADV_HUGEPAGE);
		FMemory::Memzero(page, LargePageSize);
		return page;
	}

	/** Returns a large memory page. Another thread prepares the next one, because this can take up to 20 ms. */
	uint8* TakeLargePage()
	{
		static TAtomic<uint8*> next = nullptr;
		static bool isFirst = true;
		uint8* const ready = next.Exchange(nullptr);
		if (ready || Exchange(isFirst, false))
		{
			AsyncTask(ENamedThreads::AnyThread, [] { next = MakeLargePage(); });
		}
		return ready ? ready : MakeLargePage();
	}

	/** Returns a part of a large memory page, because loops over many objects are faster with large pages. */
	void* TakePoolPage()
	{
		static uint8* next = nullptr;
		static uint8* end = nullptr;
		if (next == end)
		{
			next = TakeLargePage();
			end = next + LargePageSize;
		}
		return Exchange(next, next + PageSize);
	}
}

void* FObjectMemory::Allocate(int32 size, int32 alignment)
{
	check(alignment <= PLATFORM_CACHE_LINE_SIZE);
	// Large objects begin at a cache line, so that reading neighboring members loads fewer lines.
	const bool isLarge = size > 4 * PLATFORM_CACHE_LINE_SIZE;
	const int32 granularity = isLarge ? PLATFORM_CACHE_LINE_SIZE : alignment > Step ? alignment : Step;
	const int32 room = (size + granularity - 1) & ~(granularity - 1);

	void* memory;
	if (DO_GUARD_SLOW)
	{
		memory = FMemory::Malloc(room, granularity);
	}
	else if (room > MaxPooledSize)
	{
		memory = SetUpPage(FMemory::Malloc(UPTRINT(FirstObject) + room, PageSize), INDEX_NONE);
	}
	else
	{
		FPool& pool = Pools[room / Step];
		if (FFreeObject* const freed = pool.Freed)
		{
			pool.Freed = freed->Next;
			memory = freed;
		}
		else
		{
			if (pool.End - pool.Fresh < room)
			{
				// Varies the offset of the first object. Otherwise, the same member of many objects would compete for the same cache lines.
				const int32 shift = pool.NumPages++ % FMath::Max(room / PLATFORM_CACHE_LINE_SIZE, 1) * PLATFORM_CACHE_LINE_SIZE;
				pool.Fresh = SetUpPage(TakePoolPage(), room / Step);
				pool.End = pool.Fresh + PageSize - FirstObject;
				pool.Fresh += shift;
			}
			memory = pool.Fresh;
			pool.Fresh += room;
		}
	}
	return FMemory::Memzero(memory, room);
}

void FObjectMemory::Free(void* memory)
{
	if (DO_GUARD_SLOW)
	{
		FMemory::Free(memory);
		return;
	}
	FPage* const page = reinterpret_cast<FPage*>(reinterpret_cast<UPTRINT>(memory) & ~(PageSize - 1));
	if (page->Pool == INDEX_NONE)
	{
		FMemory::Free(page);
		return;
	}
	FFreeObject* const freed = static_cast<FFreeObject*>(memory);
	FPool& pool = Pools[page->Pool];
	freed->Next = pool.Freed;
	pool.Freed = freed;
}
