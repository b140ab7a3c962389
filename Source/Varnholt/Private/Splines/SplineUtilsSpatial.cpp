#include "Holograms/QPHologram.h"
#include "SplineBends.h"
#include "Splines/HologramPathing.h"
#include "Splines/SplineUtils.h"

bool FSplineUtils::BuildStraightSpline3D(
	FSplineBuilder& builder, const FVector& endPosition, const FVector& endDirection, float minAlignment)
{
	const FSplinePointData& start = FSplineBends::GetLastPoint(builder);
	const FVector way = (endPosition - start.Location).GetSafeNormal();
	if (start.LeaveTangent.IsZero() || !((start.LeaveTangent.GetSafeNormal() | way) >= minAlignment))
	{
		return false;
	}
	if (!endDirection.IsZero() && (endDirection.GetSafeNormal() | way) > -minAlignment)
	{
		return false;
	}
	const FVector direction = endDirection.IsZero() ? way : -endDirection;
	builder.AddSegment(endPosition, direction * CalcStraightTangentMagnitude(start.Location, endPosition, 1));
	return true;
}

bool FSplineUtils::BuildTangentBasedSpline3D(
	FSplineBuilder& builder, const FVector& endPosition, const FVector& endDirection, float tangentLength)
{
	const FSplinePointData& start = FSplineBends::GetLastPoint(builder);
	if (start.LeaveTangent.IsZero())
	{
		return false;
	}
	if (!endDirection.IsZero())
	{
		builder.AddSegment(endPosition, endDirection * -tangentLength);
		return true;
	}
	const FVector ahead = start.Location + start.LeaveTangent * (0.25 * tangentLength);
	builder.AddSegment(endPosition, (endPosition - ahead).GetSafeNormal() * tangentLength);
	// The end point gets no arrive tangent, because the caller has requested no direction there.
	builder.SplineData.Last().ArriveTangent = FVector::ZeroVector;
	return true;
}

namespace
{
	/** One of the two bends of a route. It lies in the plane of Direction and Side. Angles are in radians. */
	struct FTiltedBend
	{
		FTiltedBend(const FVector& place, const FVector& direction, float radius)
			: Place(place), Direction(direction), Radius(radius), FarEnd(place)
		{
		}

		/** Tilts the bend, so that `target` lies in its plane. Side then points toward `reference`, not away from it. */
		void TiltTowards(const FVector& target, FVector reference)
		{
			constexpr float LeastOffset = 0.01f;
			constexpr double NearlyUpright = 0.9999;
			const FVector way = target - Place;
			FVector beside = way - Direction * (way | Direction);
			if (float(beside.Size()) < LeastOffset)
			{
				beside = FMath::Abs(Direction.Z) >= NearlyUpright ? FVector::ForwardVector
																  : (Direction ^ FVector::UpVector).GetSafeNormal();
			}
			const FVector normal = (Direction ^ beside).GetSafeNormal();
			Side = normal ^ Direction;
			if ((Side | reference) < 0)
			{
				Side = -Side;
			}
		}

		FVector GetEnd(float angle) const
		{
			float sine = 0.f;
			float cosine = 0.f;
			FMath::SinCos(&sine, &cosine, angle);
			return Place + (Direction * sine + Side * (1 - cosine)) * Radius;
		}
		FVector GetHeading(float angle) const
		{
			float sine = 0.f;
			float cosine = 0.f;
			FMath::SinCos(&sine, &cosine, angle);
			return (Direction * cosine + Side * sine).GetSafeNormal();
		}
		/** Returns how far the bend has to turn to reach this direction. */
		float GetAngleTo(const FVector& direction) const { return float(FMath::Atan2(direction | Side, direction | Direction)); }
		float GetTangentLength(float angle) const { return FMath::Abs(FSplineUtils::CalcArcTangentMagnitude(angle, Radius)); }
		void SetAngle(float angle)
		{
			Angle = angle;
			FarEnd = GetEnd(angle);
		}

		FVector Place;
		FVector Direction;
		FVector Side = FVector::ZeroVector;
		float Radius;
		float Angle = 0.f;
		/** Point at which the bend ends. It begins at Place. */
		FVector FarEnd;
	};

	constexpr float WholeTurn = 6.2831855f;

	/**
	 * Two bends, one at each end of the route, and a straight part between them.
	 *
	 * The angles of the bends depend on each other, so they are approximated in several steps.
	 */
	class FBendsAndStraight
	{
	public:
		/** If `last` has no direction, there is no second bend, and the straight part leads directly to the end. */
		FBendsAndStraight(const FTiltedBend& first, const FTiltedBend& last)
			: First(first), Last(last), HasLastBend(!last.Direction.IsZero())
		{
		}

