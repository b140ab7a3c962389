#pragma once

#include "Async/AsyncWork.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/InstancedStaticMesh.h"
#include "Math/Interval.h"
#include "UObject/WeakObjectPtrTemplates.h"

class UGrassInstancedStaticMeshComponent;

/** Strews the plants of one type over one cliff. All that it reads are copies: cliff and type may go meanwhile. */
class FQPAsyncCliffGrassBuilderTask : public FNonAbandonableTask
{
public:
	void DoWork();
	/** Shows what was built. Game thread. */
	void Apply();

	TWeakObjectPtr<UGrassInstancedStaticMeshComponent> mComponent;
	FString mCliffName;
	FTransform mCliffTransform;
	TArray<uint32> mIndices;
	TArray<FVector3f> mVertices;
	/** Plants on a square unit. */
	double mDensity = 0.;
	/** 0 level, 180 upright. */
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
	/** Nothing grows over the edge of what is flat. */
	static void KeepOffBorders(TArray<FTriangle>& triangles);
	TArray<FMatrix> Strew(const TArray<FTriangle>& triangles) const;

	TArray<FInstancedStaticMeshInstanceData> mInstanceData;
	FStaticMeshInstanceData mInstanceBuffer = FStaticMeshInstanceData(true);
	TArray<FClusterNode> mClusterTree;
	int32 mOcclusionLayerNum = 0;
};
