#pragma once

#include "CollisionShape.h"
#include "Containers/Array.h"
#include "Math/Box.h"
#include "Math/Transform.h"
#include "Templates/SharedPointer.h"

class FHeightField;

/** The convex hull of some points, with flat faces. */
class ENGINE_API FConvexHull
{
public:
	/** Creates the hull of these points. It never collides if all points are in one plane. */
	explicit FConvexHull(TArrayView<const FVector> points);

	const TArray<FVector>& GetPoints() const { return Points; }
	/** Outward normals, one for each face. */
	const TArray<FVector>& GetNormals() const { return Normals; }
	/** Directions of the edges, without duplicates. */
	const TArray<FVector>& GetEdges() const { return Edges; }

private:
	TArray<FVector> Points;
	TArray<FVector> Normals;
	TArray<FVector> Edges;
};

/** A convex part of a collision geometry, placed in the geometry's local space. */
struct FCollisionPart
{
	FCollisionShape Shape;
	FVector Center;
	FQuat Rotation;
	/** Convex hull of this part. If set, it is used instead of the shape. */
	TSharedPtr<const FConvexHull> Hull;

	FCollisionPart(
		const FCollisionShape& shape, const FVector& center = FVector::ZeroVector, const FQuat& rotation = FQuat::Identity)
		: Shape(shape), Center(center), Rotation(rotation)
	{
	}
	explicit FCollisionPart(TSharedPtr<const FConvexHull> hull) : Hull(MoveTemp(hull)) {}
};

/**
 * Collision geometry of bodies: convex parts or a height field. Never changes, so bodies can share it.
 *
 * The transform of a body scales the geometry. Boxes and hulls are scaled along each axis, and spheres by the smallest factor. The radius
 * of a capsule is scaled by the smaller of X and Y, and its length by Z.
 */
class ENGINE_API FCollisionGeometry
{
public:
	explicit FCollisionGeometry(TArray<FCollisionPart> parts);
	explicit FCollisionGeometry(TSharedRef<const FHeightField> heightField);

	const TArray<FCollisionPart>& GetParts() const { return Parts; }
	const FHeightField* GetHeightField() const { return HeightField.Get(); }
	bool IsEmpty() const { return Parts.IsEmpty() && !HeightField; }
	FBox GetBounds(const FTransform& transform) const;
	const FBox& GetLocalBounds() const { return LocalBounds; }

private:
	TArray<FCollisionPart> Parts;
	TSharedPtr<const FHeightField> HeightField;
	FBox LocalBounds;
};
