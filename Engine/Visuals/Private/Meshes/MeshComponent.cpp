#include "Components/MeshComponent.h"

#include "Materials/MaterialInstanceDynamic.h"

UMeshComponent::UMeshComponent(const FObjectInitializer& initializer) : Super(initializer) {}

UMaterialInterface* UMeshComponent::GetMaterial(int32 slot) const
{
	return OverrideMaterials.IsValidIndex(slot) && OverrideMaterials[slot] ? OverrideMaterials[slot].Get()
																		   : GetMeshMaterial(slot);
}

TArray<UMaterialInterface*> UMeshComponent::GetMaterials() const
{
	TArray<UMaterialInterface*> materials;
	for (int32 slot = 0; slot < GetNumMaterials(); ++slot)
	{
		materials.Add(GetMaterial(slot));
	}
	return materials;
}

void UMeshComponent::SetMaterial(int32 slot, UMaterialInterface* material)
{
	if (slot < 0 || (OverrideMaterials.IsValidIndex(slot) ? OverrideMaterials[slot].Get() : nullptr) == material)
	{
		return;
	}
	if (slot >= OverrideMaterials.Num())
	{
		OverrideMaterials.SetNum(slot + 1);
	}
	OverrideMaterials[slot] = material;
	while (!OverrideMaterials.IsEmpty() && !OverrideMaterials.Last())
	{
		OverrideMaterials.Pop();
	}
	MarkRenderStateDirty();
}

void UMeshComponent::SetMaterialByName(FName slot, UMaterialInterface* material)
{
	SetMaterial(GetMaterialIndex(slot), material);
}

template <typename Function>
void UMeshComponent::ForEachDynamicMaterial(Function&& set)
{
	for (int32 slot = 0; slot < GetNumMaterials(); ++slot)
	{
		if (UMaterialInstanceDynamic* const material = CreateDynamicMaterialInstance(slot))
		{
			set(*material);
		}
	}
}

void UMeshComponent::SetScalarParameterValueOnMaterials(FName parameter, float value)
{
	ForEachDynamicMaterial([&](UMaterialInstanceDynamic& material) { material.SetScalarParameterValue(parameter, value); });
}

void UMeshComponent::SetVectorParameterValueOnMaterials(FName parameter, FVector value)
{
	SetColorParameterValueOnMaterials(parameter, FLinearColor(float(value.X), float(value.Y), float(value.Z), 1.f));
}

void UMeshComponent::SetColorParameterValueOnMaterials(FName parameter, FLinearColor value)
{
	ForEachDynamicMaterial([&](UMaterialInstanceDynamic& material) { material.SetVectorParameterValue(parameter, value); });
}
