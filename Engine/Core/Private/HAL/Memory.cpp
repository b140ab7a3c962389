#include "HAL/Memory.h"

#include "Misc/AssertionMacros.h"

#include <cstdlib>
#include <malloc.h>
#include <sys/mman.h>

namespace
{
	/** Alignment that malloc guarantees. */
	constexpr uint32 DefaultAlignment = 16;

	/** Requests large memory pages for large blocks. The first access to a page is slow, so fewer pages take less time. */
	void* PreferLargePages(void* block, SIZE_T size)
	{
		constexpr SIZE_T pageSize = 1 << 21;
		constexpr SIZE_T largeBlock = 8 * pageSize;
		if (size >= largeBlock && block)
		{
			const UPTRINT begin = (UPTRINT(block) + pageSize - 1) & ~(pageSize - 1);
			const UPTRINT end = (UPTRINT(block) + size) & ~(pageSize - 1);
			madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
		}
		return block;
	}

	void* Allocate(SIZE_T size, uint32 alignment)
	{
		return PreferLargePages(alignment <= DefaultAlignment
									? std::malloc(size)
									: std::aligned_alloc(alignment, (size + alignment - 1) & ~SIZE_T(alignment - 1)),
			size);
	}
}

void* FMemory::Malloc(SIZE_T size, uint32 alignment)
{
	void* block = Allocate(size, alignment);
	checkf(block || !size, TEXT("Out of memory: %llu bytes"), uint64(size));
	return block;
}

void* FMemory::Realloc(void* block, SIZE_T size, uint32 alignment)
{
	if (size == 0)
	{
		Free(block);
		return nullptr;
	}
	if (alignment <= DefaultAlignment)
	{
		void* moved = PreferLargePages(std::realloc(block, size), size);
		checkf(moved, TEXT("Out of memory: %llu bytes"), uint64(size));
		return moved;
	}
	void* moved = Malloc(size, alignment);
	if (block)
	{
		const SIZE_T old = malloc_usable_size(block);
		Memcpy(moved, block, old < size ? old : size);
		Free(block);
	}
	return moved;
}

void FMemory::Free(void* block)
{
	std::free(block);
}
