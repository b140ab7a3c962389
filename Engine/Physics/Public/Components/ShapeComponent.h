#pragma once

#include "Components/PrimitiveComponent.h"
#include "ShapeComponent.generated.h"

/** A simple invisible shape. Uses an overlap-only collision profile by default. */
UCLASS(Abstract)
class ENGINE_API UShapeComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UShapeComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	TSharedPtr<const FCollisionGeometry> GetCollisionGeometry() const override;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;

protected:
	/** Returns the shape without the component's scale. */
	virtual FCollisionShape GetUnscaledShape() const { return {}; }
	/** Called when the size has changed. Updates body, bounds and overlaps. */
	void OnShapeChanged(bool updateOverlaps);

private:
	/** Created on first use. */
	mutable TSharedPtr<const FCollisionGeometry> Geometry;
};
