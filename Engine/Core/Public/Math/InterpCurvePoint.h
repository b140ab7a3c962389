#pragma once

#include "Math/Quat.h"
#include "Math/Vector.h"

/** The course of a curve from a point to the next. */
enum EInterpCurveMode : uint8
{
	CIM_Linear,
	/** Cubic, with tangents made from the neighbours. */
	CIM_CurveAuto,
	/** Keeps the point's value. */
	CIM_Constant,
	/** Cubic, with one given tangent on both sides. */
	CIM_CurveUser,
	/** Cubic, with given tangents that may differ. */
	CIM_CurveBreak,
};

/** One point of a curve: where it lies along the curve, what stands there, and the tangents per unit of input. */
template <typename T>
struct FInterpCurvePoint
{
	float InVal = 0.f;
	T OutVal{};
	T ArriveTangent{};
	T LeaveTangent{};
	EInterpCurveMode InterpMode = CIM_Linear;

	FInterpCurvePoint() = default;
	FInterpCurvePoint(float in, const T& out) : InVal(in), OutVal(out) {}
	FInterpCurvePoint(float in, const T& out, const T& arriveTangent, const T& leaveTangent, EInterpCurveMode mode)
		: InVal(in), OutVal(out), ArriveTangent(arriveTangent), LeaveTangent(leaveTangent), InterpMode(mode)
	{
	}

	bool operator==(const FInterpCurvePoint&) const = default;
	/** Whether tangents count between this point and the next. */
	bool IsCurveKey() const { return InterpMode != CIM_Linear && InterpMode != CIM_Constant; }
};
