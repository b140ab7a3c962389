#pragma once

#include "Components/PrimitiveComponent.h"
#include "ShapeComponent.generated.h"

/** A simple shape that is met but not seen. Triggers, unless their profile says otherwise. */
UCLASS(Abstract)
class ENGINE_API UShapeComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UShapeComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	TSharedPtr<const FCollisionGeometry> GetCollisionGeometry() const override;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;

protected:
	/** The size before the component's scale. */
	virtual FCollisionShape GetUnscaledShape() const { return {}; }
	/** The shape's size has changed: body, bounds and overlaps follow. */
	void OnShapeChanged(bool updateOverlaps);

private:
	/** Made on first use. */
	mutable TSharedPtr<const FCollisionGeometry> Geometry;
};
