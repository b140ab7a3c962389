#include "Buildables/QPBuildableSpawnStrategy_Spline.h"

#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Splines/SplineBuilder.h"
#include "Splines/SplineUtils.h"

bool UQPBuildableSpawnStrategy_Spline::IsCompatibleWith(AQPBuildable* buildable) const
{
	return Cast<IQPSplineBuildableInterface>(buildable) && Super::IsCompatibleWith(buildable);
}

void UQPBuildableSpawnStrategy_Spline::PreSpawnBuildable(AQPBuildable* buildable)
{
	IQPSplineBuildableInterface* const line = Cast<IQPSplineBuildableInterface>(buildable);
	if (!line)
	{
		return;
	}
	const EQPSplineBuildableRouteStrategy strategy = mSplineRouteStrategy == EQPSplineBuildableRouteStrategy::Auto
														 ? GetDefaultRouteStrategyForBuildable(buildable->GetClass())
														 : mSplineRouteStrategy;
	TArray<FSplinePointData> points;
	const FVector start = mLocalStartTransform.GetLocation();
	const FVector end = mLocalEndTransform.GetLocation();
	if (!RouteSpline(points, start, mLocalStartTransform.GetUnitAxis(EAxis::X), end, mLocalEndTransform.GetUnitAxis(EAxis::X),
			strategy, mSplineBendRadius))
	{
		// No route was found that players could build. Uses a straight line instead, so that both ends are still connected.
		points = {{start, end - start, end - start}, {end, end - start, end - start}};
	}
	*line->GetMutableSplinePointData() = points;
}

EQPSplineBuildableRouteStrategy UQPBuildableSpawnStrategy_Spline::GetDefaultRouteStrategyForBuildable(
	TSubclassOf<AQPBuildable> buildableClass)
{
	if (buildableClass->IsChildOf<AQPBuildableConveyorBelt>() || buildableClass->IsChildOf<AQPBuildableRailroadTrack>())
	{
		return EQPSplineBuildableRouteStrategy::StraightBend2D;
	}
	return buildableClass->IsChildOf<AQPBuildablePipeline>() ? EQPSplineBuildableRouteStrategy::TangentBasedSpline3D
															 : EQPSplineBuildableRouteStrategy::StraightBend3D;
}

bool UQPBuildableSpawnStrategy_Spline::RouteSpline(TArray<FSplinePointData>& out_points, const FVector& startPosition,
	const FVector& startDirection, const FVector& endPosition, const FVector& endDirection,
	EQPSplineBuildableRouteStrategy strategy, float bendRadius)
{
	constexpr float Alignment = 0.999f;
	constexpr float TangentPerRadius = 2.1f;
	FSplineBuilder builder(out_points);
	builder.Start(startPosition, startDirection);
	switch (strategy)
	{
	case EQPSplineBuildableRouteStrategy::StraightBend2D:
		return FSplineUtils::BuildStraightSpline2D(builder, endPosition, endDirection, Alignment) ||
			   FSplineUtils::BuildBendStraightBendSpline2D(builder, bendRadius, bendRadius, endPosition, endDirection);
	case EQPSplineBuildableRouteStrategy::StraightBend3D:
		return FSplineUtils::BuildStraightSpline3D(builder, endPosition, endDirection, Alignment) ||
			   FSplineUtils::BuildBendStraightBendSpline3D(builder, bendRadius, bendRadius, endPosition, endDirection);
	case EQPSplineBuildableRouteStrategy::TangentBasedSpline3D:
		return FSplineUtils::BuildStraightSpline3D(builder, endPosition, endDirection, Alignment) ||
			   FSplineUtils::BuildTangentBasedSpline3D(builder, endPosition, endDirection, bendRadius * TangentPerRadius);
	case EQPSplineBuildableRouteStrategy::Auto:
		break;
	}
	return false;
}
