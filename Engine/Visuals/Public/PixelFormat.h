#pragma once

#include "UObject/ObjectMacros.h"
#include "PixelFormat.generated.h"

/** Format in which a texture stores its pixels. The numbers must not be changed, because they are stored in files. */
UENUM()
enum EPixelFormat : int
{
	PF_Unknown = 0,
	/** Red, green, blue and alpha, each as a 32-bit float. */
	PF_A32B32G32R32F = 1,
	/** Blue, green, red and alpha, with 8 bits each. */
	PF_B8G8R8A8 = 2,
	/** Gray, with 8 bits per pixel. */
	PF_G8 = 3,
	/** Red, green, blue and alpha, with 16 bits each. */
	PF_A16B16G16R16 = 19
};

/** Returns 0 for PF_Unknown and invalid formats. */
constexpr int32 GetBytesPerPixel(EPixelFormat format)
{
	return format == PF_A32B32G32R32F ? 16 : format == PF_A16B16G16R16 ? 8 : format == PF_B8G8R8A8 ? 4 : format == PF_G8 ? 1 : 0;
}
