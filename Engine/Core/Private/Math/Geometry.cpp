#include "Math/Box.h"
#include "Math/MathUtility.h"
#include "Math/Plane.h"

bool FMath::LineExtentBoxIntersection(const FBox& box, const FVector& start, const FVector& end, const FVector& extent,
	FVector& outLocation, FVector& outNormal, float& outTime)
{
	const FBox grown = box.ExpandBy(extent);
	if (!grown.IsValid)
	{
		return false;
	}
	const FVector way = end - start;
	double enter = 0;
	double leave = 1;
	FVector normal = FVector::UpVector;
	bool inside = true;
	for (int32 axis = 0; axis < 3; ++axis)
	{
		if (start[axis] < grown.Min[axis] || start[axis] > grown.Max[axis])
		{
			inside = false;
			if (way[axis] == 0)
			{
				return false;
			}
		}
		if (way[axis] == 0)
		{
			continue;
		}
		const bool forward = way[axis] > 0;
		const double toNear = ((forward ? grown.Min : grown.Max)[axis] - start[axis]) / way[axis];
		const double toFar = ((forward ? grown.Max : grown.Min)[axis] - start[axis]) / way[axis];
		if (toNear > enter)
		{
			enter = toNear;
			normal = FVector::ZeroVector;
			normal[axis] = forward ? -1 : 1;
		}
		leave = Min(leave, toFar);
	}
	if (!inside && enter > leave)
	{
		return false;
	}
	outLocation = start + way * enter;
	outNormal = normal;
	outTime = float(enter);
	return true;
}

bool FMath::LineBoxIntersection(const FBox& box, const FVector& start, const FVector& end, const FVector& direction)
{
	double enter = 0;
	double leave = 1;
	for (int32 axis = 0; axis < 3; ++axis)
	{
		if (direction[axis] == 0)
		{
			if (start[axis] < box.Min[axis] || start[axis] > box.Max[axis])
			{
				return false;
			}
			continue;
		}
		const double toMin = (box.Min[axis] - start[axis]) / direction[axis];
		const double toMax = (box.Max[axis] - start[axis]) / direction[axis];
		enter = Max(enter, Min(toMin, toMax));
		leave = Min(leave, Max(toMin, toMax));
	}
	return enter <= leave;
}

bool FMath::SegmentPlaneIntersection(const FVector& start, const FVector& end, const FPlane& plane, FVector& outPoint)
{
	const FVector way = end - start;
	const double approach = way | plane.GetNormal();
	const double time = -plane.PlaneDot(start) / approach;
	// The tolerance allows for rounding errors if the segment ends exactly on the plane.
	if (approach == 0 || !(time > -UE_DOUBLE_SMALL_NUMBER && time < 1 + UE_DOUBLE_SMALL_NUMBER))
	{
		return false;
	}
	outPoint = start + way * time;
	return true;
}

bool FMath::SegmentIntersection2D(
	const FVector& startA, const FVector& endA, const FVector& startB, const FVector& endB, FVector& outPoint)
{
	const FVector a = endA - startA;
	const FVector b = endB - startB;
	const FVector between = startB - startA;
	const double area = a.X * b.Y - a.Y * b.X;
	const double alongA = (between.X * b.Y - between.Y * b.X) / area;
	const double alongB = (between.X * a.Y - between.Y * a.X) / area;
	if (area == 0 || !(alongA >= 0 && alongA <= 1 && alongB >= 0 && alongB <= 1))
	{
		return false;
	}
	outPoint = startA + a * alongA;
	return true;
}

double FMath::PointDistToLine(const FVector& point, const FVector& direction, const FVector& origin, FVector& outClosest)
{
	const FVector unit = direction.GetSafeNormal();
	outClosest = origin + unit * ((point - origin) | unit);
	return FVector::Dist(outClosest, point);
}

double FMath::PointDistToLine(const FVector& point, const FVector& direction, const FVector& origin)
{
	FVector closest;
	return PointDistToLine(point, direction, origin, closest);
}

double FMath::PointDistToSegment(const FVector& point, const FVector& start, const FVector& end)
{
	return Sqrt(PointDistToSegmentSquared(point, start, end));
}

double FMath::PointDistToSegmentSquared(const FVector& point, const FVector& start, const FVector& end)
{
	return FVector::DistSquared(point, ClosestPointOnSegment(point, start, end));
}

FVector FMath::ClosestPointOnSegment(const FVector& point, const FVector& start, const FVector& end)
{
	const FVector way = end - start;
	const double along = (point - start) | way;
	if (along <= 0)
	{
		return start;
	}
	const double whole = way.SizeSquared();
	return along >= whole ? end : start + way * (along / whole);
}
