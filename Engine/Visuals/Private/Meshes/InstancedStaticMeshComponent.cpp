#include "Components/InstancedStaticMeshComponent.h"

#include "Engine/InstancedStaticMesh.h"
#include "Engine/StaticMesh.h"

UInstancedStaticMeshComponent::UInstancedStaticMeshComponent(const FObjectInitializer& initializer) : Super(initializer) {}

int32 UInstancedStaticMeshComponent::AddInstance(const FTransform& transform, bool worldSpace)
{
	FitCustomData();
	const int32 index = InstanceTransforms.Add(worldSpace ? transform.GetRelativeTransform(GetComponentTransform()) : transform);
	PerInstanceSMCustomData.AddZeroed(NumCustomDataFloats);
	OnInstancePlaced(index);
	GrowBounds(index);
	OnInstancesChanged();
	AddInstanceBody(index);
	return index;
}

TArray<int32> UInstancedStaticMeshComponent::AddInstances(
	const TArray<FTransform>& transforms, bool returnIndices, bool worldSpace)
{
	TArray<int32> indices;
	if (transforms.Num() > InstanceTransforms.Num())
	{
		// Only for large additions. Reserving the exact size for single instances would allocate memory each time.
		PreAllocateInstancesMemory(transforms.Num());
	}
	for (const FTransform& transform : transforms)
	{
		const int32 index = AddInstance(transform, worldSpace);
		if (returnIndices)
		{
			indices.Add(index);
		}
	}
	return indices;
}

void UInstancedStaticMeshComponent::PreAllocateInstancesMemory(int32 count)
{
	InstanceTransforms.Reserve(InstanceTransforms.Num() + count);
	PerInstanceSMCustomData.Reserve(PerInstanceSMCustomData.Num() + count * NumCustomDataFloats);
}

bool UInstancedStaticMeshComponent::RemoveInstance(int32 index)
{
	if (!InstanceTransforms.IsValidIndex(index))
	{
		return false;
	}
	if (!RemoveInstanceBody(index))
	{
		return true;
	}
	FitCustomData();
	OnInstanceLeaves(index, true);
	const int32 last = InstanceTransforms.Num() - 1;
	InstanceTransforms.RemoveAtSwap(index, 1, false);
	FMemory::Memmove(PerInstanceSMCustomData.GetData() + index * NumCustomDataFloats,
		PerInstanceSMCustomData.GetData() + last * NumCustomDataFloats, NumCustomDataFloats * sizeof(float));
	PerInstanceSMCustomData.SetNum(last * NumCustomDataFloats, false);
	bInstanceBoundsOutdated = true;
	if (last == 0 && IsRegistered())
	{
		UpdateBounds();
	}
	OnInstancesChanged();
	if (index != last)
	{
		OnInstanceMoved.Broadcast(this, last, index);
	}
	return true;
}

bool UInstancedStaticMeshComponent::RemoveInstances(const TArray<int32>& indices)
{
	TArray<int32> descending = indices;
	descending.Sort([](int32 a, int32 b) { return a > b; });
	bool removed = true;
	for (int32 at = 0; at < descending.Num(); ++at)
	{
		// If an index is listed twice, the second one is ignored.
		removed &= (at > 0 && descending[at] == descending[at - 1]) || RemoveInstance(descending[at]);
	}
	return removed;
}

void UInstancedStaticMeshComponent::ClearInstances()
{
	RemoveAllInstanceBodies();
	OnInstancesCleared();
	InstanceTransforms.Empty();
	PerInstanceSMCustomData.Empty();
	PerInstanceRenderData.Reset();
	NumBuiltRenderInstances = INDEX_NONE;
	bInstanceBoundsOutdated = true;
	OnInstancesChanged();
	if (IsRegistered())
	{
		UpdateBounds();
	}
}

int32 UInstancedStaticMeshComponent::GetNumRenderInstances() const
{
	return NumBuiltRenderInstances == INDEX_NONE ? GetInstanceCount() : NumBuiltRenderInstances;
}

