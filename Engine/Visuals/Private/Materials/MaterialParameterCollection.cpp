#include "Materials/MaterialParameterCollection.h"

#include "Engine/World.h"
#include "Materials/MaterialParameterCollectionInstance.h"

namespace
{
	/** Sets a parameter in `values`. If the collection has no parameter with this name, does nothing and returns false. */
	template <typename T>
	bool SetValue(const TMap<FName, T>* declared, TMap<FName, T>& values, FName name, const T& value)
	{
		const bool isDeclared = declared && declared->Contains(name);
		if (isDeclared)
		{
			values.Add(name, value);
		}
		return isDeclared;
	}

	template <typename T>
	bool GetValue(const TMap<FName, T>* declared, const TMap<FName, T>& values, FName name, T& outValue)
	{
		const T* const standard = declared ? declared->Find(name) : nullptr;
		if (standard)
		{
			const T* const value = values.Find(name);
			outValue = value ? *value : *standard;
		}
		return standard != nullptr;
	}
}

bool UMaterialParameterCollectionInstance::SetScalarParameterValue(FName name, float value)
{
	return SetValue(Collection ? &Collection->ScalarParameters : nullptr, ScalarValues, name, value);
}

bool UMaterialParameterCollectionInstance::SetVectorParameterValue(FName name, const FLinearColor& value)
{
	return SetValue(Collection ? &Collection->VectorParameters : nullptr, VectorValues, name, value);
}

bool UMaterialParameterCollectionInstance::GetScalarParameterValue(FName name, float& outValue) const
{
	return GetValue(Collection ? &Collection->ScalarParameters : nullptr, ScalarValues, name, outValue);
}

bool UMaterialParameterCollectionInstance::GetVectorParameterValue(FName name, FLinearColor& outValue) const
{
	return GetValue(Collection ? &Collection->VectorParameters : nullptr, VectorValues, name, outValue);
}

UMaterialParameterCollectionInstance* UWorld::GetParameterCollectionInstance(const UMaterialParameterCollection* collection)
{
	if (!collection || bIsTearingDown)
	{
		return nullptr;
	}
	for (UMaterialParameterCollectionInstance* const instance : ParameterCollectionInstances)
	{
		if (instance->GetCollection() == collection)
		{
			return instance;
		}
	}
	UMaterialParameterCollectionInstance* const instance = NewObject<UMaterialParameterCollectionInstance>(this);
	instance->SetCollection(collection);
	ParameterCollectionInstances.Add(instance);
	return instance;
}
