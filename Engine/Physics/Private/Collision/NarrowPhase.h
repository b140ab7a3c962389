#pragma once

#include "Collision/Convex.h"

// Tests between two convex solids in double precision. Boxes and hulls are tested with separating planes, which is exact. Round shapes are
// tested with the distance of their cores.

/**
 * Smallest depth that counts as an overlap, in cm. Bodies that only touch must not overlap or block each other's sliding, even with
 * rounding errors.
 */
inline constexpr double ContactTolerance = 1e-4;

/** Nearest points of two cores. */
struct FCoreDistance
{
	/** 0 if the cores overlap. */
	double Distance = 0;
	/** Unit vector from the second to the first core. Zero if they overlap. */
	FVector Normal;
	FVector OnFirst;
	FVector OnSecond;
};
FCoreDistance GetCoreDistance(const FConvex& first, const FConvex& second);

/**
 * Depth and direction in which the first solid has to move to leave the second one. A negative depth is a minimum distance. Solids that are
 * farther apart than the margin are not tested exactly.
 */
struct FPenetration
{
	double Depth = 0;
	FVector Normal;
};
FPenetration GetPenetration(const FConvex& first, const FConvex& second, double margin = DBL_MAX);
/** Returns true if the penetration is deeper than the tolerance. Faster than GetPenetration. */
bool DoOverlap(const FConvex& first, const FConvex& second);

/** First contact of a moving solid with another one. */
struct FImpact
{
	/** Fraction of the path, from 0 to 1. */
	double Time = 0;
	/** Unit vector from the second to the first solid at the contact. If they overlap at the start: direction out of the second solid. */
	FVector Normal;
	/** 0 unless the solids overlap at the start. */
	double Depth = 0;
};
/** Returns false if the solid passes the other one or only touches it. */
bool Sweep(const FConvex& moving, const FVector& way, const FConvex& other, FImpact& outImpact);

/** Returns a contact point of two touching solids. The normal points from the second to the first. */
FVector GetContactPoint(const FConvex& first, const FConvex& second, const FVector& normal);
/**
 * Returns the normal of the face that contains the surface point `place`. If several faces do, returns the normal that is most opposed to
 * `direction`. Returns `normal` for round solids.
 */
FVector GetFaceNormal(const FConvex& solid, const FVector& place, const FVector& direction, const FVector& normal);
