#pragma once

#include "Math/Vector.h"

namespace ECollisionShape
{
	enum Type : int
	{
		Line,
		Box,
		Sphere,
		Capsule,
	};
}

/** Shape of a query. Capsules stand along Z, and their half height includes the caps. */
struct FCollisionShape
{
	constexpr FCollisionShape() = default;
	static constexpr FCollisionShape MakeBox(const FVector& halfExtent) { return {ECollisionShape::Box, halfExtent}; }
	static constexpr FCollisionShape MakeSphere(float radius) { return {ECollisionShape::Sphere, FVector(radius, 0, 0)}; }
	static constexpr FCollisionShape MakeCapsule(float radius, float halfHeight)
	{
		return {ECollisionShape::Capsule, FVector(radius, 0, halfHeight)};
	}
	static constexpr FCollisionShape MakeCapsule(const FVector& extent) { return MakeCapsule(float(extent.X), float(extent.Z)); }

	constexpr bool IsSphere() const { return ShapeType == ECollisionShape::Sphere; }
	constexpr bool IsCapsule() const { return ShapeType == ECollisionShape::Capsule; }
	/** Returns true if the shape has no size. Sweeping such a shape is a line trace. */
	bool IsNearlyZero() const { return Size.IsNearlyZero(); }

	constexpr FVector GetBox() const { return Size; }
	constexpr float GetSphereRadius() const { return float(Size.X); }
	constexpr float GetCapsuleRadius() const { return float(Size.X); }
	constexpr float GetCapsuleHalfHeight() const { return float(Size.Z); }
	/** Returns half the size of the box around the shape. */
	constexpr FVector GetExtent() const
	{
		return IsSphere() ? FVector(Size.X) : IsCapsule() ? FVector(Size.X, Size.X, FMath::Max(Size.X, Size.Z)) : Size;
	}

	ECollisionShape::Type ShapeType = ECollisionShape::Line;

private:
	constexpr FCollisionShape(ECollisionShape::Type type, const FVector& size) : ShapeType(type), Size(size) {}

	/** For a box, half its size. For other shapes, X is the radius. For a capsule, Z is the half height. */
	FVector Size;
};
