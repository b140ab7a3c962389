#pragma once

#include "Interfaces/Interface_AssetUserData.h"
#include "MaterialTypes.h"
#include "UObject/Object.h"
#include "MaterialInterface.generated.h"

class UMaterial;
class UPhysicalMaterial;
class UTexture;

/**
 * Base class of materials and material instances. An instance changes some parameter values of another material.
 *
 * Nothing is drawn, so a material consists only of its parameters and textures.
 */
UCLASS(Abstract)
class ENGINE_API UMaterialInterface : public UObject, public IInterface_AssetUserData
{
	GENERATED_BODY()

public:
	/** Returns the root material. For an instance, this is the material from which it is directly or indirectly derived. */
	virtual UMaterial* GetMaterial() { return nullptr; }
	UMaterial* GetBaseMaterial() { return GetMaterial(); }
	const UMaterial* GetBaseMaterial() const { return const_cast<UMaterialInterface*>(this)->GetMaterial(); }
	/** Returns the material that provides all values that are not set here. Null for a root material. */
	virtual UMaterialInterface* GetParent() const { return nullptr; }

	/** Searches this material and its parents. Leaves `outValue` unchanged if there is no value. */
	bool GetScalarParameterValue(const FHashedMaterialParameterInfo& parameter, float& outValue) const;
	bool GetVectorParameterValue(const FHashedMaterialParameterInfo& parameter, FLinearColor& outValue) const;
	bool GetTextureParameterValue(const FHashedMaterialParameterInfo& parameter, UTexture*& outValue) const;
	/** Returns the textures of this material and its parents, without duplicates. */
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
