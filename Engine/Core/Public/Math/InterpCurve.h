#pragma once

#include "Containers/Array.h"
#include "Math/InterpCurvePoint.h"

/** Curve that gives a value for each input. The points are sorted by input and contiguous in memory, because batch kernels read them. */
template <typename T>
struct FInterpCurve
{
	TArray<FInterpCurvePoint<T>> Points;
};

using FInterpCurveFloat = FInterpCurve<float>;
using FInterpCurveVector = FInterpCurve<FVector>;
using FInterpCurveQuat = FInterpCurve<FQuat>;