bool UInstancedStaticMeshComponent::GetInstanceTransform(int32 index, FTransform& outTransform, bool worldSpace) const
{
	if (!InstanceTransforms.IsValidIndex(index))
	{
		return false;
	}
	outTransform = worldSpace ? GetInstanceToWorld(index) : InstanceTransforms[index];
	return true;
}

bool UInstancedStaticMeshComponent::UpdateInstanceTransform(
	int32 index, const FTransform& transform, bool worldSpace, bool markRenderStateDirty, bool teleport)
{
	if (!InstanceTransforms.IsValidIndex(index))
	{
		return false;
	}
	OnInstanceLeaves(index, false);
	InstanceTransforms[index] = worldSpace ? transform.GetRelativeTransform(GetComponentTransform()) : transform;
	OnInstancePlaced(index);
	GrowBounds(index);
	bInstanceBoundsOutdated = true;
	if (markRenderStateDirty)
	{
		MarkRenderStateDirty();
	}
	MoveInstanceBody(index);
	return true;
}

bool UInstancedStaticMeshComponent::UpdateInstances(const TArray<int32>& ids, const TArray<FTransform>& transforms,
	const TArray<FTransform>& previousTransforms, int32 numCustomFloatsPerInstance, const TArray<float>& customFloatData)
{
	if (ids.Num() != transforms.Num() || customFloatData.Num() < ids.Num() * numCustomFloatsPerInstance)
	{
		return false;
	}
	const bool adding = InstanceTransforms.IsEmpty();
	bool updated = true;
	for (int32 at = 0; at < ids.Num(); ++at)
	{
		const int32 index = adding ? AddInstance(transforms[at]) : ids[at];
		updated &= adding || UpdateInstanceTransform(index, transforms[at]);
		if (numCustomFloatsPerInstance > 0)
		{
			SetCustomData(index, {&customFloatData[at * numCustomFloatsPerInstance], numCustomFloatsPerInstance});
		}
	}
	if (adding && GetSceneProxy())
	{
		// Recreates the scene proxy now, because the caller may write transforms to it next.
		RecreateRenderState_Concurrent();
	}
	return updated;
}

TArray<int32> UInstancedStaticMeshComponent::GetInstancesOverlappingSphere(
	const FVector& center, float radius, bool sphereInWorldSpace) const
{
	TArray<int32> indices;
	const bool isMoved = sphereInWorldSpace && GetComponentTransform() != FTransform::Identity;
	const double squaredRadius = double(radius) * radius;
	for (int32 index = 0; index < InstanceTransforms.Num(); ++index)
	{
		const FVector place = InstanceTransforms[index].GetLocation();
		if (FVector::DistSquared(isMoved ? GetComponentTransform().TransformPosition(place) : place, center) <= squaredRadius)
		{
			indices.Add(index);
		}
	}
	return indices;
}

// Bounds grow immediately. They shrink only when the component moves or its bounds are requested.

void UInstancedStaticMeshComponent::GrowBounds(int32 index)
{
	const FBox box = IsRegistered() ? CalcInstanceBox(index) : FBox();
	if (!box.IsValid)
	{
		bInstanceBoundsOutdated = true;
	}
	else if (GetInstanceCount() == 1)
	{
		bInstanceBoundsOutdated = true;
		UpdateBounds();
	}
	else if (bInstanceBoundsOutdated)
	{
		Bounds = Bounds + FBoxSphereBounds(box).TransformBy(GetComponentTransform());
	}
	else
	{
		InstanceBounds += box;
		Super::UpdateBounds();
	}
}

FBox UInstancedStaticMeshComponent::CalcInstanceBounds() const
{
	FBox bounds;
	for (int32 index = 0; GetStaticMesh() && index < InstanceTransforms.Num(); ++index)
	{
		bounds += CalcInstanceBox(index);
	}
	return bounds;
}

FBox UInstancedStaticMeshComponent::CalcInstanceBox(int32 index) const
{
	const FBox meshBox = GetStaticMesh() ? GetStaticMesh()->GetBoundingBox() : FBox();
	return meshBox.IsValid ? meshBox.TransformBy(InstanceTransforms[index]) : meshBox;
}

