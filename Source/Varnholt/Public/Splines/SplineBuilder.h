#pragma once

#include "CoreMinimal.h"

struct FSplinePointData;

/**
 * Lays the points of one curve into an array of its caller.
 *
 * Call Start, then add segments, each by its end point and the tangent there: straight runs and bends come from FSplineUtils. The
 * builder keeps the curve free of kinks: each point leaves the way it arrives, and both tangents of a segment are of one length.
 */
struct VARNHOLT_API FSplineBuilder
{
	explicit FSplineBuilder(TArray<FSplinePointData>& splineData) : SplineData(splineData) {}

	/** Drops what the array held. */
	void Start(const FVector& pos, const FVector& tan);
	void AddSegment(const FVector& pos, const FVector& tan);
	void InsertSegmentAfterIndex(const FVector& pos, const FVector& tan, int32 index);
	/** The last point. */
	void ModifySegment(const FVector& pos, const FVector& tan);
	void ModifySegment(const FVector& pos, const FVector& tan, int32 index);
	/** Any point but the first. */
	void RemoveSegment(int32 index);

	bool IsValidIndex(int32 index) const { return SplineData.IsValidIndex(index); }
	FSplinePointData& GetSegmentRef(int32 index) { return SplineData[index]; }

	TArray<FSplinePointData>& SplineData;

private:
	/** Keeps its direction. */
	void SetLeaveLength(int32 index, double length);
};
