#include "Math/InterpCurve.h"

#include "Math/Box.h"

namespace
{
	/** Where an input lies between a point and the next. */
	template <typename T>
	struct TPlace
	{
		const FInterpCurvePoint<T>* From = nullptr;
		const FInterpCurvePoint<T>* To = nullptr;
		double Length = 0;
		double Alpha = 0;

		TPlace(const FInterpCurve<T>& curve, float in)
		{
			const int32 index = curve.GetPointIndexForInputValue(in);
			if (index >= 0 && index < curve.Points.Num() - 1)
			{
				From = &curve.Points[index];
				To = From + 1;
				Length = double(To->InVal) - From->InVal;
				Alpha = (double(in) - From->InVal) / Length;
			}
		}
		bool IsBetweenPoints() const { return From != nullptr; }
	};

	/** The polynomial a + b t + c t² + d t³ of one cubic stretch, t from 0 to 1. */
	struct FCubicStretch
	{
		FVector A, B, C, D;

		FCubicStretch(const FInterpCurvePoint<FVector>& from, const FInterpCurvePoint<FVector>& to)
		{
			const double length = double(to.InVal) - from.InVal;
			const FVector way = to.OutVal - from.OutVal;
			A = from.OutVal;
			if (from.InterpMode == CIM_Linear)
			{
				B = way;
			}
			else if (from.IsCurveKey())
			{
				const FVector arrive = to.ArriveTangent * length;
				B = from.LeaveTangent * length;
				C = way * 3 - B * 2 - arrive;
				D = B + arrive - way * 2;
			}
		}
		FVector At(double t) const { return A + (B + (C + D * t) * t) * t; }
		/** Holds the whole stretch: it never leaves the hull of these four. */
		FBox GetBounds() const
		{
			const FVector second = A + B / 3;
			const FVector third = second + (B + C) / 3;
			const FVector hull[] = {A, second, third, A + B + C + D};
			return FBox(hull, 4);
		}
	};

	template <int32 Degree>
	double EvaluatePolynomial(const double* coefficients, double t)
	{
		double value = coefficients[Degree];
		for (int32 i = Degree - 1; i >= 0; --i)
		{
			value = value * t + coefficients[i];
		}
		return value;
	}

	/** Finds the roots from 0 to 1 in ascending order. Those of the derivative part them, so none can hide. */
	template <int32 Degree>
	int32 FindRoots(const double* coefficients, double* outRoots)
	{
		if constexpr (Degree == 0)
		{
			return 0;
		}
		else
		{
			double derivative[Degree];
			for (int32 i = 0; i < Degree; ++i)
			{
				derivative[i] = coefficients[i + 1] * (i + 1);
			}
			double borders[Degree + 1];
			int32 borderCount = FindRoots<Degree - 1>(derivative, borders + 1) + 1;
			borders[0] = 0;
			borders[borderCount++] = 1;

			int32 rootCount = 0;
			for (int32 i = 0; i + 1 < borderCount; ++i)
			{
				double low = borders[i];
				double high = borders[i + 1];
				const bool rising = EvaluatePolynomial<Degree>(coefficients, low) < 0;
				if (rising == (EvaluatePolynomial<Degree>(coefficients, high) < 0))
				{
					continue;
				}
				for (int32 step = 0; step < 40; ++step)
				{
					const double middle = (low + high) / 2;
					((EvaluatePolynomial<Degree>(coefficients, middle) < 0) == rising ? low : high) = middle;
				}
				outRoots[rootCount++] = (low + high) / 2;
			}
			return rootCount;
		}
	}
}

template <typename T>
int32 FInterpCurve<T>::GetPointIndexForInputValue(float in) const
{
	int32 low = 0;
	int32 high = Points.Num();
	while (low < high)
	{
		const int32 middle = (low + high) / 2;
		if (Points[middle].InVal <= in)
		{
			low = middle + 1;
		}
		else
		{
			high = middle;
		}
	}
	return low - 1;
}

