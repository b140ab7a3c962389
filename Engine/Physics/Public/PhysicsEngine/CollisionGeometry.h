#pragma once

#include "CollisionShape.h"
#include "Containers/Array.h"
#include "Math/Box.h"
#include "Math/Transform.h"
#include "Templates/SharedPointer.h"

class FHeightField;

/** A solid with flat faces: the hull around some points. */
class ENGINE_API FConvexHull
{
public:
	/** Points inside and on the hull are harmless. Without four points that span a space it has no faces, and collides with nothing. */
	explicit FConvexHull(TArrayView<const FVector> points);

	const TArray<FVector>& GetPoints() const { return Points; }
	/** Outward, one for each face. */
	const TArray<FVector>& GetNormals() const { return Normals; }
	/** The directions in which edges run, each once. */
	const TArray<FVector>& GetEdges() const { return Edges; }

private:
	TArray<FVector> Points;
	TArray<FVector> Normals;
	TArray<FVector> Edges;
};

/** One convex part of a solid, placed in the solid's own space. */
struct FCollisionPart
{
	FCollisionShape Shape;
	FVector Center;
	FQuat Rotation;
	/** Takes the shape's place when there is one. */
	TSharedPtr<const FConvexHull> Hull;

	FCollisionPart(
		const FCollisionShape& shape, const FVector& center = FVector::ZeroVector, const FQuat& rotation = FQuat::Identity)
		: Shape(shape), Center(center), Rotation(rotation)
	{
	}
	explicit FCollisionPart(TSharedPtr<const FConvexHull> hull) : Hull(MoveTemp(hull)) {}
};

/**
 * What bodies are made of: convex parts, or a height field.
 *
 * Never changes, so any number of bodies share one. A body scales it: boxes and hulls along the axes, spheres by the
 * least scale of all, capsules by the lesser of X and Y about the axis and by Z along it.
 */
class ENGINE_API FCollisionGeometry
{
public:
	explicit FCollisionGeometry(TArray<FCollisionPart> parts);
	explicit FCollisionGeometry(TSharedRef<const FHeightField> heightField);

	const TArray<FCollisionPart>& GetParts() const { return Parts; }
	const FHeightField* GetHeightField() const { return HeightField.Get(); }
	/** Whether there is nothing to collide with. */
	bool IsEmpty() const { return Parts.IsEmpty() && !HeightField; }
	FBox GetBounds(const FTransform& transform) const;
	const FBox& GetLocalBounds() const { return LocalBounds; }

private:
	TArray<FCollisionPart> Parts;
	TSharedPtr<const FHeightField> HeightField;
	FBox LocalBounds;
};
