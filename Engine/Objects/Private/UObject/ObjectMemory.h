#pragma once

#include "CoreTypes.h"

/**
 * Memory for objects: zeroed, from pages that each hold one size.
 *
 * Used by whoever holds the lock of the object table. Builds with a sanitizer take every object from the system instead, so that
 * use after the end is found.
 */
class FObjectMemory
{
public:
	static void* Allocate(int32 size, int32 alignment);
	static void Free(void* memory);
};
