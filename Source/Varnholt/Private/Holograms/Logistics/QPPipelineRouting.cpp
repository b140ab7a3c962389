#include "Components/SplineComponent.h"
#include "Holograms/Logistics/PipeRiserRoute.h"
#include "Holograms/Logistics/QPPipelineHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Splines/SplineBuilder.h"
#include "Splines/SplineBuildings.h"
#include "Splines/SplineUtils.h"

// Routing of the pipe between its ends, depending on the build mode. Next to an end, the pipe usually has a straight part (clearance).

static constexpr float Alignment = 0.998f;
/** Length of the straight part at an end without a connection, in cm */
static constexpr float FreeClearance = 25.f;
// Minimum length of the straight part at each end in most build modes, in cm
static constexpr float LeastClearance = 100.f;

void AQPPipelineHologram::RouteSelectedSplineMode(const FPipeEnd& start, const FPipeEnd& end, bool isAutomatic)
{
	const auto toLocal = [this](const FPipeEnd& place) -> FPipeEnd
	{
		return {GetActorTransform().InverseTransformPosition(place.Location),
			GetActorTransform().InverseTransformVector(place.Normal)};
	};
	if (isAutomatic)
	{
		AutoRouteSpline(toLocal(start), toLocal(end));
	}
	else if (IsCurrentBuildMode(mBuildModeAuto2D))
	{
		Auto2DRouteSpline(toLocal(start), toLocal(end));
	}
	else if (IsCurrentBuildMode(mBuildModeNoodle))
	{
		AutoRouteNoodleSpline(toLocal(start), toLocal(end));
	}
	else if (IsCurrentBuildMode(mBuildModeHorzToVert))
	{
		HorizontalAndVerticalRouteSplineNew(toLocal(start), toLocal(end));
	}
	else
	{
		AutoRouteSpline(toLocal(start), toLocal(end));
	}
	UpdateSplineComponent();
}

float AQPPipelineHologram::GetEndClearance(int32 end, float withoutConnection, float least) const
{
	const float clearance =
		GetSnappedConnection(end) ? mSnappedConnectionComponents[end]->GetConnectorClearance() : withoutConnection;
	return FMath::Max(clearance, least);
}

float AQPPipelineHologram::GetBendRadius(double distance) const
{
	constexpr float Near = 1.1f;
	return distance < mBendRadius * Near ? FMath::Max(float(distance) / Near, mMinBendRadius) : mBendRadius;
}

/** Adds the straight last part of the pipe. Does nothing if the end has no direction. */
static void ReachEnd(
	FSplineBuilder& builder, const FVector& location, const FVector& normal, float clearance, double tangentShare)
{
	if (!normal.IsZero() && clearance > UE_KINDA_SMALL_NUMBER)
	{
		builder.AddSegment(location, normal * (-tangentShare * clearance));
	}
}

void AQPPipelineHologram::AutoRouteSpline(const FPipeEnd& start, const FPipeEnd& end)
{
	FSplineBuilder builder(mSplineData);
	builder.Start(start.Location, start.Normal);
	if (FSplineUtils::BuildStraightSpline3D(builder, end.Location, end.Normal, Alignment))
	{
		return;
	}
	const float radius = GetBendRadius(FVector::Dist(start.Location, end.Location));
	const float startClearance = GetEndClearance(0, FreeClearance, LeastClearance);
	const float endClearance = GetEndClearance(1, FreeClearance, LeastClearance);
	builder.AddSegment(start.At(startClearance), start.Normal * (0.5 * startClearance));
	const FVector target = end.At(endClearance);
	if (!FSplineUtils::BuildStraightSpline3D(builder, target, end.Normal, Alignment) &&
		!FSplineUtils::BuildBendStraightBendSpline3D(builder, radius, radius, target, end.Normal))
	{
		AddConstructDisqualifier(UQPCDPipeInvalidShape::StaticClass());
	}
	ReachEnd(builder, end.Location, end.Normal, endClearance, 0.5);
}

