#pragma once

#include "Components/SplineComponent.h"
#include "Splines/SplineBuilder.h"

/** What the builders of curves share: the same choices are made seen from above and in a tilted plane. */
struct FSplineBends
{
	/** One end of a way that begins and ends with a bend. */
	struct FEnd
	{
		FVector Position;
		/** Of the way at its start, against it at its end; zero when free. */
		FVector Direction;
		FVector Right;
		float Radius;

		FVector GetCenter(bool right) const { return Position + Right * (right ? Radius : -Radius); }
	};

	static void ChooseSides(const FEnd& start, const FEnd& end, bool& out_startRight, bool& out_endRight);
	/** Between two circles, whose centres lie that far apart in that direction. */
	static void CalcAngles(const FVector& towardsEnd, float distance, const FVector& startDirection, float startRadius,
		bool startRight, const FVector& endDirection, float endRadius, bool endRight, float& out_startAngle, float& out_endAngle);

	static FVector GetRight(const FVector& direction) { return (FVector::UpVector ^ direction).GetSafeNormal(); }
	/** Where a builder goes on. */
	static const FSplinePointData& GetLastPoint(const FSplineBuilder& builder)
	{
		checkf(builder.SplineData.Num() > 0, TEXT("Uninitialized spline builder used."));
		return builder.SplineData.Last();
	}
	static constexpr float GetTurnSign(bool right) { return right ? 1.f : -1.f; }

	/** Bends that a straight shorter than this would join meet in its middle. */
	static constexpr double ShortestStraight = 75;
	/** Degrees. Sharper bends run into themselves. */
	static constexpr float WidestBend = 185.f;
};
