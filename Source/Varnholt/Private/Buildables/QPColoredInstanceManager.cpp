#include "Buildables/QPColoredInstanceManager.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Materials/MaterialInterface.h"

void UQPColoredInstanceManager::SetupInstanceList(const UQPColoredInstanceMeshProxy& first)
{
	static const IConsoleVariable* const factor = IConsoleManager::Get().FindConsoleVariable(TEXT("r.FactoryRenderFactor"));
	mOptimizationCategory = first.GetOptimizationCategory();

	UHierarchicalInstancedStaticMeshComponent* const component = NewObject<UHierarchicalInstancedStaticMeshComponent>(GetOuter());
	component->SetupAttachment(this);
	component->SetStaticMesh(first.GetStaticMesh());
	component->OverrideMaterials = first.OverrideMaterials;
	component->SetCanEverAffectNavigation(false);
	component->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	component->SetMobility(EComponentMobility::Static);
	component->NumCustomDataFloats = first.GetNumCustomDataFloats();
	component->SetCastShadow(first.CastShadow);
	component->SetAffectDistanceFieldLighting(first.bAffectDistanceFieldLighting);
	component->SetWorldPositionOffsetDisableDistance(first.WorldPositionOffsetDisableDistance);
	const double end = double(first.LDMaxDrawDistance) * factor->GetFloat();
	if (end > 0)
	{
		component->SetCullDistances(int32(end * 0.95), int32(end));
	}
	component->RegisterComponent();
	mInstanceComponent = component;
}

void UQPColoredInstanceManager::AddInstance(
	const FTransform& transform, FInstanceHandle& handle, uint8 colorIndex, int32 numCustomDataFloats)
{
	if (!mInstanceComponent)
	{
		return;
	}
	checkf(handle.HandleID < 0, TEXT("Assert the handle is not already in use"));
	handle.HandleID = mInstanceComponent->AddInstance(transform);
	const int32 i = mHandles.Add(&handle);
	checkf(i == handle.HandleID,
		TEXT("Assert the instance and handle lists are in sync! Color index: %d : i = %d  and handle = %d.\n"
			 "\t-GetNumRenderInstances returns %d on the instance mesh, and there are %d handles in the array."),
		colorIndex, i, handle.HandleID, mInstanceComponent->GetNumRenderInstances(), mHandles.Num());
	handle.ColorIndex = colorIndex;
	handle.CustomData.SetNumZeroed(numCustomDataFloats);
	if (colorIndex == FFactoryCustomizationColorSlot::CustomID)
	{
		UpdateColorForInstanceFromDataArray(handle);
	}
	else
	{
		UpdateColorForInstance(colorIndex, handle);
	}
}

void UQPColoredInstanceManager::RemoveInstance(FInstanceHandle& handle)
{
	checkf(handle.HandleID >= 0, TEXT("Assert the handle is in use"));
	checkf(mHandles[handle.HandleID] == &handle, TEXT("Assert the handle item is in sync with the list"));
	// The last instance moves to the free index, both here and in the component.
	const int32 index = Exchange(handle.HandleID, INDEX_NONE);
	mHandles.RemoveAtSwap(index, 1, false);
	if (mHandles.IsValidIndex(index))
	{
		mHandles[index]->HandleID = index;
	}
	mInstanceComponent->RemoveInstance(index);
}

void UQPColoredInstanceManager::ClearInstances()
{
	if (mInstanceComponent)
	{
		mInstanceComponent->ClearInstances();
	}
}

void UQPColoredInstanceManager::UpdateTransformForInstance(const FTransform& transform, int32 handleID)
{
	mInstanceComponent->UpdateInstanceTransform(handleID, transform, true);
}

void UQPColoredInstanceManager::UpdateColorForInstance(uint8 colorIndex, FInstanceHandle& handle)
{
	if (const AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		FFactoryCustomizationData::WriteColors(handle.CustomData, gameState->GetBuildingColorDataForSlot(colorIndex));
		UpdateColorForInstanceFromDataArray(handle);
	}
}

void UQPColoredInstanceManager::UpdateColorForInstanceFromDataArray(const FInstanceHandle& handle)
{
	SetUserDefinedData(handle.CustomData, handle);
}

void UQPColoredInstanceManager::SetColorForInstanceFromDataArray(
	const TArray<float>& colorData, FInstanceHandle& handle, bool update)
{
	handle.CustomData = colorData;
	if (update)
	{
		UpdateColorForInstanceFromDataArray(handle);
	}
}

void UQPColoredInstanceManager::UpdateMaterialColors()
{
	for (FInstanceHandle* const handle : mHandles)
	{
		if (handle->ColorIndex == FFactoryCustomizationColorSlot::CustomID)
		{
			UpdateColorForInstanceFromDataArray(*handle);
		}
		else
		{
			UpdateColorForInstance(handle->ColorIndex, *handle);
		}
	}
}

void UQPColoredInstanceManager::SetHasPowerData(float newHasPower, const FInstanceHandle& handle)
{
	mInstanceComponent->SetCustomDataValue(handle.HandleID, CustomizationValue::HasPower, newHasPower, true);
}

void UQPColoredInstanceManager::SetUserDefinedData(const TArray<float>& userData, const FInstanceHandle& handle)
{
	mInstanceComponent->SetCustomData(handle.HandleID, userData, true);
}

void UQPColoredInstanceManager::UpdateScalabilityMaterials(bool useScalabilityMaterials)
{
	const TMap<UMaterialInterface*, UMaterialInterface*> pairs = UQPOptimizationSettings::Get()->LoadScalabilityMaterials();
	const TArray<UMaterialInterface*> materials = mInstanceComponent->GetMaterials();
	for (int32 slot = 0; slot < materials.Num(); ++slot)
	{
		UMaterialInterface* const* const other =
			useScalabilityMaterials ? pairs.Find(materials[slot]) : pairs.FindKey(materials[slot]);
		if (other)
		{
			mInstanceComponent->SetMaterial(slot, *other);
		}
	}
}
