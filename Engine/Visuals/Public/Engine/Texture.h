#pragma once

#include "CoreMinimal.h"
#include "PixelFormat.h"
#include "UObject/Object.h"
#include "Texture.generated.h"

/** Purpose of a texture. Memory limits and statistics are grouped by these values. */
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
	/** Ways to count mipmap levels. All three give the same result, because textures are always loaded completely. */
	TMC_ResidentMips,
	TMC_AllMips,
	TMC_AllMipsBiased
};

/** Base class of all images that materials and widgets can use. */
UCLASS(Abstract)
class ENGINE_API UTexture : public UObject
{
	GENERATED_BODY()

public:
	virtual float GetSurfaceWidth() const { return float(SizeX); }
	virtual float GetSurfaceHeight() const { return float(SizeY); }
	virtual uint32 CalcTextureMemorySizeEnum(ETextureMipCount mips) const;
	/** Has to be called after the texture's settings were changed. */
	virtual void UpdateResource() {}

	UPROPERTY()
	int32 SizeX = 0;
	UPROPERTY()
	int32 SizeY = 0;
	UPROPERTY()
	TEnumAsByte<EPixelFormat> PixelFormat = PF_B8G8R8A8;
	/** Purpose of the texture. Content files may contain numbers that are not part of the enum. */
	UPROPERTY()
	TEnumAsByte<TextureGroup> LODGroup = TEXTUREGROUP_World;
	UPROPERTY()
	TEnumAsByte<TextureFilter> Filter = TF_Default;
};
