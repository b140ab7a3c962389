#pragma once

#include "Containers/ArrayView.h"
#include "Math/Box.h"
#include "Math/Vector.h"

struct FCollisionPart;

/** Data of a convex hull in world orientation: points relative to its center, face normals and edge directions. */
struct FPosedHull
{
	TArray<FVector, TInlineAllocator<24>> Points;
	TArray<FVector, TInlineAllocator<24>> Normals;
	TArray<FVector, TInlineAllocator<24>> Edges;
};

/**
 * A convex solid in world space, used by all collision tests. It consists of a core and a radius around the core.
 *
 * The core of a sphere is a point, and the core of a capsule is a line. Boxes and hulls have the radius 0.
 */
struct FConvex
{
	FVector Center;
	double Radius = 0;
	/** Number of elements used in Axes and Extents: 0 for a sphere, 1 for a capsule, 3 for a box. */
	int32 AxisCount = 0;
	FVector Axes[3];
	double Extents[3];
	/** Convex hull that forms the core. If set, it is used instead of the axes. */
	const FPosedHull* Hull = nullptr;

	FConvex() = default;
	/** A point, for line traces. */
	explicit FConvex(const FVector& point) : Center(point) {}
	/** Transforms a part to world space. `hull` is used only for convex hulls, and has to outlive this object. */
	FConvex(const FCollisionPart& part, const FTransform& transform, FPosedHull& hull);

	bool IsPoint() const { return !Hull && AxisCount == 0 && Radius == 0; }
	/** Returns the farthest point of the solid in the given direction, as an offset from Center. Ignores the radius. */
	FVector GetSupport(const FVector& direction) const;
	/** Returns how far the solid extends along a direction, relative to its center. Ignores the radius. */
	void Project(const FVector& direction, double& outMin, double& outMax) const;
	/** Returns the face normals. For a box, there is only one normal for each pair of opposite faces. */
	TArrayView<const FVector> GetNormals() const
	{
		return Hull ? TArrayView<const FVector>(Hull->Normals) : TArrayView<const FVector>(Axes, AxisCount == 3 ? 3 : 0);
	}
	TArrayView<const FVector> GetEdges() const
	{
		return Hull ? TArrayView<const FVector>(Hull->Edges) : TArrayView<const FVector>(Axes, AxisCount);
	}
	FBox GetBounds() const;
};
