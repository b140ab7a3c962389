#pragma once

#include "CoreTypes.h"

/** CRC-32 checksums, for comparing data and detecting damaged data. */
struct ENGINE_API FCrc
{
	static uint32 MemCrc32(const void* bytes, int64 length, uint32 seed = 0);
	static uint32 MemCrc_DEPRECATED(const void* bytes, int32 length, uint32 seed = 0) { return MemCrc32(bytes, length, seed); }
};
