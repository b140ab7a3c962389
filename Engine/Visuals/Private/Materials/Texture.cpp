#include "Engine/Texture2D.h"

#include "UObject/ObjectGlobals.h"
#include "UObject/Package.h"

uint32 UTexture::CalcTextureMemorySizeEnum(ETextureMipCount) const
{
	return uint32(GetSurfaceWidth()) * uint32(GetSurfaceHeight()) * uint32(GetBytesPerPixel(PixelFormat));
}

UTexture2D* UTexture2D::CreateTransient(int32 sizeX, int32 sizeY, EPixelFormat format, const FName name)
{
	if (sizeX <= 0 || sizeY <= 0 || GetBytesPerPixel(format) == 0)
	{
		return nullptr;
	}
	UTexture2D* const texture = NewObject<UTexture2D>(GetTransientPackage(), name);
	texture->SizeX = sizeX;
	texture->SizeY = sizeY;
	texture->PixelFormat = format;
	return texture;
}

void UTexture2D::UpdateTextureRegions(int32 mip, uint32 numRegions, const FUpdateTextureRegion2D* regions, uint32 sourcePitch,
	uint32 sourceBytesPerPixel, uint8* source, TFunctionRef<void(uint8* source, const FUpdateTextureRegion2D* regions)> cleanUp)
{
	const uint32 bytesPerPixel = uint32(GetBytesPerPixel(PixelFormat));
	if (mip == 0 && bytesPerPixel != 0 && sourceBytesPerPixel == bytesPerPixel)
	{
		const uint32 width = uint32(SizeX);
		const uint32 height = uint32(SizeY);
		Pixels.SetNumZeroed(int32(width * height * bytesPerPixel));
		for (uint32 index = 0; index < numRegions; ++index)
		{
			const FUpdateTextureRegion2D& region = regions[index];
			if (region.DestX >= width || region.SrcX < 0 || region.SrcY < 0)
			{
				continue;
			}
			const uint32 columns = FMath::Min(region.Width, width - region.DestX);
			for (uint32 row = 0; row < region.Height && region.DestY + row < height; ++row)
			{
				FMemory::Memcpy(&Pixels[int32(((region.DestY + row) * width + region.DestX) * bytesPerPixel)],
					source + (uint32(region.SrcY) + row) * sourcePitch + uint32(region.SrcX) * bytesPerPixel,
					columns * bytesPerPixel);
			}
		}
	}
	cleanUp(source, regions);
}
