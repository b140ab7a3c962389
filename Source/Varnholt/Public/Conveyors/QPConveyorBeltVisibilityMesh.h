#pragma once

#include "Components/PrimitiveComponent.h"
#include "QPConveyorBeltVisibilityMesh.generated.h"

class AQPBuildableConveyorBase;
class UInstancedStaticMeshComponent;
class UStaticMesh;
struct FConveyorBeltItem;

/**
 * Says when a conveyor comes into sight, so that somebody draws its items. It has the conveyor's bounds and nothing to draw.
 *
 * In the older way of showing items, which players can choose, it is that somebody itself: each conveyor has meshes of its own.
 */
UCLASS(Transient)
class VARNHOLT_API UQPConveyorBeltVisibilityMesh : public UPrimitiveComponent
{
	GENERATED_BODY()
public:
	UQPConveyorBeltVisibilityMesh();

	/** Null when it has gone. */
	AQPBuildableConveyorBase* GetConveyor() const;
	/** Somebody draws its items: it has nothing to say until that ends. */
	void SetRelevant(bool isRelevant) { mIsRelevant = isRelevant; }

	// Any thread, but one at a time.

	/** How far apart the places are between which others are guessed. */
	void SetPlaceDistance(float distance);
	/** Where an item at that offset is. The first question takes a while. */
	FTransform GetPlace(float offset);
	/** Remembers where its items are drawn. Answers where they were the last time. */
	TArray<float> NoteOffsets(const TArray<FConveyorBeltItem>& items);

	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	bool ShouldReportVisibility() const override { return !mIsRelevant; }
	void ReportVisibility() override;
	void TickComponent(float dt, ELevelTick tickType, FActorComponentTickFunction* tickFunction) override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;

private:
	/** Brings the conveyor's own meshes to where its items are. */
	void TickItemTransforms();
	UInstancedStaticMeshComponent* AddItemMesh(UStaticMesh* mesh) const;
	void DestroyVisualItems();

	/** For each kind of item on the conveyor, and for the shelves of a lift. */
	UPROPERTY()
	TMap<TObjectPtr<UObject>, TObjectPtr<UInstancedStaticMeshComponent>> mItemMeshMap;
	/** Places along the way, at equal distances. */
	TArray<FTransform> mPlaces;
	float mPlaceDistance = 30.f;
	TArray<float> mOffsets;
	bool mIsRelevant = false;
};
