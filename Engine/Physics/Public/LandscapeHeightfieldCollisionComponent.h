#pragma once

#include "Components/PrimitiveComponent.h"
#include "LandscapeHeightfieldCollisionComponent.generated.h"

/**
 * Terrain that consists of a grid of heights. It blocks objects from above and from below.
 *
 * The distance between two neighboring heights is 1 cm, multiplied by the component's scale.
 */
UCLASS()
class ENGINE_API ULandscapeHeightfieldCollisionComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit ULandscapeHeightfieldCollisionComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Sets the heights of all rows, one row after the other. Each row is parallel to X and has `columns` heights. */
	void SetHeights(int32 columns, TArray<float> heights);
	TSharedPtr<const FCollisionGeometry> GetCollisionGeometry() const override;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;

private:
	UPROPERTY()
	int32 Columns = 0;
	UPROPERTY()
	TArray<float> Heights;
	/** Created on first use. */
	mutable TSharedPtr<const FCollisionGeometry> Geometry;
};
