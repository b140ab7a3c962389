#pragma once

#include "Math/InterpCurvePoint.h"
#include "Math/Vector.h"

/** The curve between two spline points. The parameter t goes from 0 to 1. */
struct FSplineSegment
{
	FVector P0, P1;
	/** Derivatives at both ends with respect to t. */
	FVector T0, T1;

	FSplineSegment(const FInterpCurvePoint<FVector>& from, const FInterpCurvePoint<FVector>& to) : P0(from.OutVal), P1(to.OutVal)
	{
		if (from.InterpMode == CIM_Constant)
		{
			P1 = P0;
		}
		else if (from.InterpMode == CIM_Linear)
		{
			T0 = T1 = P1 - P0;
		}
		else
		{
			const double span = double(to.InVal) - from.InVal;
			T0 = from.LeaveTangent * span;
			T1 = to.ArriveTangent * span;
		}
	}

	FVector Position(double t) const
	{
		const double t2 = t * t;
		const double t3 = t2 * t;
		return P0 * (2 * t3 - 3 * t2 + 1) + T0 * (t3 - 2 * t2 + t) + T1 * (t3 - t2) + P1 * (3 * t2 - 2 * t3);
	}
	FVector Derivative(double t) const
	{
		const double t2 = t * t;
		return (P0 - P1) * (6 * t2 - 6 * t) + T0 * (3 * t2 - 4 * t + 1) + T1 * (3 * t2 - 2 * t);
	}
	FVector SecondDerivative(double t) const { return (P0 - P1) * (12 * t - 6) + T0 * (6 * t - 4) + T1 * (6 * t - 2); }

	/** Returns the length of the curve between two values of t. */
	double Length(double from, double to) const
	{
		// Gauss-Legendre integration with five points. The points are symmetric to the middle, so each array needs only three values.
		constexpr double supports[] = {0, 0.5384693101056831, 0.9061798459386640};
		constexpr double weights[] = {0.5688888888888889, 0.4786286704993665, 0.2369268850561891};
		const double middle = (from + to) / 2;
		const double half = (to - from) / 2;
		double sum = Derivative(middle).Size() * weights[0];
		for (int32 index = 1; index < 3; ++index)
		{
			const double offset = half * supports[index];
			sum += (Derivative(middle - offset).Size() + Derivative(middle + offset).Size()) * weights[index];
		}
		return sum * half;
	}

	/** Halves the range until the length no longer changes. Needed near sharp turns, where Length is inaccurate. */
	double MeasureLength(double from, double to, double* outFirstHalf = nullptr, int32 halvings = 8) const
	{
		constexpr double Tolerance = 1e-3;
		const double middle = (from + to) / 2;
		double first = Length(from, middle);
		double second = Length(middle, to);
		if (halvings > 0 && FMath::Abs(Length(from, to) - first - second) > Tolerance)
		{
			first = MeasureLength(from, middle, nullptr, halvings - 1);
			second = MeasureLength(middle, to, nullptr, halvings - 1);
		}
		if (outFirstHalf)
		{
			*outFirstHalf = first;
		}
		return first + second;
	}
};
