#pragma once

#include "CoreTypes.h"

/** Allocation and copying of raw memory. Used by containers and serialization. Most other code does not need it. */
struct ENGINE_API FMemory
{
	/**
	 * Allocates memory. Never returns null for a size above 0, because running out of memory is fatal. Alignment 0 is sufficient for all
	 * types without a special alignment.
	 */
	static void* Malloc(SIZE_T size, uint32 alignment = 0);
	/** Resizes a block from Malloc and keeps its bytes. `alignment` must be the same as in Malloc. */
	static void* Realloc(void* block, SIZE_T size, uint32 alignment = 0);
	static void Free(void* block);

	static FORCEINLINE void* Memcpy(void* to, const void* from, SIZE_T size) { return __builtin_memcpy(to, from, size); }
	/** The ranges may overlap. */
	static FORCEINLINE void* Memmove(void* to, const void* from, SIZE_T size) { return __builtin_memmove(to, from, size); }
	static FORCEINLINE void* Memset(void* to, uint8 value, SIZE_T size) { return __builtin_memset(to, value, size); }
	static FORCEINLINE void* Memzero(void* to, SIZE_T size) { return __builtin_memset(to, 0, size); }
	static FORCEINLINE int32 Memcmp(const void* a, const void* b, SIZE_T size) { return __builtin_memcmp(a, b, size); }
	template <typename T>
	static FORCEINLINE void Memzero(T& value)
	{
		Memzero(&value, sizeof(T));
	}
};
