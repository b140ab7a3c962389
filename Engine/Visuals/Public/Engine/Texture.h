#pragma once

#include "CoreMinimal.h"
#include "PixelFormat.h"
#include "UObject/Object.h"
#include "Texture.generated.h"

/** Purpose of a texture. Used for memory limits and statistics. */
UENUM()
enum TextureGroup : int
{
	TEXTUREGROUP_World,
	TEXTUREGROUP_WorldNormalMap,
	TEXTUREGROUP_WorldSpecular,
	TEXTUREGROUP_Character,
	TEXTUREGROUP_CharacterNormalMap,
	TEXTUREGROUP_CharacterSpecular,
	TEXTUREGROUP_Weapon,
	TEXTUREGROUP_WeaponNormalMap,
	TEXTUREGROUP_WeaponSpecular,
	TEXTUREGROUP_Vehicle,
	TEXTUREGROUP_VehicleNormalMap,
	TEXTUREGROUP_VehicleSpecular,
	TEXTUREGROUP_Cinematic,
	TEXTUREGROUP_Effects,
	TEXTUREGROUP_EffectsNotFiltered,
	TEXTUREGROUP_Skybox,
	TEXTUREGROUP_UI,
	TEXTUREGROUP_Lightmap,
	TEXTUREGROUP_RenderTarget,
	TEXTUREGROUP_Bokeh,
	TEXTUREGROUP_ColorLookupTable,
	TEXTUREGROUP_Pixels2D,
	TEXTUREGROUP_MAX
};

UENUM()
enum TextureFilter : int
{
	TF_Nearest,
	TF_Bilinear,
	TF_Trilinear,
	TF_Default,
	TF_MAX
};

enum ETextureMipCount
{
	/** Levels that are in memory. Textures are not streamed, so all three values mean the same. */
	TMC_ResidentMips,
	TMC_AllMips,
	TMC_AllMipsBiased
};

/** An image for materials and widgets. */
UCLASS(Abstract)
class ENGINE_API UTexture : public UObject
{
	GENERATED_BODY()

public:
	virtual float GetSurfaceWidth() const { return float(SizeX); }
	virtual float GetSurfaceHeight() const { return float(SizeY); }
	virtual uint32 CalcTextureMemorySizeEnum(ETextureMipCount mips) const;
	/** Called after the sampling settings were changed. Does nothing here. */
	virtual void UpdateResource() {}

	UPROPERTY()
	int32 SizeX = 0;
	UPROPERTY()
	int32 SizeY = 0;
	UPROPERTY()
	TEnumAsByte<EPixelFormat> PixelFormat = PF_B8G8R8A8;
	/** May have a value that is not in the enum. */
	UPROPERTY()
	TEnumAsByte<TextureGroup> LODGroup = TEXTUREGROUP_World;
	UPROPERTY()
	TEnumAsByte<TextureFilter> Filter = TF_Default;
};
