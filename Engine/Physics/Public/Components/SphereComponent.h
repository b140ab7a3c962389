#pragma once

#include "Components/ShapeComponent.h"
#include "SphereComponent.generated.h"

UCLASS()
class ENGINE_API USphereComponent : public UShapeComponent
{
	GENERATED_BODY()

public:
	void SetSphereRadius(float radius, bool updateOverlaps = true);
	void InitSphereRadius(float radius) { SphereRadius = radius; }
	/** Returns the radius, scaled by the smallest of the three scale factors. */
	float GetScaledSphereRadius() const { return SphereRadius * float(GetComponentScale().GetAbs().GetMin()); }
	FCollisionShape GetCollisionShape(float inflation = 0.f) const override;

protected:
	FCollisionShape GetUnscaledShape() const override { return FCollisionShape::MakeSphere(SphereRadius); }

	UPROPERTY()
	float SphereRadius = 32.f;
};
