#include "Machines/QPProductionIndicatorInstanceManager.h"

#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "FactoryTick/QPOptimizationSettings.h"
#include "GameFramework/Actor.h"

FVector UQPProductionIndicatorInstanceManager::GetStatusColor(EProductionStatus status)
{
	static const FVector Colors[] = {{0, 0, 0}, {0, 1, 0}, {0.15f, 0.225f, 0.75f}, {1, 1, 0}, {1, 0, 0}};
	return Colors[int32(status)];
}

void UQPProductionIndicatorInstanceManager::SetupInstanceLists(UStaticMesh* mesh)
{
	const FVector2D distances =
		UQPOptimizationSettings::Get()->GetCullDistanceByCategory(EDistanceCullCategory::QPDDC_ProductionIndicators, 1);
	for (int32 status = 0; status < int32(EProductionStatus::IS_MAX); ++status)
	{
		auto* const component = NewObject<UHierarchicalInstancedStaticMeshComponent>(GetOwner());
		component->SetupAttachment(this);
		component->SetStaticMesh(mesh);
		component->SetCollisionEnabled(ECollisionEnabled::NoCollision);
		component->SetCastShadow(false);
		component->SetCullDistances(int32(distances.X), int32(distances.Y));
		component->SetVectorParameterValueOnMaterials(TEXT("Emissive Color"), GetStatusColor(EProductionStatus(status)));
		component->RegisterComponent();
		mInstanceComponents.Add(component);
	}
}

void UQPProductionIndicatorInstanceManager::AddInstance(
	const FTransform& transform, InstanceHandle& handle, EProductionStatus status)
{
	if (mInstanceComponents.IsEmpty())
	{
		return;
	}
	checkf(handle.HandleID < 0, TEXT("Assert the handle is not already in use"));
	handle.HandleID = mInstanceComponents[int32(status)]->AddInstance(transform);
	const int32 i = mHandles[int32(status)].Add(&handle);
	checkf(i == handle.HandleID, TEXT("Assert the instand and handle lists are in sync!"));
	handle.Status = status;
}

void UQPProductionIndicatorInstanceManager::RemoveInstance(InstanceHandle& handle)
{
	TArray<InstanceHandle*>& handles = mHandles[int32(handle.Status)];
	checkf(handle.HandleID >= 0, TEXT("Assert the handle is in use"));
	checkf(handles.Num() > handle.HandleID, TEXT("Make sure the index is valid"));
	checkf(handles[handle.HandleID] == &handle, TEXT("Assert the handle item is in sync with the list"));
	// The last light moves to the index of the removed one, both in `handles` and in the instance component.
	const int32 index = Exchange(handle.HandleID, INDEX_NONE);
	handles.RemoveAtSwap(index, 1, false);
	if (handles.IsValidIndex(index))
	{
		handles[index]->HandleID = index;
	}
	mInstanceComponents[int32(handle.Status)]->RemoveInstance(index);
}

void UQPProductionIndicatorInstanceManager::MoveInstance(
	const FTransform& transform, InstanceHandle& handle, EProductionStatus status)
{
	if (handle.Status != status)
	{
		RemoveInstance(handle);
		AddInstance(transform, handle, status);
	}
}

void UQPProductionIndicatorInstanceManager::ClearInstances()
{
	for (UHierarchicalInstancedStaticMeshComponent* const component : mInstanceComponents)
	{
		component->ClearInstances();
	}
}
