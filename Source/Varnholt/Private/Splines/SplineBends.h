#pragma once

#include "Components/SplineComponent.h"
#include "Splines/SplineBuilder.h"

/** Calculations that the planar and the spatial spline builders share */
struct FSplineBends
{
	/** One end of a route that begins and ends with a bend */
	struct FEnd
	{
		FVector Position;
		/** At the start of the route, its direction. At the end, the opposite direction. Zero if the end is free. */
		FVector Direction;
		FVector Right;
		float Radius;

		FVector GetCenter(bool right) const { return Position + Right * (right ? Radius : -Radius); }
	};

	static void ChooseSides(const FEnd& start, const FEnd& end, bool& out_startRight, bool& out_endRight);
	/** Calculates how far the two bends turn, in degrees. `towardsEnd` and `distance` lead from the first circle's center to the second. */
	static void CalcAngles(const FVector& towardsEnd, float distance, const FVector& startDirection, float startRadius,
		bool startRight, const FVector& endDirection, float endRadius, bool endRight, float& out_startAngle, float& out_endAngle);

	static FVector GetRight(const FVector& direction) { return (FVector::UpVector ^ direction).GetSafeNormal(); }
	/** Returns the point from which the builder continues. */
	static const FSplinePointData& GetLastPoint(const FSplineBuilder& builder)
	{
		checkf(builder.SplineData.Num() > 0, TEXT("Uninitialized spline builder used."));
		return builder.SplineData.Last();
	}
	static constexpr float GetTurnSign(bool right) { return right ? 1.f : -1.f; }

	/** Minimum length of the straight part between two bends, in cm. A shorter part is left out. */
	static constexpr double ShortestStraight = 75;
	/** Maximum angle of a valid bend, in degrees: half a circle and a small tolerance. */
	static constexpr float WidestBend = 185.f;
};
