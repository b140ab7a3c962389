#pragma once

#include "Engine/Texture.h"
#include "TextureRenderTarget2D.generated.h"

/** A texture into which something is drawn. */
UCLASS(Abstract)
class ENGINE_API UTextureRenderTarget : public UTexture
{
	GENERATED_BODY()
};

/** A two-dimensional render target. Stays empty, because there is no graphics device. */
UCLASS()
class ENGINE_API UTextureRenderTarget2D : public UTextureRenderTarget
{
	GENERATED_BODY()

public:
	/** Sizes below 1 are changed to 1. */
	void InitCustomFormat(int32 sizeX, int32 sizeY, EPixelFormat format, bool forceLinearGamma);
	void InitAutoFormat(int32 sizeX, int32 sizeY) { InitCustomFormat(sizeX, sizeY, PF_B8G8R8A8, false); }
	void ResizeTarget(int32 sizeX, int32 sizeY) { InitCustomFormat(sizeX, sizeY, PixelFormat, bForceLinearGamma); }

	UPROPERTY()
	FLinearColor ClearColor = FLinearColor(0, 1, 0, 1);
	UPROPERTY()
	uint8 bForceLinearGamma : 1 = true;
};