void UInstancedStaticMeshComponent::UpdateBounds()
{
	if (bInstanceBoundsOutdated)
	{
		InstanceBounds = CalcInstanceBounds();
		bInstanceBoundsOutdated = false;
	}
	Super::UpdateBounds();
}

FBoxSphereBounds UInstancedStaticMeshComponent::CalcBounds(const FTransform& localToWorld) const
{
	const FBox bounds = bInstanceBoundsOutdated ? CalcInstanceBounds() : InstanceBounds;
	return bounds.IsValid ? FBoxSphereBounds(bounds).TransformBy(localToWorld) : USceneComponent::CalcBounds(localToWorld);
}

bool UInstancedStaticMeshComponent::SetStaticMesh(UStaticMesh* mesh)
{
	bInstanceBoundsOutdated = true;
	return Super::SetStaticMesh(mesh);
}

void UInstancedStaticMeshComponent::SetNumCustomDataFloats(int32 count)
{
	NumCustomDataFloats = FMath::Max(count, 0);
	FitCustomData();
	OnInstancesChanged();
}

void UInstancedStaticMeshComponent::FitCustomData()
{
	const int32 instances = GetInstanceCount();
	if (PerInstanceSMCustomData.Num() == instances * NumCustomDataFloats)
	{
		return;
	}
	TArray<float> data;
	data.SetNumZeroed(instances * NumCustomDataFloats);
	const int32 previous = instances > 0 ? PerInstanceSMCustomData.Num() / instances : 0;
	for (int32 index = 0; index < instances; ++index)
	{
		FMemory::Memcpy(data.GetData() + index * NumCustomDataFloats, PerInstanceSMCustomData.GetData() + index * previous,
			FMath::Min(previous, NumCustomDataFloats) * sizeof(float));
	}
	PerInstanceSMCustomData = MoveTemp(data);
}

bool UInstancedStaticMeshComponent::SetCustomData(int32 index, TArrayView<const float> values, bool markRenderStateDirty)
{
	if (!InstanceTransforms.IsValidIndex(index))
	{
		return false;
	}
	FitCustomData();
	FMemory::Memcpy(PerInstanceSMCustomData.GetData() + index * NumCustomDataFloats, values.GetData(),
		FMath::Min(values.Num(), NumCustomDataFloats) * sizeof(float));
	if (markRenderStateDirty)
	{
		MarkRenderStateDirty();
	}
	return true;
}

bool UInstancedStaticMeshComponent::SetCustomDataValue(int32 index, int32 slot, float value, bool markRenderStateDirty)
{
	if (!InstanceTransforms.IsValidIndex(index) || slot < 0 || slot >= NumCustomDataFloats)
	{
		return false;
	}
	FitCustomData();
	PerInstanceSMCustomData[index * NumCustomDataFloats + slot] = value;
	if (markRenderStateDirty)
	{
		MarkRenderStateDirty();
	}
	return true;
}

void UInstancedStaticMeshComponent::OnInstancesChanged()
{
	MarkRenderInstancesDirty();
	if (GetSceneProxy())
	{
		// The current proxy only has space for the previous number of instances, so it has to be created again.
		MarkRenderStateDirty();
	}
}

void UInstancedStaticMeshComponent::SetCullDistances(int32 start, int32 end)
{
	if (InstanceStartCullDistance != start || InstanceEndCullDistance != end)
	{
		InstanceStartCullDistance = start;
		InstanceEndCullDistance = end;
		MarkRenderStateDirty();
	}
}

void UInstancedStaticMeshComponent::InitPerInstanceRenderData(
	bool initializeFromCurrentData, FStaticMeshInstanceData* data, bool requireCPUAccess)
{
	PerInstanceRenderData = MakeShared<FPerInstanceRenderData>();
	if (data)
	{
		PerInstanceRenderData->UpdateFromPreallocatedData(*data);
	}
}
