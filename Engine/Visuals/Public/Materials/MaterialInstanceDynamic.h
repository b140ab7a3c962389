#pragma once

#include "Materials/MaterialInstance.h"
#include "MaterialInstanceDynamic.generated.h"

/** An instance that code makes and changes while the game runs. Any number of components and brushes may share one. */
UCLASS()
class ENGINE_API UMaterialInstanceDynamic : public UMaterialInstance
{
	GENERATED_BODY()

public:
	/** Null for a null parent. */
	static UMaterialInstanceDynamic* Create(UMaterialInterface* parent, UObject* outer, FName name = NAME_None);

	/** Any name is kept, declared by the material or not. */
	void SetScalarParameterValue(FName name, float value) { ScalarParameterValues.Add(name, value); }
	void SetVectorParameterValue(FName name, FLinearColor value) { VectorParameterValues.Add(name, value); }
	/** Null gives the name back to the parent. */
	void SetTextureParameterValue(FName name, UTexture* value);
	/** Zero or null for an unknown name. */
	float K2_GetScalarParameterValue(FName name) const;
	UTexture* K2_GetTextureParameterValue(FName name) const;
	/** Takes over what the other replaces, in place of what this one did. */
	void CopyParameterOverrides(const UMaterialInstance* source);
};
