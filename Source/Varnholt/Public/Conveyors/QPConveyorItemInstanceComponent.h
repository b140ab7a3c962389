#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "QPConveyorItemInstanceComponent.generated.h"

/** Draws items that move in each frame. To save time, its bounds only change when an item leaves them. */
UCLASS()
class VARNHOLT_API UQPConveyorItemInstanceComponent : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()
public:
	/**
	 * Calculates new bounds if one of the items leaves the current ones. Uses the transforms from index `first` up to, but not including,
	 * `end`. They are in world space.
	 */
	void UpdateCustomBounds(const TArray<FTransform>& transforms, int32 first, int32 end);
	/** Applies the bounds that UpdateCustomBounds has calculated. */
	void UpdateRenderState_internal();
	const FBoxSphereBounds& GetCustomBounds() const { return mCustomBounds; }
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override { return mCustomBounds; }

private:
	FBoxSphereBounds mCustomBounds;
	/** True if mCustomBounds were changed, but not applied yet. */
	bool mIsRenderStateDirty = false;
};
