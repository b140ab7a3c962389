#pragma once

#include "Math/Quat.h"
#include "Math/Vector.h"

/** Interpolation between a point and the next one. */
enum EInterpCurveMode : uint8
{
	CIM_Linear,
	/** Cubic, with tangents computed from the neighboring points. */
	CIM_CurveAuto,
	/** Keeps the value of this point until the next point. */
	CIM_Constant,
	/** Cubic. The tangent is set by the caller, and is the same on both sides of the point. */
	CIM_CurveUser,
	/** Cubic. The tangents are set by the caller, and may differ on the two sides of the point. */
	CIM_CurveBreak,
};

/** Point of a curve: its input, its value, and the tangents per unit of input. */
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
	/** Returns true if tangents affect the curve between this point and the next. */
	bool IsCurveKey() const { return InterpMode != CIM_Linear && InterpMode != CIM_Constant; }
};
