#include "Misc/Crc.h"

#include <zlib.h>

uint32 FCrc::MemCrc32(const void* bytes, int64 length, uint32 seed)
{
	return uint32(crc32_z(seed, static_cast<const Bytef*>(bytes), length));
}
