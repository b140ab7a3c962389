#include "Holograms/Logistics/PumpHeadLiftPath.h"

#include "Components/SplineComponent.h"

void FPumpHeadLiftLocationPath::SetData(const USplineComponent* spline, float startDistance, float endDistance, bool isReversed)
{
	Spline = spline;
	StartDistance = startDistance;
	EndDistance = endDistance;
	bReverseDirection = isReversed;
}

FPumpHeadLiftLocationPath& FPumpHeadLiftLocationPath::AddNextPath()
{
	return NextPaths.AddDefaulted_GetRef();
}

void FPumpHeadLiftLocationPath::Clear()
{
	*this = FPumpHeadLiftLocationPath();
}

float FPumpHeadLiftLocationPath::GetLongestPathLength() const
{
	float longest = 0;
	for (const FPumpHeadLiftLocationPath& next : NextPaths)
	{
		longest = FMath::Max(longest, next.GetLongestPathLength());
	}
	return FMath::Abs(EndDistance - StartDistance) + longest;
}

TArray<FTransform> FPumpHeadLiftLocationPath::GetTransformsAtDistance(float distance) const
{
	const USplineComponent* const spline = Spline.Get();
	const float length = FMath::Abs(EndDistance - StartDistance);
	if (!spline)
	{
		return {};
	}
	if (distance >= 0 && distance <= length)
	{
		return {spline->GetTransformAtDistanceAlongSpline(
			StartDistance + (bReverseDirection ? -distance : distance), ESplineCoordinateSpace::World)};
	}
	TArray<FTransform> transforms;
	for (const FPumpHeadLiftLocationPath& next : NextPaths)
	{
		transforms.Append(next.GetTransformsAtDistance(distance - length));
	}
	return transforms;
}
