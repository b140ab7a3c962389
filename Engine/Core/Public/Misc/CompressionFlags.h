#pragma once

#include "CoreTypes.h"

/** Whether a compressor optimizes for small size or for speed. */
enum ECompressionFlags : int32
{
	COMPRESS_None = 0x00,
	COMPRESS_BiasSize = 0x10,
	COMPRESS_BiasSpeed = 0x20,
};
