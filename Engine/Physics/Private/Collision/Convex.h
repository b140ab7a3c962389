#pragma once

#include "Containers/ArrayView.h"
#include "Math/Box.h"
#include "Math/Vector.h"

struct FCollisionPart;

/** The points of a hull about its centre, its face normals and edge directions, as they stand in the world. */
struct FPosedHull
{
	TArray<FVector, TInlineAllocator<24>> Points;
	TArray<FVector, TInlineAllocator<24>> Normals;
	TArray<FVector, TInlineAllocator<24>> Edges;
};

/**
 * A convex solid in the world: a core, and a radius around it.
 *
 * All tests of the narrow phase work on pairs of these. The core of a sphere is a point, that of a capsule a line; boxes
 * and hulls are all core, with radius 0.
 */
struct FConvex
{
	FVector Center;
	double Radius = 0;
	/** The core reaches from the centre so far both ways along each of these: along none in a sphere, one in a capsule, three in a box. */
	int32 AxisCount = 0;
	FVector Axes[3];
	double Extents[3];
	/** Takes the place of the axes when there is one. */
	const FPosedHull* Hull = nullptr;

	FConvex() = default;
	/** A point, for lines. */
	explicit FConvex(const FVector& point) : Center(point) {}
	/** Puts a part where its body stands. The hull is filled only when the part is one, and must outlive this. */
	FConvex(const FCollisionPart& part, const FTransform& transform, FPosedHull& hull);

	bool IsPoint() const { return !Hull && AxisCount == 0 && Radius == 0; }
	/** The core's farthest point in a direction, seen from the centre. */
	FVector GetSupport(const FVector& direction) const;
	/** How far the core reaches along a direction and against it, seen from the centre. */
	void Project(const FVector& direction, double& outMin, double& outMax) const;
	/** Of each pair of faces that look opposite ways, a box names one. */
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
