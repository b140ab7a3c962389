#pragma once

#include "Containers/Array.h"
#include "Math/InterpCurvePoint.h"

/**
 * A value that changes along an input.
 *
 * The points stand in memory one after the other, in ascending order of input; whoever changes them keeps that so.
 * Before the first point and behind the last the curve stands still. Rotations turn the shortest way from point to
 * point and have no tangents.
 */
template <typename T>
struct ENGINE_API FInterpCurve
{
	TArray<FInterpCurvePoint<T>> Points;

	/** Puts a point behind all whose input is not greater, and answers with its place. */
	int32 AddPoint(float in, const T& out)
	{
		const int32 place = GetPointIndexForInputValue(in) + 1;
		Points.Insert(FInterpCurvePoint<T>(in, out), place);
		return place;
	}
	void Reset() { Points.Reset(); }

	/** The last point whose input is not greater than the given one; -1 before the first. */
	int32 GetPointIndexForInputValue(float in) const;
	/** The value without any points is `byDefault`. */
	T Eval(float in, const T& byDefault = T()) const;
	/** How fast the value changes, per unit of input. */
	T EvalDerivative(float in) const;
	/** Gives the points of mode CIM_CurveAuto tangents from one neighbour to the other. */
	void AutoSetTangents();
	/** The input at which a curve of places comes nearest to another, the first of several; 0 without points. */
	float FindNearest(const T& place, double& outSquaredDistance) const;
};

using FInterpCurveFloat = FInterpCurve<float>;
using FInterpCurveVector = FInterpCurve<FVector>;
using FInterpCurveQuat = FInterpCurve<FQuat>;
