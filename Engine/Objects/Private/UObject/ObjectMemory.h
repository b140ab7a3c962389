#pragma once

#include "CoreTypes.h"

/**
 * Memory for objects, filled with zeros. Each memory page holds objects of one size.
 *
 * The caller has to hold the lock of the object table. Builds with a sanitizer allocate each object separately, so that accesses to freed
 * objects are detected.
 */
class FObjectMemory
{
public:
	static void* Allocate(int32 size, int32 alignment);
	static void Free(void* memory);
};
