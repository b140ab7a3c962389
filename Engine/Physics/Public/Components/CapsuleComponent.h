#pragma once

#include "Components/ShapeComponent.h"
#include "CapsuleComponent.generated.h"

/**
 * Collision shape of an upright capsule. The half height includes the caps. The component's scale changes the radius by the smaller of X
 * and Y, and the height by Z.
 */
UCLASS()
class ENGINE_API UCapsuleComponent : public UShapeComponent
{
	GENERATED_BODY()

public:
	void SetCapsuleSize(float radius, float halfHeight, bool updateOverlaps = true);
	void SetCapsuleHalfHeight(float halfHeight, bool updateOverlaps = true)
	{
		SetCapsuleSize(CapsuleRadius, halfHeight, updateOverlaps);
	}
	void InitCapsuleSize(float radius, float halfHeight)
	{
		CapsuleRadius = FMath::Max(0.f, radius);
		CapsuleHalfHeight = FMath::Max3(0.f, halfHeight, radius);
	}
	float GetShapeScale() const;
	float GetUnscaledCapsuleRadius() const { return CapsuleRadius; }
	float GetUnscaledCapsuleHalfHeight() const { return CapsuleHalfHeight; }
	float GetScaledCapsuleRadius() const;
	float GetScaledCapsuleHalfHeight() const;
	void GetScaledCapsuleSize(float& outRadius, float& outHalfHeight) const
	{
		outRadius = GetScaledCapsuleRadius();
		outHalfHeight = GetScaledCapsuleHalfHeight();
	}
	FCollisionShape GetCollisionShape(float inflation = 0.f) const override;
	void GetSimpleCollisionCylinder(float& outRadius, float& outHalfHeight) const override
	{
		GetScaledCapsuleSize(outRadius, outHalfHeight);
	}

protected:
	FCollisionShape GetUnscaledShape() const override { return FCollisionShape::MakeCapsule(CapsuleRadius, CapsuleHalfHeight); }

	UPROPERTY()
	float CapsuleHalfHeight = 44.f;
	UPROPERTY()
	float CapsuleRadius = 22.f;
};
