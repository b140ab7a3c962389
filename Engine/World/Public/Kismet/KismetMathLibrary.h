#pragma once

#include "Math/Math.h"

/** Math functions for scripts. C++ code uses FMath. */
class UKismetMathLibrary
{
public:
	static double MapRangeClamped(double value, double inA, double inB, double outA, double outB)
	{
		return FMath::GetMappedRangeValueClamped(FVector2D(inA, inB), FVector2D(outA, outB), value);
	}
	/** Returns the position of the value in the range: 0 at the start and 1 at the end. Not clamped. */
	static double NormalizeToRange(double value, double min, double max) { return FMath::GetRangePct(min, max, value); }
	static FRotator NormalizedDeltaRotator(const FRotator& a, const FRotator& b) { return (a - b).GetNormalized(); }
	static FVector RotateAngleAxis(const FVector& v, float degrees, const FVector& axis)
	{
		return v.RotateAngleAxis(degrees, axis);
	}
	static double Ease(double a, double b, double alpha, EEasingFunc::Type function, double exponent = 2, int32 steps = 2)
	{
		return FMath::Ease(a, b, alpha, function, exponent, steps);
	}
};
