#pragma once

#include "CoreTypes.h"

/** What a compressor should care for most. */
enum ECompressionFlags : int32
{
	COMPRESS_None = 0x00,
	COMPRESS_BiasSize = 0x10,
	COMPRESS_BiasSpeed = 0x20,
};
