#pragma once

#include "Materials/MaterialInstance.h"
#include "MaterialInstanceDynamic.generated.h"

/** An instance that code creates and changes at run time. Several components and brushes can share it. */
UCLASS()
class ENGINE_API UMaterialInstanceDynamic : public UMaterialInstance
{
	GENERATED_BODY()

public:
	/** Returns null if the parent is null. */
	static UMaterialInstanceDynamic* Create(UMaterialInterface* parent, UObject* outer, FName name = NAME_None);

	/** Any name is accepted, even if the material does not declare it. */
	void SetScalarParameterValue(FName name, float value) { ScalarParameterValues.Add(name, value); }
	void SetVectorParameterValue(FName name, FLinearColor value) { VectorParameterValues.Add(name, value); }
	/** Null restores the parent's value. */
	void SetTextureParameterValue(FName name, UTexture* value);
	/** Returns 0 or null for an unknown name. */
	float K2_GetScalarParameterValue(FName name) const;
	UTexture* K2_GetTextureParameterValue(FName name) const;
	/** Replaces the parameters of this instance with those of the other one. */
	void CopyParameterOverrides(const UMaterialInstance* source);
};
