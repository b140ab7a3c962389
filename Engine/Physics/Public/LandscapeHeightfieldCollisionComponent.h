#pragma once

#include "Components/PrimitiveComponent.h"
#include "LandscapeHeightfieldCollisionComponent.generated.h"

/**
 * Terrain with a grid of heights. It blocks objects from above and from below.
 *
 * The samples are one unit apart, before the component's scale.
 */
UCLASS()
class ENGINE_API ULandscapeHeightfieldCollisionComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit ULandscapeHeightfieldCollisionComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Sets the heights row by row. Each row runs along X and has `columns` values. */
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
