#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "HierarchicalInstancedStaticMeshComponent.generated.h"

#include <atomic>

class FInstanceColumns;
class FStaticMeshInstanceData;

/** A node of the tree that groups instances for drawing. Here, a single leaf holds all instances. */
struct FClusterNode
{
	FVector3f BoundMin;
	FVector3f BoundMax;
	int32 FirstChild = INDEX_NONE;
	int32 LastChild = INDEX_NONE;
	int32 FirstInstance = 0;
	int32 LastInstance = INDEX_NONE;
};

/** Instances in large numbers, such as foliage and buildings. */
UCLASS()
class ENGINE_API UHierarchicalInstancedStaticMeshComponent : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()

public:
	~UHierarchicalInstancedStaticMeshComponent() override;
	/** Returns the instances in drawing order, which here is the order of their indices. */
	TArray<int32> GetSortedInstances() const;

	/**
	 * Returns the instances whose bounds touch the sphere. The first search creates an index of all locations, which is then kept up to
	 * date.
	 */
	TArray<int32> GetInstancesOverlappingSphere(
		const FVector& center, float radius, bool sphereInWorldSpace = true) const override;

	/** Creates the tree from matrices. Any thread. */
	static void BuildTreeAnyThread(TArray<FMatrix>& instanceTransforms, TArray<float>& customDataFloats,
		int32 numCustomDataFloats, const FBox& meshBox, TArray<FClusterNode>& outClusterTree, TArray<int32>& outSortedInstances,
		TArray<int32>& outInstanceReorderTable, int32& outOcclusionLayerNum, int32 maxInstancesPerLeaf,
		bool generateInstanceScalingRange);
	/** Shows instances that another thread has built. The component itself then has no instances. */
	void AcceptPrebuiltTree(TArray<FInstancedStaticMeshInstanceData>& instanceData, TArray<FClusterNode>& clusterTree,
		int32 occlusionLayerNumNodes, int32 numBuiltRenderInstances);

protected:
	void OnInstancePlaced(int32 index) override;
	void OnInstanceLeaves(int32 index, bool isRemoved) override;
	void OnInstancesCleared() override;

private:
	const FInstanceColumns& GetColumns() const;

	TArray<FClusterNode> ClusterTree;
	/** Null until the first search. Atomic, because several threads may create it at the same time. */
	mutable std::atomic<FInstanceColumns*> Columns = nullptr;
};
