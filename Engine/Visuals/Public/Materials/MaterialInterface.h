#pragma once

#include "Interfaces/Interface_AssetUserData.h"
#include "MaterialTypes.h"
#include "UObject/Object.h"
#include "MaterialInterface.generated.h"

class UMaterial;
class UPhysicalMaterial;
class UTexture;

/**
 * A material, or an instance that changes some values of another material.
 *
 * Nothing is drawn, so a material consists only of parameters and textures.
 */
UCLASS(Abstract)
class ENGINE_API UMaterialInterface : public UObject, public IInterface_AssetUserData
{
	GENERATED_BODY()

public:
	/** Returns the material from which all instances are derived. */
	virtual UMaterial* GetMaterial() { return nullptr; }
	UMaterial* GetBaseMaterial() { return GetMaterial(); }
	const UMaterial* GetBaseMaterial() const { return const_cast<UMaterialInterface*>(this)->GetMaterial(); }
	/** Returns the material that provides the values which this one does not set. Null for the root. */
	virtual UMaterialInterface* GetParent() const { return nullptr; }

	/** Returns true if this material or an ancestor has the parameter. Otherwise `outValue` is not changed. */
	bool GetScalarParameterValue(const FHashedMaterialParameterInfo& parameter, float& outValue) const;
	bool GetVectorParameterValue(const FHashedMaterialParameterInfo& parameter, FLinearColor& outValue) const;
	bool GetTextureParameterValue(const FHashedMaterialParameterInfo& parameter, UTexture*& outValue) const;
	/** Returns all textures without duplicates: first those of the root material, then those of its instances. */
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
