#pragma once

#include "Containers/Array.h"
#include "Math/InterpCurvePoint.h"

/**
 * Curve that gives a value for each input. The points are sorted by input. They are contiguous in memory, because vectorized code reads
 * them directly.
 */
template <typename T>
struct FInterpCurve
{
	TArray<FInterpCurvePoint<T>> Points;
};

using FInterpCurveFloat = FInterpCurve<float>;
using FInterpCurveVector = FInterpCurve<FVector>;
using FInterpCurveQuat = FInterpCurve<FQuat>;
