#pragma once

#include "CoreMinimal.h"

class USplineComponent;

/** Sums about curves that belts, pipes and tracks share. */
struct VARNHOLT_API FSplineUtils
{
	/** How long the tangents at both ends of a straight piece are. Scale 1 limits them to 600. */
	static float CalcStraightTangentMagnitude(const FVector& start, const FVector& end, float scale);
	/** Where in its segment the distance lies, from 0 to 1: so much of the segment's tangents goes to the part before a cut. */
	static float CalcTangentRatioAtSplit(const USplineComponent* spline, float distance);
};
