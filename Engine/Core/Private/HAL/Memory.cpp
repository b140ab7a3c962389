#include "HAL/Memory.h"

#include "Misc/AssertionMacros.h"

#include <cstdlib>
#include <malloc.h>

namespace
{
	/** What malloc promises by itself. */
	constexpr uint32 DefaultAlignment = 16;

	void* Allocate(SIZE_T size, uint32 alignment)
	{
		return alignment <= DefaultAlignment ? std::malloc(size)
											 : std::aligned_alloc(alignment, (size + alignment - 1) & ~SIZE_T(alignment - 1));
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
		void* moved = std::realloc(block, size);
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