void AQPPipelineHologram::Auto2DRouteSpline(const FPipeEnd& start, const FPipeEnd& end)
{
	constexpr float PlanarAlignment = 0.999f;
	constexpr double Level = 5;
	constexpr double Vertical = 1e-8;
	FSplineBuilder builder(mSplineData);
	builder.Start(start.Location, start.Normal);
	const auto refuse = [&]
	{
		builder.AddSegment(end.Location, end.Normal * -FreeClearance);
		AddConstructDisqualifier(UQPCDPipeInvalidShape::StaticClass());
	};
	if (FMath::Abs(FMath::Abs(float(start.Normal.GetSafeNormal().Z)) - 1) <= Vertical)
	{
		refuse();
		return;
	}
	if (FMath::Abs(end.Location.Z - start.Location.Z) < Level &&
		FSplineUtils::BuildStraightSpline2D(builder, end.Location, end.Normal, PlanarAlignment))
	{
		return;
	}
	const float startClearance = GetEndClearance(0, 0, 0);
	const float endClearance = GetEndClearance(1, 0, 0);
	if (startClearance > UE_KINDA_SMALL_NUMBER)
	{
		builder.AddSegment(start.At(startClearance), start.Normal * (0.5 * startClearance));
	}
	const FVector target = end.At(endClearance);
	if (!FSplineUtils::BuildStraightSpline2D(builder, target, end.Normal, PlanarAlignment) &&
		!FSplineUtils::BuildBendStraightBendSpline2D(builder, mBendRadius2D, mBendRadius2D, target, end.Normal))
	{
		refuse();
	}
	ReachEnd(builder, end.Location, end.Normal, endClearance, 0.5);
}

void AQPPipelineHologram::HorizontalAndVerticalRouteSplineNew(const FPipeEnd& start, const FPipeEnd& end)
{
	constexpr double Touching = 20;
	FSplineBuilder builder(mSplineData);
	builder.Start(start.Location, start.Normal);
	if (FSplineUtils::BuildStraightSpline3D(builder, end.Location, end.Normal, Alignment))
	{
		return;
	}
	const float startClearance = GetEndClearance(0, FreeClearance, LeastClearance);
	const float endClearance = GetEndClearance(1, FreeClearance, LeastClearance);
	const double distance = FVector::Dist(start.At(startClearance), end.At(endClearance));
	if (distance <= Touching)
	{
		builder.AddSegment(end.Location, end.Normal * -100);
		return;
	}
	FPipeRiserRoute route(
		builder, start.Location, start.Normal, startClearance, end.At(endClearance), end.Normal, GetBendRadius(distance));
	if (!route.Lay())
	{
		AddConstructDisqualifier(UQPCDPipeInvalidShape::StaticClass());
	}
	ReachEnd(builder, end.Location, end.Normal, endClearance, 0.5);
}

// Smooth curve. If it bends too tightly near one of its ends, an arc is inserted at that end.

namespace
{
	/** End of the curve at the straight part of the pipe. `Normal` points from this end into the curve. */
	struct FCurveEnd
	{
		FVector Location;
		FVector Normal;
		bool HasArc = false;
	};

	/** Location where the inserted arc joins the rest of the curve. `Direction` points along the curve, away from the arc. */
	struct FArcEnd
	{
		FVector Location;
		FVector Direction;
		double TangentLength = 0;
	};
} // namespace

/** Returns the direction in which an arc at `end` turns to reach `towards`, or `otherEnd` if `towards` is straight ahead. */
static FVector FindTurnDirection(const FCurveEnd& end, const FVector& towards, const FVector& otherEnd)
{
	constexpr double Noticeable = 0.1;
	constexpr double Sideways = 0.99;
	const FVector turn = FVector::VectorPlaneProject(towards - end.Location, end.Normal).GetSafeNormal();
	if (!turn.IsZero())
	{
		return turn;
	}
	const FVector across = FVector::VectorPlaneProject(otherEnd - end.Location, end.Normal);
	if (across.GetAbsMax() > Noticeable)
	{
		return across.GetSafeNormal();
	}
	return (end.Normal ^ (FMath::Abs(end.Normal.Y) >= Sideways ? FVector::ForwardVector : FVector::UpVector)).GetSafeNormal();
}

/**
 * Calculates an arc that replaces the curve near `end`, where it bends too tightly.
 *
 * `fault` is the distance from `end` to the tight bend. `getLocation` and `getDirection` take a distance from `end`.
 */
