#pragma once

#include "Interfaces/Interface_AssetUserData.h"
#include "MaterialTypes.h"
#include "UObject/Object.h"
#include "MaterialInterface.generated.h"

class UMaterial;
class UPhysicalMaterial;
class UTexture;

/**
 * What a surface looks like: a material, or an instance that gives another one new values.
 *
 * Nothing is drawn, so a material is its parameters and textures, which code sets and reads.
 */
UCLASS(Abstract)
class ENGINE_API UMaterialInterface : public UObject, public IInterface_AssetUserData
{
	GENERATED_BODY()

public:
	/** The material at the root of all instances. */
	virtual UMaterial* GetMaterial() { return nullptr; }
	UMaterial* GetBaseMaterial() { return GetMaterial(); }
	const UMaterial* GetBaseMaterial() const { return const_cast<UMaterialInterface*>(this)->GetMaterial(); }
	/** What this takes its values from where it has none of its own; null at the root. */
	virtual UMaterialInterface* GetParent() const { return nullptr; }

	/** True when this or an ancestor declares the name; else `outValue` stays. */
	bool GetScalarParameterValue(const FHashedMaterialParameterInfo& parameter, float& outValue) const;
	bool GetVectorParameterValue(const FHashedMaterialParameterInfo& parameter, FLinearColor& outValue) const;
	bool GetTextureParameterValue(const FHashedMaterialParameterInfo& parameter, UTexture*& outValue) const;
	/** Those of parameters and those built in, each once: the root's in their order, then what instances put in. */
	void GetUsedTextures(TArray<UTexture*>& outTextures) const;
	UPhysicalMaterial* GetPhysicalMaterial() const;

	UPROPERTY()
	TMap<FName, float> ScalarParameterValues;
	UPROPERTY()
	TMap<FName, FLinearColor> VectorParameterValues;
	UPROPERTY()
	TMap<FName, TObjectPtr<UTexture>> TextureParameterValues;
	UPROPERTY()
	TObjectPtr<UPhysicalMaterial> PhysMaterial;

protected:
	TArray<TObjectPtr<UAssetUserData>>& GetAssetUserDataList() override { return AssetUserData; }

private:
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UAssetUserData>> AssetUserData;
};
