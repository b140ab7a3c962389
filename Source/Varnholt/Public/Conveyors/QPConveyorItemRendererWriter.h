#pragma once

#include "CoreMinimal.h"
#include "Math/Vector4.h"
#include "PixelFormat.h"
#include "UObject/ObjectPtr.h"

class UTexture2D;

/**
 * Lets renderers store values in the pixels of a texture, from which materials can read them. The caller owns the texture and the buffer
 * with its pixels.
 *
 * Supports the formats with four channels of 8, 16 or 32 bits.
 */
class VARNHOLT_API QPConveyorItemRendererWriter
{
public:
	/** Returns the number of bytes per channel. */
	static int32 GetBPPSize(EPixelFormat format);
	/** Despite its name, returns the number of bytes per pixel. */
	static int32 GetNumComponentsByFormat(EPixelFormat format);

	/** Creates a texture and a buffer of zeros. */
	static void SetupBuffer(TObjectPtr<UTexture2D>& out_texture, TArray<uint8>& out_buffer, EPixelFormat format, int32 width,
		int32 height, FName name);
	/** Replaces the texture by an empty one of another size, and keeps the bytes in the buffer. */
	static void ResizeBuffer(
		TObjectPtr<UTexture2D>& inout_texture, TArray<uint8>& inout_buffer, int32 width, int32 height, FName name);
	/** Writes one pixel to the buffer. Formats with integers cut off the decimals. */
	static void PackValue(float x, float y, float z, float w, TArray<uint8>& inout_buffer, int32 pixel, int32 bytesPerPixel);
	/**
	 * Copies the buffer to the texture if `isUploaded` is true. Then fills the buffer with zeros.
	 *
	 * X and Y of `region` are the first pixel in the texture, Z and W the first one in the buffer.
	 */
	static void FlushBuffer(UTexture2D& texture, TArray<uint8>& inout_buffer, const FVector4& region, bool isUploaded);
};
