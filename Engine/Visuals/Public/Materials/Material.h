#pragma once

#include "MaterialDomain.h"
#include "Materials/MaterialInterface.h"
#include "Material.generated.h"

/** Material that is not derived from another one. Its parameter values are the default values of all its instances. */
UCLASS()
class ENGINE_API UMaterial : public UMaterialInterface
{
	GENERATED_BODY()

public:
	UMaterial* GetMaterial() override { return this; }
	/** Returns the material for slots without one. Created on first use. Game thread only. */
	static UMaterial* GetDefaultMaterial(EMaterialDomain domain);

	UPROPERTY()
	TEnumAsByte<EMaterialDomain> MaterialDomain = MD_Surface;
	/** Textures that the material always uses. They cannot be replaced by setting a parameter. */
	UPROPERTY()
	TArray<TObjectPtr<UTexture>> ReferencedTextures;
};
