#pragma once

#include "CoreMinimal.h"

struct FSplinePointData;

/**
 * Adds the points of a spline to an array of the caller.
 *
 * Call Start, and then add segments, each with its end point and the tangent there. FSplineUtils has functions for straight parts and
 * bends. The builder avoids kinks: at each point, the arrive and leave tangents have the same direction, and both tangents of a segment
 * have the same length.
 */
struct VARNHOLT_API FSplineBuilder
{
	explicit FSplineBuilder(TArray<FSplinePointData>& splineData) : SplineData(splineData) {}

	/** Clears the array and adds the first point. */
	void Start(const FVector& pos, const FVector& tan);
	void AddSegment(const FVector& pos, const FVector& tan);
	void InsertSegmentAfterIndex(const FVector& pos, const FVector& tan, int32 index);
	/** Changes the last point. */
	void ModifySegment(const FVector& pos, const FVector& tan);
	void ModifySegment(const FVector& pos, const FVector& tan, int32 index);
	/** Removes the segment that ends at point `index`. Must not be 0, because no segment ends at the first point. */
	void RemoveSegment(int32 index);

	bool IsValidIndex(int32 index) const { return SplineData.IsValidIndex(index); }
	FSplinePointData& GetSegmentRef(int32 index) { return SplineData[index]; }

	TArray<FSplinePointData>& SplineData;

private:
	/** Changes the length of the leave tangent. Its direction stays the same. */
	void SetLeaveLength(int32 index, double length);
};
