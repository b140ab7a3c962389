#pragma once

#include "Components/PrimitiveComponent.h"
#include "LandscapeHeightfieldCollisionComponent.generated.h"

/**
 * Ground to walk and drive on: a grid of heights, which stops what comes from above and from below.
 *
 * The samples stand one unit apart before the component's scale.
 */
UCLASS()
class ENGINE_API ULandscapeHeightfieldCollisionComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit ULandscapeHeightfieldCollisionComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** The heights go along X first, `columns` of them to a row. */
	void SetHeights(int32 columns, TArray<float> heights);
	TSharedPtr<const FCollisionGeometry> GetCollisionGeometry() const override;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;

private:
	UPROPERTY()
	int32 Columns = 0;
	UPROPERTY()
	TArray<float> Heights;
	/** Made on first use. */
	mutable TSharedPtr<const FCollisionGeometry> Geometry;
};
