#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "Math/RenderTransform.h"
#include "QPConveyorInstanceMeshBucket.generated.h"

/**
 * Draws a fixed number of items of one kind. Where they are is written straight into the picture's copy of the instances, so that
 * moving items cost no changes of components.
 */
UCLASS(Transient)
class VARNHOLT_API UQPConveyorInstanceMeshBucket : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()
public:
	static constexpr int32 NumInstances = 32;

	UQPConveyorInstanceMeshBucket();

	/** Before it is registered. */
	void Init(UStaticMesh* mesh);
	/** What is missing to a full bucket is not drawn; an empty one is hidden. */
	void SubmitToGPU(TConstArrayView<FRenderTransform> current, TConstArrayView<FRenderTransform> previous);
	/** Those that are drawn. */
	TConstArrayView<FRenderTransform> GetDrawn() const;

	/** Wherever its items are, it is never out of sight: belts are sorted out before. */
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	FPrimitiveSceneProxy* CreateSceneProxy() override;

private:
	int32 mNumDrawn = 0;
};
