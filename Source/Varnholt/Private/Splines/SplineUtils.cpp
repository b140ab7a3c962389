#include "Splines/SplineUtils.h"

#include "Components/SplineComponent.h"

float FSplineUtils::CalcStraightTangentMagnitude(const FVector& start, const FVector& end, float scale)
{
	constexpr double Shortest = 50;
	constexpr double Longest = 600;
	return float(FMath::Max(FMath::Min(0.5 * FVector::Dist(start, end), Longest * scale), Shortest));
}

float FSplineUtils::CalcTangentRatioAtSplit(const USplineComponent* spline, float distance)
{
	const int32 point = spline->GetSplinePointAtDistanceAlongSpline(distance);
	if (point >= spline->GetNumberOfSplinePoints() - 1)
	{
		return 1.f;
	}
	const float start = spline->GetDistanceAlongSplineAtSplinePoint(point);
	const float end = spline->GetDistanceAlongSplineAtSplinePoint(point + 1);
	return (distance - start) / (end - start);
}
