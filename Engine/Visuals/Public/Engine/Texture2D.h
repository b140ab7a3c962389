#pragma once

#include "Engine/Texture.h"
#include "Templates/Function.h"
#include "Texture2D.generated.h"

/** Rectangle that is copied from an image to a texture, in pixels. */
struct FUpdateTextureRegion2D
{
	uint32 DestX;
	uint32 DestY;
	int32 SrcX;
	int32 SrcY;
	uint32 Width;
	uint32 Height;
};

UCLASS()
class ENGINE_API UTexture2D : public UTexture
{
	GENERATED_BODY()

public:
	/** Creates an empty texture. Code can fill it with UpdateTextureRegions. Returns null if the size or the format is invalid. */
	static UTexture2D* CreateTransient(int32 sizeX, int32 sizeY, EPixelFormat format = PF_B8G8R8A8, const FName name = NAME_None);

	int32 GetSizeX() const { return SizeX; }
	int32 GetSizeY() const { return SizeY; }

	/**
	 * Copies rectangles from the image `source` to the texture. Ignores pixels outside the texture.
	 *
	 * Always calls `cleanUp` at the end, so that the caller can free the image there.
	 */
	void UpdateTextureRegions(
		int32 mip, uint32 numRegions, const FUpdateTextureRegion2D* regions, uint32 sourcePitch, uint32 sourceBytesPerPixel,
		uint8* source, TFunctionRef<void(uint8* source, const FUpdateTextureRegion2D* regions)> cleanUp = [](auto, auto) {});
	/** Returns all pixels, row by row. Empty until UpdateTextureRegions was called. */
	const TArray<uint8>& GetPixels() const { return Pixels; }

private:
	TArray<uint8> Pixels;
};
