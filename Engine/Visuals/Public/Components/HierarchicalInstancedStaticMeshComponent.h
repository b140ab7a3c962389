#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "HierarchicalInstancedStaticMeshComponent.generated.h"

#include <atomic>

class FInstanceColumns;
class FStaticMeshInstanceData;

/** Instances that lie together in a tree for drawing. One leaf holds them all here. */
struct FClusterNode
{
	FVector3f BoundMin;
	FVector3f BoundMax;
	int32 FirstChild = INDEX_NONE;
	int32 LastChild = INDEX_NONE;
	int32 FirstInstance = 0;
	int32 LastInstance = INDEX_NONE;
};

/** Instances in great numbers: foliage, buildings. */
UCLASS()
class ENGINE_API UHierarchicalInstancedStaticMeshComponent : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()

public:
	~UHierarchicalInstancedStaticMeshComponent() override;
	/** In the order in which they are drawn: their own. */
	TArray<int32> GetSortedInstances() const;

	/** Those whose bounds touch the sphere. The first search makes an index of all places, which then follows every change. */
	TArray<int32> GetInstancesOverlappingSphere(
		const FVector& center, float radius, bool sphereInWorldSpace = true) const override;

	/** Makes the tree from matrices alone. Any thread. */
	static void BuildTreeAnyThread(TArray<FMatrix>& instanceTransforms, TArray<float>& customDataFloats,
		int32 numCustomDataFloats, const FBox& meshBox, TArray<FClusterNode>& outClusterTree, TArray<int32>& outSortedInstances,
		TArray<int32>& outInstanceReorderTable, int32& outOcclusionLayerNum, int32 maxInstancesPerLeaf,
		bool generateInstanceScalingRange);
	/** Shows what was built elsewhere. The component itself then has no instances. */
	void AcceptPrebuiltTree(TArray<FInstancedStaticMeshInstanceData>& instanceData, TArray<FClusterNode>& clusterTree,
		int32 occlusionLayerNumNodes, int32 numBuiltRenderInstances);

protected:
	void OnInstancePlaced(int32 index) override;
	void OnInstanceLeaves(int32 index, bool isRemoved) override;
	void OnInstancesCleared() override;

private:
	const FInstanceColumns& GetColumns() const;

	TArray<FClusterNode> ClusterTree;
	/** Null until somebody searches. Several threads may begin at once. */
	mutable std::atomic<FInstanceColumns*> Columns = nullptr;
};