template <typename T>
T FInterpCurve<T>::Eval(float in, const T& byDefault) const
{
	if (Points.IsEmpty())
	{
		return byDefault;
	}
	const TPlace<T> place(*this, in);
	if (!place.IsBetweenPoints())
	{
		return in < Points[0].InVal ? Points[0].OutVal : Points.Last().OutVal;
	}
	const T& from = place.From->OutVal;
	const T& to = place.To->OutVal;
	if (place.From->InterpMode == CIM_Constant)
	{
		return from;
	}
	if constexpr (std::is_same_v<T, FQuat>)
	{
		return FQuat::Slerp(from, to, place.Alpha);
	}
	else if (place.From->InterpMode == CIM_Linear)
	{
		return FMath::Lerp(from, to, place.Alpha);
	}
	else
	{
		return FMath::CubicInterp(
			from, T(place.From->LeaveTangent * place.Length), to, T(place.To->ArriveTangent * place.Length), place.Alpha);
	}
}

template <typename T>
T FInterpCurve<T>::EvalDerivative(float in) const
{
	const TPlace<T> place(*this, in);
	if (!place.IsBetweenPoints() || place.From->InterpMode == CIM_Constant)
	{
		return T{};
	}
	const T rise = (place.To->OutVal - place.From->OutVal) / place.Length;
	if (place.From->InterpMode == CIM_Linear)
	{
		return rise;
	}
	const double t = place.Alpha;
	return T(rise * (6 * t * (1 - t)) + place.From->LeaveTangent * ((3 * t - 4) * t + 1) +
			 place.To->ArriveTangent * ((3 * t - 2) * t));
}

template <typename T>
void FInterpCurve<T>::AutoSetTangents()
{
	for (int32 i = 0; i < Points.Num(); ++i)
	{
		FInterpCurvePoint<T>& point = Points[i];
		if (point.InterpMode == CIM_CurveAuto)
		{
			const FInterpCurvePoint<T>& before = Points[FMath::Max(i - 1, 0)];
			const FInterpCurvePoint<T>& after = Points[FMath::Min(i + 1, Points.Num() - 1)];
			const double length = double(after.InVal) - before.InVal;
			point.ArriveTangent = length > 0 ? T((after.OutVal - before.OutVal) / length) : T{};
			point.LeaveTangent = point.ArriveTangent;
		}
	}
}

template <typename T>
float FInterpCurve<T>::FindNearest(const T& place, double& outSquaredDistance) const
{
	outSquaredDistance = 0;
	if (Points.IsEmpty())
	{
		return 0.f;
	}
	float nearest = Points[0].InVal;
	outSquaredDistance = FVector::DistSquared(place, Points[0].OutVal);
	const auto consider = [&](float in, const FVector& out)
	{
		const double squared = FVector::DistSquared(place, out);
		if (squared < outSquaredDistance)
		{
			outSquaredDistance = squared;
			nearest = in;
		}
	};
	for (int32 i = 1; i < Points.Num(); ++i)
	{
		const FInterpCurvePoint<T>& from = Points[i - 1];
		const FInterpCurvePoint<T>& to = Points[i];
		const FCubicStretch stretch(from, to);
		if (stretch.GetBounds().ComputeSquaredDistanceToPoint(place) < outSquaredDistance)
		{
			// Where the way to the place stands across the curve the distance has its least and greatest values
			const FVector a = stretch.A - place;
			const FVector& b = stretch.B;
			const FVector& c = stretch.C;
			const FVector& d = stretch.D;
			const double across[] = {
				a | b, (b | b) + 2 * (a | c), 3 * ((a | d) + (b | c)), 4 * (b | d) + 2 * (c | c), 5 * (c | d), 3 * (d | d)};
			double roots[5];
			const int32 rootCount = FindRoots<5>(across, roots);
			for (int32 root = 0; root < rootCount; ++root)
			{
				consider(float(FMath::Lerp(double(from.InVal), double(to.InVal), roots[root])), stretch.At(roots[root]));
			}
		}
		consider(to.InVal, to.OutVal);
	}
	return nearest;
}

// Each kind of curve has the functions that make sense for it
template int32 FInterpCurve<float>::GetPointIndexForInputValue(float) const;
template float FInterpCurve<float>::Eval(float, const float&) const;
template float FInterpCurve<float>::EvalDerivative(float) const;
template void FInterpCurve<float>::AutoSetTangents();
template struct FInterpCurve<FVector>;
template int32 FInterpCurve<FQuat>::GetPointIndexForInputValue(float) const;
template FQuat FInterpCurve<FQuat>::Eval(float, const FQuat&) const;
