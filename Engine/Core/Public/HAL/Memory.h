#pragma once

#include "CoreTypes.h"

/** Raw memory: where it comes from, and moving bytes about. Containers and serialisers use this; most other code need not. */
struct ENGINE_API FMemory
{
	/** Never null for a size above 0: running out of memory is fatal. An alignment of 0 suits every plain type. */
	static void* Malloc(SIZE_T size, uint32 alignment = 0);
	/** Grows or shrinks a block of Malloc, its bytes kept. The alignment must be the one it was made with. */
	static void* Realloc(void* block, SIZE_T size, uint32 alignment = 0);
	static void Free(void* block);

	static FORCEINLINE void* Memcpy(void* to, const void* from, SIZE_T size) { return __builtin_memcpy(to, from, size); }
	/** For places that may overlap. */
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
