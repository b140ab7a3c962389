#pragma once

#include "CoreMinimal.h"
#include "Math/InterpCurvePoint.h"

// Evaluates whole arrays of places on curves at once, with whatever vector unit the processor has. First gather the segments, then make
// frames of them. Element i of every array belongs to element i of the batch; nothing is checked. Any thread may call, and results may
// differ in the last bits from one processor to another.

/** From distance to curve key, ascending. */
using FSplineReparamKey = FInterpCurvePoint<float>;
/** Ascending, at the keys 0, 1, 2 ... Every segment counts as a cubic curve. */
using FSplinePositionKey = FInterpCurvePoint<FVector>;

/** A place on a curve: the arrays are those of its FSplineCurves, with at least one key each. */
struct FSplineSampleRequest
{
	float SampleInput = 0.f;
	const FSplineReparamKey* ReparamKeys = nullptr;
	const FSplinePositionKey* PositionKeys = nullptr;
	int32 NumReparamKeys = 0;
	int32 NumPositionKeys = 0;
};

/** Writes the segment that holds each place, and where in it the place lies, from 0 to 1. */
VARNHOLT_API void GatherSplineSegments(const FSplineSampleRequest* Requests, FVector3f* StartPositions, FVector3f* StartTangents,
	FVector3f* EndPositions, FVector3f* EndTangents, float* SegmentAlphas, int32 Count);

/** Writes a frame for each place: X along the curve, Y to its right, Z up. The transform moves the position, not the axes. */
VARNHOLT_API void EvaluateSplineFrames(FMatrix* OutFrames, const FVector3f* StartPositions, const FVector3f* StartTangents,
	const FVector3f* EndPositions, const FVector3f* EndTangents, const FTransform3f* Transforms, const float* SegmentAlphas,
	int32 Count);
