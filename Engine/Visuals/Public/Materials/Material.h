#pragma once

#include "MaterialDomain.h"
#include "Materials/MaterialInterface.h"
#include "Material.generated.h"

/** A material with parameters of its own. Its values are the defaults of all instances. */
UCLASS()
class ENGINE_API UMaterial : public UMaterialInterface
{
	GENERATED_BODY()

public:
	UMaterial* GetMaterial() override { return this; }
	/** What a slot without a material is shown in. One for each domain, made at the first question. Game thread. */
	static UMaterial* GetDefaultMaterial(EMaterialDomain domain);

	UPROPERTY()
	TEnumAsByte<EMaterialDomain> MaterialDomain = MD_Surface;
	/** Textures that no parameter stands for. */
	UPROPERTY()
	TArray<TObjectPtr<UTexture>> ReferencedTextures;
};
