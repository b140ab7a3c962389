#pragma once

#include "Components/PrimitiveComponent.h"
#include "QPConveyorBeltVisibilityMesh.generated.h"

class AQPBuildableConveyorBase;
class UInstancedStaticMeshComponent;
class UStaticMesh;
struct FConveyorBeltItem;

/**
 * Reports that a conveyor has come into view, so that its items are drawn. Has the bounds of the conveyor, but draws nothing itself.
 *
 * With the legacy renderer, which players can choose, this component also draws the items, using mesh components of its own.
 */
UCLASS(Transient)
class VARNHOLT_API UQPConveyorBeltVisibilityMesh : public UPrimitiveComponent
{
	GENERATED_BODY()
public:
	UQPConveyorBeltVisibilityMesh();

	/** Returns null if the conveyor is being destroyed. */
	AQPBuildableConveyorBase* GetConveyor() const;
	/** Sets whether the conveyor's items are drawn. If not, the scene calls ReportVisibility when this component comes into view. */
	void SetRelevant(bool isRelevant) { mIsRelevant = isRelevant; }

	// Can be called on any thread, but not on several threads at the same time

	/** Sets the distance between the cached transforms along the conveyor, in cm. Positions in between are interpolated. */
	void SetPlaceDistance(float distance);
	/** World transform of an item at an offset. The first call is slow, because it fills the cache. */
	FTransform GetPlace(float offset);
	/** Stores the offsets at which the items are drawn now. Returns the offsets of the previous call. */
	TArray<float> NoteOffsets(const TArray<FConveyorBeltItem>& items);

	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	bool ShouldReportVisibility() const override { return !mIsRelevant; }
	void ReportVisibility() override;
	void TickComponent(float dt, ELevelTick tickType, FActorComponentTickFunction* tickFunction) override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;

private:
	/** Legacy renderer: moves the mesh instances to the current positions of the items. */
	void TickItemTransforms();
	UInstancedStaticMeshComponent* AddItemMesh(UStaticMesh* mesh) const;
	void DestroyVisualItems();

	/** Legacy renderer: one component for each class of item on the conveyor, and one for the shelves of a lift. */
	UPROPERTY()
	TMap<TObjectPtr<UObject>, TObjectPtr<UInstancedStaticMeshComponent>> mItemMeshMap;
	/** Cached transforms along the conveyor, mPlaceDistance apart. */
	TArray<FTransform> mPlaces;
	float mPlaceDistance = 30.f;
	TArray<float> mOffsets;
	bool mIsRelevant = false;
};
