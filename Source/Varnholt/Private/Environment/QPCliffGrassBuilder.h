#pragma once

#include "Async/AsyncWork.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/InstancedStaticMesh.h"
#include "Math/Interval.h"
#include "UObject/WeakObjectPtrTemplates.h"

class UGrassInstancedStaticMeshComponent;

/** Places the plants of one foliage type on one cliff. Works only on copies, because cliff and type may be destroyed in the meantime. */
class FQPAsyncCliffGrassBuilderTask : public FNonAbandonableTask
{
public:
	void DoWork();
	/** Shows the plants. Game thread only. */
	void Apply();

	TWeakObjectPtr<UGrassInstancedStaticMeshComponent> mComponent;
	FString mCliffName;
	FTransform mCliffTransform;
	TArray<uint32> mIndices;
	TArray<FVector3f> mVertices;
	/** Number of plants per cm² */
	double mDensity = 0.;
	/** Range of slopes on which the plants grow, from 0 (horizontal) to 180 (vertical). Not in degrees, but (1 - normal.Z) * 180 */
	FFloatInterval mSlope;
	FFloatInterval mScale;
	FBox mMeshBounds;

private:
	struct FTriangle
	{
		FVector Corners[3];
		FVector Normal;
		float Area;
	};

	TArray<FTriangle> FindFlatTriangles() const;
	/** Removes or shrinks the triangles at the edge of the flat area, so that no plants grow there. */
	static void KeepOffBorders(TArray<FTriangle>& triangles);
	TArray<FMatrix> Strew(const TArray<FTriangle>& triangles) const;

	TArray<FInstancedStaticMeshInstanceData> mInstanceData;
	FStaticMeshInstanceData mInstanceBuffer = FStaticMeshInstanceData(true);
	TArray<FClusterNode> mClusterTree;
	int32 mOcclusionLayerNum = 0;
};
