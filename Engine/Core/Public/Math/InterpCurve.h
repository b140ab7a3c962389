#pragma once

#include "Containers/Array.h"
#include "Math/InterpCurvePoint.h"

/** A value that changes along an input: its points in ascending order, one after the other in memory, as batch kernels read them. */
template <typename T>
struct FInterpCurve
{
	TArray<FInterpCurvePoint<T>> Points;
};

using FInterpCurveFloat = FInterpCurve<float>;
using FInterpCurveVector = FInterpCurve<FVector>;
using FInterpCurveQuat = FInterpCurve<FQuat>;
