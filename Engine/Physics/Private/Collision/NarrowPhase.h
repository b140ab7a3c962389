#pragma once

#include "Collision/Convex.h"

// Tests between two convex solids, in double precision. Boxes and hulls are tested with separating planes, which is exact. For spheres and
// capsules, the distance between the cores is computed (see FConvex).

/**
 * Minimum depth of an overlap, in cm. Without this minimum, rounding errors could report an overlap for bodies that only touch, or prevent
 * such bodies from sliding along each other.
 */
inline constexpr double ContactTolerance = 1e-4;

/** Nearest points of two solids. A sphere is reduced to its center, and a capsule to its center line (the core). */
struct FCoreDistance
{
	/** 0 if the cores overlap. */
	double Distance = 0;
	/** Unit vector that points from OnSecond to OnFirst. Zero if Distance is 0. */
	FVector Normal;
	FVector OnFirst;
	FVector OnSecond;
};
FCoreDistance GetCoreDistance(const FConvex& first, const FConvex& second);

/**
 * Result of GetPenetration. The first solid leaves the second one if it moves by Depth along Normal.
 *
 * A negative Depth means a gap: for -5, the solids are at least 5 cm apart.
 */
struct FPenetration
{
	double Depth = 0;
	FVector Normal;
};
FPenetration GetPenetration(const FConvex& first, const FConvex& second, double margin = DBL_MAX);
/** Returns true if the solids overlap by more than ContactTolerance. Faster than GetPenetration. */
bool DoOverlap(const FConvex& first, const FConvex& second);

/** First contact of a moving solid with another one. */
struct FImpact
{
	/** Fraction of the path, from 0 to 1. */
	double Time = 0;
	/** Unit vector at the contact, which points from the other solid toward the moving one. */
	FVector Normal;
	/** 0 unless the solids overlap at the start. */
	double Depth = 0;
};
/** Finds the first contact of a moving solid with another one. Returns false if it misses or only touches it. */
bool Sweep(const FConvex& moving, const FVector& way, const FConvex& other, FImpact& outImpact);

/** Returns a contact point of two touching solids. The normal points from the second to the first. */
FVector GetContactPoint(const FConvex& first, const FConvex& second, const FVector& normal);
/**
 * Returns the normal of the face at the point `place`. At an edge or corner, chooses the face that `direction` hits most directly. Returns
 * `normal` for spheres and capsules.
 */
FVector GetFaceNormal(const FConvex& solid, const FVector& place, const FVector& direction, const FVector& normal);
