// How customization reaches what is drawn.

#include "Components/MeshComponent.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "Customization/QPFactorySkinActorData.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Materials/MaterialInterface.h"
#include "Math/Vector4.h"
#include "ProxmeshInterface.h"
#include "ProxmeshManager.h"
#include "Settings/QPFactorySettings.h"

namespace
{
	void ApplyToMesh(UMeshComponent& mesh, const FFactoryCustomizationData& data)
	{
		const int32 count = FMath::Min(data.Data.Num(), CustomizationValue::Extra + data.ExtraData.Num());
		for (int32 index = 0; index < count; ++index)
		{
			// Materials of meshes that are drawn by themselves have these two the other way round.
			const int32 target = index == CustomizationValue::Pattern    ? CustomizationValue::Material
								 : index == CustomizationValue::Material ? CustomizationValue::Pattern
																		 : index;
			mesh.SetCustomPrimitiveDataFloat(target, data.Data[index]);
		}
	}
}

void UQPBlueprintFunctionLibrary::ApplyCustomizationPrimitiveData(
	AActor* actor, const FFactoryCustomizationData& customizationData, int32 colorSlot, UMeshComponent* mesh)
{
	if (!IsValid(actor) || !customizationData.IsInitialized())
	{
		return;
	}
	FFactoryCustomizationData data = customizationData;
	const int32 slot = data.SwatchDesc ? UQPFactoryCustomizationDescriptor::GetID(data.SwatchDesc) : colorSlot;
	if (slot == UQPFactoryCustomizationDescriptor_Swatch::CustomID)
	{
		data.SetColors(data.OverrideColorData);
	}
	actor->ForEachComponent<UMeshComponent>(false,
		[&](UMeshComponent* component)
		{
			if (!mesh || component == mesh)
			{
				ApplyToMesh(*component, data);
			}
		});

	IProxmeshInterface* const instances = Cast<IProxmeshInterface>(actor);
	if (instances && IProxmeshInterface::Execute_DoesContainLightweightInstances(actor))
	{
		const int32 count = FMath::Min(data.Data.Num(), int32(CustomizationValue::Extra));
		for (FInstanceHandle* const handle : instances->GetLightweightInstanceHandles().Handles)
		{
			TArray<float> values(handle->GetCustomData());
			values.SetNumZeroed(FMath::Max(values.Num(), count));
			FMemory::Memcpy(values.GetData(), data.Data.GetData(), count * sizeof(float));
			AProxmeshManager::SetCustomPrimitiveDataOnHandle(handle, values, true);
		}
	}
}

void UQPBlueprintFunctionLibrary::ApplyDefaultColorPrimitiveData(AActor* actor)
{
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	if (!IsValid(actor) || !settings)
	{
		return;
	}
	actor->ForEachComponent<UMeshComponent>(false,
		[settings](UMeshComponent* mesh)
		{
			const FLinearColor& primary = settings->mDefaultFactoryColor_Primary;
			const FLinearColor& secondary = settings->mDefaultFactoryColor_Secondary;
			mesh->SetCustomPrimitiveDataVector4(
				CustomizationValue::PrimaryColor, FVector4(primary.R, primary.G, primary.B, primary.A));
			mesh->SetCustomPrimitiveDataVector4(
				CustomizationValue::SecondaryColor, FVector4(secondary.R, secondary.G, secondary.B, secondary.A));
		});
}

void UQPBlueprintFunctionLibrary::ApplySkinDataToMeshArray(
	const TArray<UMeshComponent*>& meshes, const FFactorySkinComponentGroup& skinData)
{
	for (UMeshComponent* const mesh : meshes)
	{
		for (const FFactorySkinComponentData& component : skinData.mComponentData)
		{
			if (component.ComponentName == mesh->GetFName())
			{
				for (const FIndexToMaterialData& material : component.IndexToMaterialData)
				{
					mesh->SetMaterial(material.Index, material.Material);
				}
			}
		}
	}
}
