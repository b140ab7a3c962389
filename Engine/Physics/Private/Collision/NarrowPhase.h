#pragma once

#include "Collision/Convex.h"

// Tests between two convex solids, in double precision. Boxes and hulls are tested against the planes that could part
// them, which is exact; whatever is round, by the distance of the cores.

/**
 * How deep two solids must reach into each other to count as overlapping. Less is a touch: what stands flush must neither
 * overlap nor hold up what slides along it, however its place was rounded.
 */
inline constexpr double ContactTolerance = 1e-4;

/** The nearest points of two cores. */
struct FCoreDistance
{
	/** 0 when they meet. */
	double Distance = 0;
	/** Unit, from the second to the first; zero when they meet. */
	FVector Normal;
	FVector OnFirst;
	FVector OnSecond;
};
FCoreDistance GetCoreDistance(const FConvex& first, const FConvex& second);

/**
 * How far the first must move, and where to, to be free of the second. Negative: so far are they apart, at least. Solids that are
 * farther apart than the margin are not looked at more closely.
 */
struct FPenetration
{
	double Depth = 0;
	FVector Normal;
};
FPenetration GetPenetration(const FConvex& first, const FConvex& second, double margin = DBL_MAX);
/** The same question as whether the penetration exceeds the tolerance, answered sooner. */
bool DoOverlap(const FConvex& first, const FConvex& second);

/** Where a moving solid first touches another. */
struct FImpact
{
	/** As a fraction of the way. */
	double Time = 0;
	/** Unit, from the second to the first: where they touch, or the way out when it begins inside. */
	FVector Normal;
	/** 0 unless it begins inside. */
	double Depth = 0;
};
/** False when it passes, or only touches. */
bool Sweep(const FConvex& moving, const FVector& way, const FConvex& other, FImpact& outImpact);

/** A place where two solids meet that touch along a normal, which points from the second to the first. */
FVector GetContactPoint(const FConvex& first, const FConvex& second, const FVector& normal);
/** The normal of the face at a place of the surface that most opposes a direction; `normal` where the solid is round. */
FVector GetFaceNormal(const FConvex& solid, const FVector& place, const FVector& direction, const FVector& normal);
