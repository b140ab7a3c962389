#pragma once

#include "Components/PrimitiveComponent.h"
#include "ShapeComponent.generated.h"

/** Base class of simple invisible shapes. By default, they overlap other components but do not block them. */
UCLASS(Abstract)
class ENGINE_API UShapeComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UShapeComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	TSharedPtr<const FCollisionGeometry> GetCollisionGeometry() const override;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;

protected:
	virtual FCollisionShape GetUnscaledShape() const { return {}; }
	/** Has to be called after the size was changed. Updates the body, the bounds and the overlaps. */
	void OnShapeChanged(bool updateOverlaps);

private:
	/** Created on first use. */
	mutable TSharedPtr<const FCollisionGeometry> Geometry;
};
