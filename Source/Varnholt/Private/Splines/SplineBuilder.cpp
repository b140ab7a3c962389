#include "Splines/SplineBuilder.h"

#include "Components/SplineComponent.h"

void FSplineBuilder::SetLeaveLength(int32 index, double length)
{
	SplineData[index].LeaveTangent = SplineData[index].LeaveTangent.GetSafeNormal() * length;
}

void FSplineBuilder::Start(const FVector& pos, const FVector& tan)
{
	check(!pos.ContainsNaN() && !tan.ContainsNaN());
	SplineData.Reset();
	FSplinePointData& start = SplineData.AddDefaulted_GetRef();
	start.Location = pos;
	start.ArriveTangent = start.LeaveTangent = tan.GetSafeNormal();
}

void FSplineBuilder::AddSegment(const FVector& pos, const FVector& tan)
{
	check(SplineData.Num() > 0);
	InsertSegmentAfterIndex(pos, tan, SplineData.Num() - 1);
}

void FSplineBuilder::InsertSegmentAfterIndex(const FVector& pos, const FVector& tan, int32 index)
{
	check(SplineData.Num() > index);
	check(!pos.ContainsNaN() && !tan.ContainsNaN());
	const float length = float(tan.Size());
	SetLeaveLength(index, length);

	FSplinePointData point;
	point.Location = pos;
	point.ArriveTangent = tan;
	if (length > 0)
	{
		point.LeaveTangent = tan / length;
		if (IsValidIndex(index + 1))
		{
			point.LeaveTangent *= SplineData[index + 1].ArriveTangent.Size();
		}
	}
	SplineData.Insert(point, index + 1);
}

void FSplineBuilder::ModifySegment(const FVector& pos, const FVector& tan)
{
	check(SplineData.Num() > 1);
	ModifySegment(pos, tan, SplineData.Num() - 1);
}

void FSplineBuilder::ModifySegment(const FVector& pos, const FVector& tan, int32 index)
{
	check(SplineData.Num() > 1 && index > 0);
	check(!pos.ContainsNaN() && !tan.ContainsNaN());
	SetLeaveLength(index - 1, tan.Size());
	FSplinePointData& point = SplineData[index];
	point.Location = pos;
	point.ArriveTangent = tan;
	point.LeaveTangent = tan.GetSafeNormal();
	if (IsValidIndex(index + 1))
	{
		point.LeaveTangent *= SplineData[index + 1].ArriveTangent.Size();
	}
}

void FSplineBuilder::RemoveSegment(int32 index)
{
	SplineData.RemoveAt(index);
	if (IsValidIndex(index))
	{
		SetLeaveLength(index - 1, SplineData[index].ArriveTangent.Size());
	}
	else
	{
		SplineData[index - 1].LeaveTangent.Normalize();
	}
}
