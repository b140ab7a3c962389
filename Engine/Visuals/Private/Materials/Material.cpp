#include "Materials/Material.h"

#include "Engine/Texture.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "PhysicalMaterials/PhysicalMaterial.h"
#include "Templates/Casts.h"
#include "UObject/ObjectGlobals.h"

namespace
{
	/** Searches the material and then its parents for a parameter value. Returns the first value that it finds, or null. */
	template <typename T>
	const T* FindValue(const UMaterialInterface* material, TMap<FName, T> UMaterialInterface::*values, FName name)
	{
		for (; material; material = material->GetParent())
		{
			if (const T* const value = (material->*values).Find(name))
			{
				return value;
			}
		}
		return nullptr;
	}

	void CollectTextures(const UMaterialInterface* material, TArray<UTexture*>& outTextures)
	{
		if (const UMaterialInterface* const parent = material->GetParent())
		{
			CollectTextures(parent, outTextures);
		}
		if (const UMaterial* const root = Cast<UMaterial>(material))
		{
			for (UTexture* const texture : root->ReferencedTextures)
			{
				outTextures.AddUnique(texture);
			}
		}
		for (const auto& parameter : material->TextureParameterValues)
		{
			outTextures.AddUnique(parameter.Value);
		}
	}
}

bool UMaterialInterface::GetScalarParameterValue(const FHashedMaterialParameterInfo& parameter, float& outValue) const
{
	const float* const value = FindValue(this, &UMaterialInterface::ScalarParameterValues, parameter.Name);
	if (value)
	{
		outValue = *value;
	}
	return value != nullptr;
}

bool UMaterialInterface::GetVectorParameterValue(const FHashedMaterialParameterInfo& parameter, FLinearColor& outValue) const
{
	const FLinearColor* const value = FindValue(this, &UMaterialInterface::VectorParameterValues, parameter.Name);
	if (value)
	{
		outValue = *value;
	}
	return value != nullptr;
}

bool UMaterialInterface::GetTextureParameterValue(const FHashedMaterialParameterInfo& parameter, UTexture*& outValue) const
{
	const TObjectPtr<UTexture>* const value = FindValue(this, &UMaterialInterface::TextureParameterValues, parameter.Name);
	if (value)
	{
		outValue = *value;
	}
	return value != nullptr;
}

void UMaterialInterface::GetUsedTextures(TArray<UTexture*>& outTextures) const
{
	outTextures.Reset();
	CollectTextures(this, outTextures);
	outTextures.Remove(nullptr);
}

UPhysicalMaterial* UMaterialInterface::GetPhysicalMaterial() const
{
	return PhysMaterial || !GetParent() ? PhysMaterial.Get() : GetParent()->GetPhysicalMaterial();
}

UMaterial* UMaterial::GetDefaultMaterial(EMaterialDomain domain)
{
	static UMaterial* materials[MD_MAX] = {};
	check(domain >= 0 && domain < MD_MAX);
	if (!materials[domain])
	{
		materials[domain] = NewObject<UMaterial>();
		materials[domain]->MaterialDomain = domain;
		materials[domain]->AddToRoot();
	}
	return materials[domain];
}

UMaterialInstanceDynamic* UMaterialInstanceDynamic::Create(UMaterialInterface* parent, UObject* outer, FName name)
{
	if (!parent)
	{
		return nullptr;
	}
	UMaterialInstanceDynamic* const instance = NewObject<UMaterialInstanceDynamic>(outer, name);
	instance->Parent = parent;
	return instance;
}

void UMaterialInstanceDynamic::SetTextureParameterValue(FName name, UTexture* value)
{
	if (value)
	{
		TextureParameterValues.Add(name, value);
	}
	else
	{
		TextureParameterValues.Remove(name);
	}
}

float UMaterialInstanceDynamic::K2_GetScalarParameterValue(FName name) const
{
	float value = 0.f;
	GetScalarParameterValue(name, value);
	return value;
}

UTexture* UMaterialInstanceDynamic::K2_GetTextureParameterValue(FName name) const
{
	UTexture* value = nullptr;
	GetTextureParameterValue(name, value);
	return value;
}

void UMaterialInstanceDynamic::CopyParameterOverrides(const UMaterialInstance* source)
{
	if (source && source != this)
	{
		ScalarParameterValues = source->ScalarParameterValues;
		VectorParameterValues = source->VectorParameterValues;
		TextureParameterValues = source->TextureParameterValues;
	}
}
