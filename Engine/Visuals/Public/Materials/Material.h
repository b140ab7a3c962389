#pragma once

#include "MaterialDomain.h"
#include "Materials/MaterialInterface.h"
#include "Material.generated.h"

/** A material with its own parameters. Its values are the defaults for all instances. */
UCLASS()
class ENGINE_API UMaterial : public UMaterialInterface
{
	GENERATED_BODY()

public:
	UMaterial* GetMaterial() override { return this; }
	/** Returns the material for empty slots of a domain. Created on first use. Game thread. */
	static UMaterial* GetDefaultMaterial(EMaterialDomain domain);

	UPROPERTY()
	TEnumAsByte<EMaterialDomain> MaterialDomain = MD_Surface;
	/** Textures that are not parameters. */
	UPROPERTY()
	TArray<TObjectPtr<UTexture>> ReferencedTextures;
};
