#include "Components/HierarchicalInstancedStaticMeshComponent.h"

#include "Engine/InstancedStaticMesh.h"
#include "Engine/StaticMesh.h"
#include "InstanceColumns.h"

UHierarchicalInstancedStaticMeshComponent::~UHierarchicalInstancedStaticMeshComponent()
{
	delete Columns.load();
}

TArray<int32> UHierarchicalInstancedStaticMeshComponent::GetSortedInstances() const
{
	TArray<int32> order;
	order.Reserve(GetInstanceCount());
	for (int32 index = 0; index < GetInstanceCount(); ++index)
	{
		order.Add(index);
	}
	return order;
}

TArray<int32> UHierarchicalInstancedStaticMeshComponent::GetInstancesOverlappingSphere(
	const FVector& center, float radius, bool sphereInWorldSpace) const
{
	TArray<int32> indices;
	const FBox meshBox = GetStaticMesh() ? GetStaticMesh()->GetBoundingBox() : FBox();
	if (!meshBox.IsValid)
	{
		return indices;
	}
	const FTransform toSphere = sphereInWorldSpace ? GetComponentTransform() : FTransform::Identity;
	const double squaredRadius = double(radius) * radius;
	// First compares distances in component space. This is fast and excludes most instances. Only the others are checked exactly.
	const FVector localCenter = toSphere.InverseTransformPosition(center);
	const double localRadius = radius / FMath::Max(toSphere.GetScale3D().GetAbsMin(), 1.e-6);
	const double meshReach = FVector::Max(meshBox.Min.GetAbs(), meshBox.Max.GetAbs()).Size();
	const TArray<FTransform>& instances = GetInstanceTransforms();
	const FInstanceColumns& columns = GetColumns();
	columns.ForEachNear(localCenter, localRadius + meshReach * columns.GetLargestScale(),
		[&](int32 index)
		{
			const FTransform& instance = instances[index];
			const double reach = localRadius + meshReach * instance.GetScale3D().GetAbsMax();
			if (FVector::DistSquared(instance.GetLocation(), localCenter) <= reach * reach &&
				meshBox.TransformBy(instance * toSphere).ComputeSquaredDistanceToPoint(center) <= squaredRadius)
			{
				indices.Add(index);
			}
		});
	indices.Sort();
	return indices;
}

const FInstanceColumns& UHierarchicalInstancedStaticMeshComponent::GetColumns() const
{
	FInstanceColumns* columns = Columns.load(std::memory_order_acquire);
	if (!columns)
	{
		FInstanceColumns* const made = new FInstanceColumns(GetInstanceTransforms());
		if (Columns.compare_exchange_strong(columns, made, std::memory_order_acq_rel))
		{
			return *made;
		}
		// Another thread has created the columns in the meantime. Those are used.
		delete made;
	}
	return *columns;
}

void UHierarchicalInstancedStaticMeshComponent::OnInstancePlaced(int32 index)
{
	FInstanceColumns* const columns = Columns.load(std::memory_order_relaxed);
	if (columns && columns->IsOutgrownBy(GetInstanceCount()))
	{
		OnInstancesCleared();
	}
	else if (columns)
	{
		columns->Add(index, GetInstanceTransforms()[index]);
	}
}

void UHierarchicalInstancedStaticMeshComponent::OnInstanceLeaves(int32 index, bool isRemoved)
{
	FInstanceColumns* const columns = Columns.load(std::memory_order_relaxed);
	if (!columns)
	{
		return;
	}
	const TArray<FTransform>& instances = GetInstanceTransforms();
	columns->Remove(index, instances[index]);
	const int32 last = instances.Num() - 1;
	if (isRemoved && index != last)
	{
		columns->Renumber(last, index, instances[last]);
	}
}

void UHierarchicalInstancedStaticMeshComponent::OnInstancesCleared()
{
	delete Columns.exchange(nullptr);
}

void UHierarchicalInstancedStaticMeshComponent::BuildTreeAnyThread(TArray<FMatrix>& instanceTransforms,
	TArray<float>& customDataFloats, int32 numCustomDataFloats, const FBox& meshBox, TArray<FClusterNode>& outClusterTree,
	TArray<int32>& outSortedInstances, TArray<int32>& outInstanceReorderTable, int32& outOcclusionLayerNum,
	int32 maxInstancesPerLeaf, bool generateInstanceScalingRange)
{
	const int32 count = instanceTransforms.Num();
	outClusterTree.Reset();
	outSortedInstances.Reset(count);
	outInstanceReorderTable.Reset(count);
	outOcclusionLayerNum = 0;
	if (count == 0)
	{
		return;
	}
	FBox bounds;
	for (int32 index = 0; index < count; ++index)
	{
		bounds += meshBox.TransformBy(instanceTransforms[index]);
		outSortedInstances.Add(index);
		outInstanceReorderTable.Add(index);
	}
	FClusterNode& leaf = outClusterTree.AddDefaulted_GetRef();
	leaf.BoundMin = FVector3f(bounds.Min);
	leaf.BoundMax = FVector3f(bounds.Max);
	leaf.LastInstance = count - 1;
	outOcclusionLayerNum = 1;
}

void UHierarchicalInstancedStaticMeshComponent::AcceptPrebuiltTree(TArray<FInstancedStaticMeshInstanceData>& instanceData,
	TArray<FClusterNode>& clusterTree, int32 occlusionLayerNumNodes, int32 numBuiltRenderInstances)
{
	const TSharedPtr<FPerInstanceRenderData> data = PerInstanceRenderData;
	ClearInstances();
	PerInstanceRenderData = data;
	ClusterTree = MoveTemp(clusterTree);
	NumBuiltRenderInstances = numBuiltRenderInstances;
	MarkRenderStateDirty();
}
