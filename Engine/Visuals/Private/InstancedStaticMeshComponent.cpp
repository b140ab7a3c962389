#include "Components/InstancedStaticMeshComponent.h"

int32 UInstancedStaticMeshComponent::AddInstance(const FTransform& transform, bool worldSpace)
{
	const int32 index = InstanceTransforms.Add(worldSpace ? transform.GetRelativeTransform(GetComponentTransform()) : transform);
	AddInstanceBody(index);
	MarkRenderInstancesDirty();
	return index;
}

bool UInstancedStaticMeshComponent::RemoveInstance(int32 index)
{
	if (!InstanceTransforms.IsValidIndex(index))
	{
		return false;
	}
	RemoveInstanceBody(index);
	InstanceTransforms.RemoveAtSwap(index);
	MarkRenderInstancesDirty();
	return true;
}

bool UInstancedStaticMeshComponent::RemoveInstances(const TArray<int32>& indices)
{
	TArray<int32> descending = indices;
	descending.Sort([](int32 a, int32 b) { return a > b; });
	bool removed = true;
	for (const int32 index : descending)
	{
		removed &= RemoveInstance(index);
	}
	return removed;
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
	InstanceTransforms[index] = worldSpace ? transform.GetRelativeTransform(GetComponentTransform()) : transform;
	MoveInstanceBody(index);
	if (markRenderStateDirty)
	{
		MarkRenderInstancesDirty();
	}
	return true;
}

void UInstancedStaticMeshComponent::ClearInstances()
{
	DestroyBodies();
	InstanceTransforms.Empty();
	MarkRenderInstancesDirty();
	if (IsRegistered())
	{
		UpdateOverlaps();
	}
}
