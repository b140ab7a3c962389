#pragma once

#include "Materials/MaterialInstance.h"
#include "MaterialInstanceDynamic.generated.h"

/** Material instance that code creates, and whose values code can change. Several components and widgets can use the same instance. */
UCLASS()
class ENGINE_API UMaterialInstanceDynamic : public UMaterialInstance
{
	GENERATED_BODY()

public:
	/** Returns null if `parent` is null. */
	static UMaterialInstanceDynamic* Create(UMaterialInterface* parent, UObject* outer, FName name = NAME_None);

	/** The material does not need to have a parameter with this name. */
	void SetScalarParameterValue(FName name, float value) { ScalarParameterValues.Add(name, value); }
	void SetVectorParameterValue(FName name, FLinearColor value) { VectorParameterValues.Add(name, value); }
	/** Null means that the texture of the parent material is used again. */
	void SetTextureParameterValue(FName name, UTexture* value);
	/** Return a parameter's value, or 0 or null if no parameter has this name. */
	float K2_GetScalarParameterValue(FName name) const;
	UTexture* K2_GetTextureParameterValue(FName name) const;
	/** Removes all parameter values of this instance, and copies those of `source`. */
	void CopyParameterOverrides(const UMaterialInstance* source);
};
