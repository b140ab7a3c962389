#include "Splines/SplineUtils.h"

#include "Components/SplineComponent.h"

float FSplineUtils::CalcArcTangentMagnitude(float radians, float radius)
{
	constexpr float Widest = 3.4557521f; // 198 degrees
	return 4 * FMath::Tan(FMath::Clamp(radians, 0.f, Widest) * 0.25f) * radius;
}

float FSplineUtils::CalcArcTangentMagnitudeDegrees(float degrees, float radius)
{
	return CalcArcTangentMagnitude(FMath::DegreesToRadians(degrees), radius);
}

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
