#include "SplineBends.h"

static bool IsOutside(const FVector& circleCenter, float radius, const FSplineBends::FEnd& line)
{
	return float(FMath::PointDistToLine(circleCenter, line.Direction, line.Position)) >= radius;
}

void FSplineBends::ChooseSides(const FEnd& start, const FEnd& end, bool& out_startRight, bool& out_endRight)
{
	const bool isEndRightOfStart = ((end.Position - start.Position) | start.Right) > 0;
	const bool isStartRightOfEnd = ((start.Position - end.Position) | end.Right) > 0;
	out_startRight = out_endRight = false;
	if (start.Direction.IsZero() && end.Direction.IsZero())
	{
		return;
	}
	if (end.Direction.IsZero())
	{
		out_startRight = isEndRightOfStart;
		out_endRight = !out_startRight;
	}
	else if (start.Direction.IsZero())
	{
		out_endRight = isStartRightOfEnd;
		out_startRight = !out_endRight;
	}
	else if (IsOutside(end.GetCenter(true), end.Radius, start) && IsOutside(end.GetCenter(false), end.Radius, start))
	{
		out_startRight = isEndRightOfStart;
		out_endRight = IsOutside(start.GetCenter(out_startRight), start.Radius, end) ? isStartRightOfEnd : out_startRight;
	}
	else
	{
		out_endRight = isStartRightOfEnd;
		out_startRight = IsOutside(end.GetCenter(out_endRight), end.Radius, start) ? isEndRightOfStart : out_endRight;
	}
}

/** Converts radians to degrees from 0 to 360. Almost a full circle counts as no bend, and becomes 0. */
static float ToBendAngle(float radians)
{
	constexpr float NearlyWhole = 357.51f;
	float degrees = FMath::Fmod(FMath::RadiansToDegrees(radians), 360.f);
	if (degrees < 0)
	{
		degrees += 360;
	}
	return degrees >= NearlyWhole ? 0.f : degrees;
}

void FSplineBends::CalcAngles(const FVector& towardsEnd, float distance, const FVector& startDirection, float startRadius,
	bool startRight, const FVector& endDirection, float endRadius, bool endRight, float& out_startAngle, float& out_endAngle)
{
	startRadius = startDirection.IsZero() ? 0 : startRadius;
	endRadius = endDirection.IsZero() ? 0 : endRadius;
	const FVector side = GetRight(towardsEnd) * (startRight ? -1 : 1);
	const auto getAngleTo = [&](const FVector& direction)
	{ return float(FMath::Atan2(side | direction, towardsEnd | direction)); };
	// The straight part crosses the line between the circles' centers if the bends turn in opposite directions. `offset` is the angle
	// between these two lines. endRight is seen from the end, so it equals startRight then.
	const bool isCrossing = startRight == endRight;
	const float sine = (isCrossing ? startRadius + endRadius : FMath::Abs(endRadius - startRadius)) / distance;
	const float offset = FMath::Asin(FMath::Clamp(sine, -1.f, 1.f));

	out_startAngle = startRadius > 0 ? ToBendAngle(getAngleTo(startDirection) + offset) : 0.f;
	out_endAngle = 0.f;
	if (endRadius > 0)
	{
		const float angle = getAngleTo(endDirection);
		out_endAngle = ToBendAngle((isCrossing ? UE_PI + angle : UE_PI - angle) + offset);
	}
}
