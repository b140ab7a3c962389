#pragma once

#include "Collision/NarrowPhase.h"
#include "Math/Transform.h"
#include "Templates/Function.h"

class FHeightField;

// Tests between a convex solid and the triangles of a height field

/** Finds where a moving solid or point first hits the ground, and the normal of the face that is hit. */
bool SweepOverGround(const FConvex& moving, const FVector& way, const FHeightField& field, const FTransform& transform,
	FImpact& outImpact, FVector& outFaceNormal, FVector& outContact);
void ForEachTriangleIn(const FBox& box, const FHeightField& field, const FTransform& transform,
	TFunctionRef<void(const FConvex& triangle, const FVector& normal)> function);
bool DoesOverlapGround(const FConvex& solid, const FHeightField& field, const FTransform& transform);
double FindNearestGround(const FVector& point, const FHeightField& field, const FTransform& transform, FVector& outNearest);
