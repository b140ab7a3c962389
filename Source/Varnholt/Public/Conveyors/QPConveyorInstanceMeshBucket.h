#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "Math/RenderTransform.h"
#include "QPConveyorInstanceMeshBucket.generated.h"

/**
 * Draws up to NumInstances items of one class.
 *
 * Transforms are written directly into the render proxy, because changing the component for every moving item would be slow.
 */
UCLASS(Transient)
class VARNHOLT_API UQPConveyorInstanceMeshBucket : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()
public:
	static constexpr int32 NumInstances = 32;

	UQPConveyorInstanceMeshBucket();

	/** Has to be called before the component is registered. */
	void Init(UStaticMesh* mesh);
	/** Sets the transforms of this frame and of the previous one. Hides the component if there are none. */
	void SubmitToGPU(TConstArrayView<FRenderTransform> current, TConstArrayView<FRenderTransform> previous);
	TConstArrayView<FRenderTransform> GetDrawn() const;

	/** Returns unlimited bounds, so that the component is never culled. Belts that are out of view are skipped earlier. */
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	FPrimitiveSceneProxy* CreateSceneProxy() override;

private:
	int32 mNumDrawn = 0;
};
