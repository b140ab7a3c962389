#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "HierarchicalInstancedStaticMeshComponent.generated.h"

#include <atomic>

class FInstanceColumns;
class FStaticMeshInstanceData;

/**
 * Node of a tree that groups instances, so that many of them can be drawn together. The trees in this module consist of a single node with
 * all instances.
 */
struct FClusterNode
{
	FVector3f BoundMin;
	FVector3f BoundMax;
	int32 FirstChild = INDEX_NONE;
	int32 LastChild = INDEX_NONE;
	int32 FirstInstance = 0;
	int32 LastInstance = INDEX_NONE;
};

/** Component for very many instances of a mesh, such as plants or parts of buildings. */
UCLASS()
class ENGINE_API UHierarchicalInstancedStaticMeshComponent : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()

public:
	~UHierarchicalInstancedStaticMeshComponent() override;
	/** Returns the indices of all instances: the numbers from 0 to GetInstanceCount() - 1. */
	TArray<int32> GetSortedInstances() const;

	/** Returns the instances whose bounds touch the sphere. The first search creates a grid, which is then kept up to date. */
	TArray<int32> GetInstancesOverlappingSphere(
		const FVector& center, float radius, bool sphereInWorldSpace = true) const override;

	/** Creates a tree of FClusterNode for instances that are given as matrices. May be called on any thread. */
	static void BuildTreeAnyThread(TArray<FMatrix>& instanceTransforms, TArray<float>& customDataFloats,
		int32 numCustomDataFloats, const FBox& meshBox, TArray<FClusterNode>& outClusterTree, TArray<int32>& outSortedInstances,
		TArray<int32>& outInstanceReorderTable, int32& outOcclusionLayerNum, int32 maxInstancesPerLeaf,
		bool generateInstanceScalingRange);
	/**
	 * Draws instances that a worker thread has prepared. They do not count as instances of the component, so GetInstanceCount returns 0.
	 */
	void AcceptPrebuiltTree(TArray<FInstancedStaticMeshInstanceData>& instanceData, TArray<FClusterNode>& clusterTree,
		int32 occlusionLayerNumNodes, int32 numBuiltRenderInstances);

protected:
	void OnInstancePlaced(int32 index) override;
	void OnInstanceLeaves(int32 index, bool isRemoved) override;
	void OnInstancesCleared() override;

private:
	const FInstanceColumns& GetColumns() const;

	TArray<FClusterNode> ClusterTree;
	/** Grid for searches by location. Null until the first search. Atomic, because several threads may create it. */
	mutable std::atomic<FInstanceColumns*> Columns = nullptr;
};
