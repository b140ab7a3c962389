#pragma once

#include "UObject/ObjectMacros.h"
#include "PixelFormat.generated.h"

/** Pixel format of a texture. The numbers are stored in files. */
UENUM()
enum EPixelFormat : int
{
	PF_Unknown = 0,
	/** Four floats per pixel. */
	PF_A32B32G32R32F = 1,
	/** Four bytes per pixel. */
	PF_B8G8R8A8 = 2,
	/** One byte per pixel, gray. */
	PF_G8 = 3,
	/** Four 16-bit numbers per pixel. */
	PF_A16B16G16R16 = 19
};

/** Returns 0 for an invalid format. */
constexpr int32 GetBytesPerPixel(EPixelFormat format)
{
	return format == PF_A32B32G32R32F ? 16 : format == PF_A16B16G16R16 ? 8 : format == PF_B8G8R8A8 ? 4 : format == PF_G8 ? 1 : 0;
}
