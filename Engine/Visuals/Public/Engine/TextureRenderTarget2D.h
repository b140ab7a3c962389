#pragma once

#include "Engine/Texture.h"
#include "TextureRenderTarget2D.generated.h"

/** Base class of textures into which a scene, a widget or other code draws. */
UCLASS(Abstract)
class ENGINE_API UTextureRenderTarget : public UTexture
{
	GENERATED_BODY()
};

/** Render target with a width and a height. There is no graphics device, so the texture stays empty. */
UCLASS()
class ENGINE_API UTextureRenderTarget2D : public UTextureRenderTarget
{
	GENERATED_BODY()

public:
	/** Sets size and format of the texture. If width or height is less than 1, uses 1 instead. */
	void InitCustomFormat(int32 sizeX, int32 sizeY, EPixelFormat format, bool forceLinearGamma);
	void InitAutoFormat(int32 sizeX, int32 sizeY) { InitCustomFormat(sizeX, sizeY, PF_B8G8R8A8, false); }
	void ResizeTarget(int32 sizeX, int32 sizeY) { InitCustomFormat(sizeX, sizeY, PixelFormat, bForceLinearGamma); }

	UPROPERTY()
	FLinearColor ClearColor = FLinearColor(0, 1, 0, 1);
	UPROPERTY()
	uint8 bForceLinearGamma : 1 = true;
};