static FArcEnd FindArc(const FCurveEnd& end, const FVector& otherEnd, float fault, float halfLength, float radius,
	TFunctionRef<FVector(float)> getLocation, TFunctionRef<FVector(float)> getDirection)
{
	// Finds the place where the arc joins the curve again. It lies beyond the tight bend, and as close to `end` as possible.
	constexpr float Step = 10;
	float distance = fault + 3 * Step;
	float nearest = distance;
	double least = FVector::DistSquared(getLocation(distance), end.Location);
	while (distance < halfLength)
	{
		distance += Step;
		FVector way = getLocation(distance) - end.Location;
		const double ahead = end.Normal | way;
		way *= ahead != 0 ? FMath::Clamp(0.5 + 0.01 * ahead, 0.34, 1.) : 1.;
		if (way.SizeSquared() < least)
		{
			least = way.SizeSquared();
			nearest = distance;
		}
	}
	nearest += Step / 2;

	const FVector turn = FindTurnDirection(end, getLocation(nearest), otherEnd);
	const FVector direction = getDirection(nearest);
	double angle = FMath::Atan2(direction | turn, direction | end.Normal);
	if (angle < 0)
	{
		radius *= float(0.06 * angle + 1.1884955);
		angle = UE_DOUBLE_PI;
	}
	const double sine = FMath::Sin(angle);
	const double cosine = FMath::Cos(angle);
	FArcEnd arc;
	arc.Location = end.Location + (end.Normal * sine + turn * (1 - cosine)) * radius;
	arc.Direction = end.Normal * cosine + turn * sine;
	arc.TangentLength = FSplineUtils::CalcArcTangentMagnitude(float(angle), radius);
	return arc;
}

void AQPPipelineHologram::AutoRouteNoodleSpline(const FPipeEnd& start, const FPipeEnd& end)
{
	constexpr float LeastNoodleClearance = 70.f;
	constexpr float Near = 4.35f;
	constexpr int32 MostRepairs = 6;
	FSplineBuilder builder(mSplineData);
	builder.Start(start.Location, start.Normal);
	if (FSplineUtils::BuildStraightSpline3D(builder, end.Location, end.Normal, Alignment))
	{
		return;
	}
	const float distance = float(FVector::Dist(start.Location, end.Location));
	const float softness = distance < Near * mBendRadius ? FMath::Max(distance / 3, 0.3f * mMinBendRadius) : 2.9f * mBendRadius;
	const float startClearance = GetEndClearance(0, FreeClearance, LeastNoodleClearance);
	const float endClearance = GetEndClearance(1, FreeClearance, LeastNoodleClearance);
	FCurveEnd from{start.At(startClearance), start.Normal};
	FCurveEnd to{end.At(endClearance), end.Normal};
	builder.AddSegment(from.Location, start.Normal * (0.1 * startClearance));
	if (!FSplineUtils::BuildTangentBasedSpline3D(builder, to.Location, end.Normal, 2.1f * softness))
	{
		builder.AddSegment(end.Location, end.Normal * (-0.5 * endClearance));
		AddConstructDisqualifier(UQPCDPipeInvalidShape::StaticClass());
		return;
	}
	ReachEnd(builder, end.Location, end.Normal, endClearance, 0.1);
	// Number of spline points from the arc to the pipe's last point. Pipes that end with a straight part have one more.
	const int32 numTail = end.Normal.IsZero() ? 2 : 3;

	const auto setTangent = [&](int32 index, double length)
	{
		if (builder.IsValidIndex(index))
		{
			const FSplinePointData point = builder.GetSegmentRef(index);
			builder.ModifySegment(point.Location, point.LeaveTangent.GetSafeNormal() * length, index);
		}
	};
	for (int32 repair = 0; repair < MostRepairs; ++repair)
	{
		FSplineBuildings::FillSpline(mSplineComponent, mSplineData);
		const float fault = ValidateCurvatureAndReturnFaultyPosition();
		if (fault <= 0)
		{
			return;
		}
		const float length = mSplineComponent->GetSplineLength();
		const bool isStart = fault < length / 2;
		const auto toDistance = [&](float fromEnd) { return isStart ? fromEnd : length - fromEnd; };
		const FArcEnd arc = FindArc(
			isStart ? from : to, isStart ? to.Location : from.Location, toDistance(fault), length / 2, 1.2f * mMinBendRadius,
			[&](float fromEnd)
			{ return mSplineComponent->GetLocationAtDistanceAlongSpline(toDistance(fromEnd), ESplineCoordinateSpace::Local); },
			[&](float fromEnd)
			{
				const FVector direction =
					mSplineComponent->GetDirectionAtDistanceAlongSpline(toDistance(fromEnd), ESplineCoordinateSpace::Local);
				return isStart ? direction : -direction;
			});
		const double freeLength = 1.5 * softness;
		if (isStart)
		{
			if (Exchange(from.HasArc, true))
			{
				builder.RemoveSegment(2);
			}
			builder.InsertSegmentAfterIndex(arc.Location, arc.Direction * arc.TangentLength, 1);
			setTangent(3, freeLength);
		}
		else
		{
			if (Exchange(to.HasArc, true))
			{
				builder.RemoveSegment(mSplineData.Num() - numTail);
			}
			const int32 before = mSplineData.Num() - numTail;
			builder.InsertSegmentAfterIndex(arc.Location, -arc.Direction * freeLength, before);
			setTangent(before + 2, arc.TangentLength);
		}
	}
}
