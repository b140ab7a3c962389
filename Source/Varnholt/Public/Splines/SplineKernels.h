#pragma once

#include "CoreMinimal.h"
#include "Math/InterpCurvePoint.h"

// Vectorized evaluation of many samples on splines. First call GatherSplineSegments, and then EvaluateSplineFrames. Element i of each array
// belongs to sample i; the arguments are not checked. Callable from any thread. Results may differ in the last bits between processors.

/** Maps distance to spline key, in ascending order */
using FSplineReparamKey = FInterpCurvePoint<float>;
/** Positions in ascending order, at the keys 0, 1, 2 ... Every segment is evaluated as a cubic curve. */
using FSplinePositionKey = FInterpCurvePoint<FVector>;

/** Sample on a spline. The pointers refer to arrays of FSplineCurves, which must contain at least one key each. */
struct FSplineSampleRequest
{
	float SampleInput = 0.f;
	const FSplineReparamKey* ReparamKeys = nullptr;
	const FSplinePositionKey* PositionKeys = nullptr;
	int32 NumReparamKeys = 0;
	int32 NumPositionKeys = 0;
};

/** For each sample, writes the ends and tangents of its spline segment, and its position on that segment from 0 to 1. */
VARNHOLT_API void GatherSplineSegments(const FSplineSampleRequest* Requests, FVector3f* StartPositions, FVector3f* StartTangents,
	FVector3f* EndPositions, FVector3f* EndTangents, float* SegmentAlphas, int32 Count);

/** For each sample, writes a coordinate system: X along the spline, Y to the right, Z up. `Transforms` does not change the axes. */
VARNHOLT_API void EvaluateSplineFrames(FMatrix* OutFrames, const FVector3f* StartPositions, const FVector3f* StartTangents,
	const FVector3f* EndPositions, const FVector3f* EndTangents, const FTransform3f* Transforms, const float* SegmentAlphas,
	int32 Count);
