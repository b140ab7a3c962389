#pragma once

#include "Engine/Texture.h"
#include "Templates/Function.h"
#include "Texture2D.generated.h"

/** A rectangle of pixels that is copied to a texture. */
struct FUpdateTextureRegion2D
{
	uint32 DestX;
	uint32 DestY;
	int32 SrcX;
	int32 SrcY;
	uint32 Width;
	uint32 Height;
};

/** A two-dimensional texture. */
UCLASS()
class ENGINE_API UTexture2D : public UTexture
{
	GENERATED_BODY()

public:
	/** Creates an empty texture that code can fill. Returns null if size or format is invalid. */
	static UTexture2D* CreateTransient(int32 sizeX, int32 sizeY, EPixelFormat format = PF_B8G8R8A8, const FName name = NAME_None);

	int32 GetSizeX() const { return SizeX; }
	int32 GetSizeY() const { return SizeY; }

	/**
	 * Copies regions of `source` to the texture. Pixels outside the texture are ignored.
	 *
	 * The copy is complete when the function returns. `cleanUp` is called in any case, because the caller owns the source.
	 */
	void UpdateTextureRegions(
		int32 mip, uint32 numRegions, const FUpdateTextureRegion2D* regions, uint32 sourcePitch, uint32 sourceBytesPerPixel,
		uint8* source, TFunctionRef<void(uint8* source, const FUpdateTextureRegion2D* regions)> cleanUp = [](auto, auto) {});
	/** Returns the pixels row by row. Empty until something was copied. */
	const TArray<uint8>& GetPixels() const { return Pixels; }

private:
	TArray<uint8> Pixels;
};
