#include "Engine/TextureRenderTarget2D.h"

void UTextureRenderTarget2D::InitCustomFormat(int32 sizeX, int32 sizeY, EPixelFormat format, bool forceLinearGamma)
{
	SizeX = FMath::Max(sizeX, 1);
	SizeY = FMath::Max(sizeY, 1);
	PixelFormat = format;
	bForceLinearGamma = forceLinearGamma;
}
