#pragma once

#include "Engine/Texture.h"
#include "TextureRenderTarget2D.generated.h"

/** A texture that something is drawn into. */
UCLASS(Abstract)
class ENGINE_API UTextureRenderTarget : public UTexture
{
	GENERATED_BODY()
};

/** A flat one. It stays as empty as it was made. */
UCLASS()
class ENGINE_API UTextureRenderTarget2D : public UTextureRenderTarget
{
	GENERATED_BODY()

public:
	/** Sizes below 1 become 1. */
	void InitCustomFormat(int32 sizeX, int32 sizeY, EPixelFormat format, bool forceLinearGamma);
	void InitAutoFormat(int32 sizeX, int32 sizeY) { InitCustomFormat(sizeX, sizeY, PF_B8G8R8A8, false); }
	void ResizeTarget(int32 sizeX, int32 sizeY) { InitCustomFormat(sizeX, sizeY, PixelFormat, bForceLinearGamma); }

	UPROPERTY()
	FLinearColor ClearColor = FLinearColor(0, 1, 0, 1);
	UPROPERTY()
	uint8 bForceLinearGamma : 1 = true;
};
