#pragma once

#include "Containers/ArrayView.h"
#include "Math/Box.h"
#include "Math/Vector.h"

struct FCollisionPart;

/** Points of a hull relative to its center, face normals and edge directions, all in world orientation. */
struct FPosedHull
{
	TArray<FVector, TInlineAllocator<24>> Points;
	TArray<FVector, TInlineAllocator<24>> Normals;
	TArray<FVector, TInlineAllocator<24>> Edges;
};

/**
 * A convex solid in world space: a core, and a radius around it.
 *
 * All collision tests work on pairs of these. The core of a sphere is a point, that of a capsule a line. Boxes and hulls consist only of
 * the core and have radius 0.
 */
struct FConvex
{
	FVector Center;
	double Radius = 0;
	/** Number of axes along which the core extends from the center in both directions: 0 for a sphere, 1 for a capsule, 3 for a box. */
	int32 AxisCount = 0;
	FVector Axes[3];
	double Extents[3];
	/** Replaces the axes if set. */
	const FPosedHull* Hull = nullptr;

	FConvex() = default;
	/** A point, for line traces. */
	explicit FConvex(const FVector& point) : Center(point) {}
	/** Transforms a part to world space. `hull` is filled only if the part is a hull, and has to outlive this object. */
	FConvex(const FCollisionPart& part, const FTransform& transform, FPosedHull& hull);

	bool IsPoint() const { return !Hull && AxisCount == 0 && Radius == 0; }
	/** Returns the core's farthest point in a direction, relative to the center. */
	FVector GetSupport(const FVector& direction) const;
	/** Returns the range of the core along a direction, relative to the center. */
	void Project(const FVector& direction, double& outMin, double& outMax) const;
	/** Boxes return only one normal for each pair of opposite faces. */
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