		/** Returns false if the ends are too close to each other. */
		bool FindAngles()
		{
			constexpr double SmallestGap = 3;
			constexpr double ShortestStraight = 15;
			constexpr double ShortestRoute = 30;
			GuessAngles();
			if (GetGap() < SmallestGap)
			{
				return false;
			}
			TurnToEachOther();
			const bool isShort = GetGap() < ShortestStraight;
			const FVector straight = (Last.FarEnd - First.FarEnd).GetSafeNormal();
			First.TiltTowards(Last.FarEnd, First.Side);
			if (HasLastBend)
			{
				Last.TiltTowards(First.FarEnd, Last.Side);
			}
			if (isShort)
			{
				return false;
			}
			TurnAlong(straight);
			return FVector::DistSquared(First.FarEnd, Last.FarEnd) >= FMath::Square(ShortestRoute);
		}

		FTiltedBend First;
		/** Bend at the end of the route. It is calculated backwards, from the end of the route. */
		FTiltedBend Last;
		const bool HasLastBend;

	private:
		static constexpr float NextGuess = 0.99f;

		float GetGap() const { return float(FVector::Dist(First.FarEnd, Last.FarEnd)); }
		FVector GetPlaceBeforeLast() const { return Last.Place + Last.Direction * Last.Radius; }

		void GuessAngles()
		{
			constexpr float FirstGuess = 0.8f;
			const FVector afterFirst = First.Place + First.Direction * First.Radius;
			const FVector beforeLast = GetPlaceBeforeLast();
			const FVector chord = (beforeLast - afterFirst).GetSafeNormal();
			First.TiltTowards(beforeLast, chord);
			First.SetAngle(FirstGuess * First.GetAngleTo((beforeLast - First.Place).GetSafeNormal()));
			if (HasLastBend)
			{
				Last.TiltTowards(afterFirst, -chord);
				Last.SetAngle(FirstGuess * Last.GetAngleTo((afterFirst - Last.Place).GetSafeNormal()));
			}
		}

		/** Turns both bends toward each other. Reverses the Side of the last bend if this makes the straight part shorter. */
		void TurnToEachOther()
		{
			FVector straight = (Last.FarEnd - First.FarEnd).GetSafeNormal();
			if ((straight | (GetPlaceBeforeLast() - First.Place)) < 0)
			{
				straight = -straight;
			}
			First.SetAngle(NextGuess * First.GetAngleTo(straight));
			if (!HasLastBend)
			{
				return;
			}
			Last.SetAngle(NextGuess * Last.GetAngleTo(-straight));
			FTiltedBend other = Last;
			other.Side = -Last.Side;
			other.SetAngle(Last.Angle);
			if (FVector::DistSquared(other.FarEnd, First.FarEnd) < FVector::DistSquared(Last.FarEnd, First.FarEnd))
			{
				other.SetAngle(NextGuess * other.GetAngleTo((First.FarEnd - other.FarEnd).GetSafeNormal()));
				Last = other;
			}
		}

		void TurnAlong(const FVector& straight)
		{
			constexpr float QuarterTurn = 1.5707964f;
			const float angle = NextGuess * First.GetAngleTo(straight);
			First.SetAngle(angle < -QuarterTurn ? angle + WholeTurn : angle);
			if (!HasLastBend)
			{
				return;
			}
			float lastAngle = NextGuess * Last.GetAngleTo(-straight);
			if (lastAngle < -QuarterTurn)
			{
				lastAngle += WholeTurn;
			}
			else if (lastAngle < 0)
			{
				lastAngle = -lastAngle;
				Last.Side = -Last.Side;
			}
			Last.SetAngle(lastAngle);
		}
	};
}

/** Adds a single turn, for ends too close for two bends. Returns false if the start has no direction. */
static bool BuildSharpTurn(FSplineBuilder& builder, FTiltedBend startBend, const FTiltedBend& endBend)
{
	constexpr float SharpestSingleBend = 3.2986722f; // 189 degrees
	constexpr double FreeOvershoot = 20;
	constexpr double TangentGrowth = 1.6;
	const FVector endPosition = endBend.Place;
	if (((endPosition - startBend.Place) | startBend.Side) < 0)
	{
		startBend.Side = -startBend.Side;
	}
	if (startBend.Direction.IsZero())
	{
		return false;
	}
	float angle = startBend.GetAngleTo(-endBend.Direction);
	if (angle < 0)
	{
		angle += WholeTurn;
	}
	if (angle >= SharpestSingleBend)
	{
		const float half = angle / 2;
		builder.AddSegment(startBend.GetEnd(half), startBend.GetHeading(half) * startBend.GetTangentLength(half));
		builder.AddSegment(endPosition, endBend.Direction * -endBend.GetTangentLength(half));
		return true;
	}
	const double overshoot = FMath::Max(float(FVector::Dist(endPosition, startBend.GetEnd(angle))) - FreeOvershoot, 0.);
	const double growth = startBend.Radius > 0 ? 1 + TangentGrowth * overshoot / startBend.Radius : 1;
	builder.AddSegment(endPosition, endBend.Direction * -(startBend.GetTangentLength(angle) * growth));
	return true;
}

