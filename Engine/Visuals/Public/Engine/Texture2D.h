#pragma once

#include "Engine/Texture.h"
#include "Templates/Function.h"
#include "Texture2D.generated.h"

/** A rectangle of pixels on its way into a texture. */
struct FUpdateTextureRegion2D
{
	uint32 DestX;
	uint32 DestY;
	int32 SrcX;
	int32 SrcY;
	uint32 Width;
	uint32 Height;
};

/** An ordinary flat picture. */
UCLASS()
class ENGINE_API UTexture2D : public UTexture
{
	GENERATED_BODY()

public:
	/** An empty picture that code fills. Null for a size or format that is none. */
	static UTexture2D* CreateTransient(int32 sizeX, int32 sizeY, EPixelFormat format = PF_B8G8R8A8, const FName name = NAME_None);

	int32 GetSizeX() const { return SizeX; }
	int32 GetSizeY() const { return SizeY; }

	/**
	 * Copies regions of `source` into the picture. What lies outside of the picture is left out.
	 *
	 * Done when it returns; `cleanUp` is called all the same, since the source is the caller's.
	 */
	void UpdateTextureRegions(
		int32 mip, uint32 numRegions, const FUpdateTextureRegion2D* regions, uint32 sourcePitch, uint32 sourceBytesPerPixel,
		uint8* source, TFunctionRef<void(uint8* source, const FUpdateTextureRegion2D* regions)> cleanUp = [](auto, auto) {});
	/** Row by row; empty until something was copied in. */
	const TArray<uint8>& GetPixels() const { return Pixels; }

private:
	TArray<uint8> Pixels;
};
