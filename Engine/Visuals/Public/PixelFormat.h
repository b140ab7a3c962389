#pragma once

#include "UObject/ObjectMacros.h"
#include "PixelFormat.generated.h"

/** How a texture keeps its pixels. The numbers are stored. */
UENUM()
enum EPixelFormat : int
{
	PF_Unknown = 0,
	/** Four floats. */
	PF_A32B32G32R32F = 1,
	/** Four bytes. */
	PF_B8G8R8A8 = 2,
	/** A byte of grey. */
	PF_G8 = 3,
	/** Four 16-bit numbers. */
	PF_A16B16G16R16 = 19
};

/** 0 for a format that is none. */
constexpr int32 GetBytesPerPixel(EPixelFormat format)
{
	return format == PF_A32B32G32R32F ? 16 : format == PF_A16B16G16R16 ? 8 : format == PF_B8G8R8A8 ? 4 : format == PF_G8 ? 1 : 0;
}