bool FSplineUtils::BuildBendStraightBendSpline3D(
	FSplineBuilder& builder, float startRadius, float endRadius, const FVector& endPosition, const FVector& endDirection)
{
	constexpr float LeastAngle = 0.1f;
	constexpr double ShortestTangent = 50;
	constexpr double LongestPerRadius = 30;
	const FSplinePointData start = FSplineBends::GetLastPoint(builder);
	FBendsAndStraight way(FTiltedBend(start.Location, start.LeaveTangent.GetSafeNormal(), startRadius),
		FTiltedBend(endPosition, endDirection.GetSafeNormal(), endRadius));
	if (!way.FindAngles())
	{
		return BuildSharpTurn(builder, way.First, way.Last);
	}
	const FVector straight = way.Last.FarEnd - way.First.FarEnd;
	const FVector direction = straight.GetSafeNormal();
	if (FVector::DistSquared(way.First.FarEnd, start.Location) > 1 || way.First.Angle > LeastAngle)
	{
		builder.AddSegment(way.First.FarEnd, direction * way.First.GetTangentLength(way.First.Angle));
	}
	const double longest = LongestPerRadius * (startRadius + endRadius);
	builder.AddSegment(way.Last.FarEnd, direction * FMath::Max(FMath::Min(0.5 * straight.Size(), longest), ShortestTangent));
	if (way.HasLastBend)
	{
		builder.AddSegment(endPosition, way.Last.Direction * -way.Last.GetTangentLength(way.Last.Angle));
	}
	return true;
}

bool FSplineUtils::BuildPathDataDefinedSpline(FSplineBuilder& builder, const TArray<FHologramAStarNode>& path,
	float tangentLength, const FVector& startDirection, const AQPHologram* hologram)
{
	constexpr float LeastAlignment = 0.707f;
	if (path.Num() < 2)
	{
		return false;
	}
	const auto getLocation = [&path](int32 index) { return path[index].PathPoint->WorldLocation; };
	TArray<FVector> corners = {getLocation(0)};
	FVector direction = startDirection;
	for (int32 index = 1; index < path.Num(); ++index)
	{
		const FVector step = (getLocation(index) - getLocation(index - 1)).GetSafeNormal();
		const bool isLast = index == path.Num() - 1;
		if (isLast || FMath::Abs(float(direction | step)) < LeastAlignment)
		{
			if (index > 1)
			{
				corners.Add(getLocation(index - 1));
			}
			direction = step;
		}
	}
	const FTransform& space = hologram->GetActorTransform();
	for (int32 index = 1; index < corners.Num(); ++index)
	{
		const FVector start = space.InverseTransformPosition(corners[index - 1]);
		const FVector end = space.InverseTransformPosition(corners[index]);
		const FVector tangent = (end - start).GetSafeNormal() * tangentLength;
		builder.AddSegment(start + tangent, tangent);
		builder.AddSegment(end - tangent, tangent);
	}
	return true;
}

void FSplineUtils::CalcBendDirections3D(const FVector& startPosition, const FVector& startDirection, float startRadius,
	const FVector& endPosition, const FVector& endDirection, float endRadius, bool& out_startRight, bool& out_endRight)
{
	const FVector chord = (endPosition - startPosition).GetSafeNormal();
	FVector normal = chord ^ FSplineBends::GetRight(chord);
	if (normal.Z < 0)
	{
		normal = -normal;
	}
	const auto tilt = [&normal](const FVector& position, const FVector& direction, float radius) {
		return FSplineBends::FEnd{position, direction, (normal ^ direction).GetSafeNormal(), radius};
	};
	FSplineBends::ChooseSides(tilt(startPosition, startDirection, startRadius), tilt(endPosition, endDirection, endRadius),
		out_startRight, out_endRight);
}

void FSplineUtils::CalcBendAngles3D(const FVector& startCenter, const FVector& startDirection, float startRadius, bool startRight,
	const FVector& endCenter, const FVector& endDirection, float endRadius, bool endRight, float& out_startAngle,
	float& out_endAngle)
{
	FSplineBends::CalcAngles((endCenter - startCenter).GetSafeNormal(), float(FVector::Dist(startCenter, endCenter)),
		startDirection, startRadius, startRight, endDirection, endRadius, endRight, out_startAngle, out_endAngle);
}
