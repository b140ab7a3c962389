#include "SplineBends.h"
#include "Splines/SplineUtils.h"

static FVector Turn(const FVector& direction, double degrees)
{
	return direction.RotateAngleAxis(degrees, FVector::UpVector);
}

bool FSplineUtils::BuildStraightSpline2D(
	FSplineBuilder& builder, const FVector& endPosition, const FVector& endDirection, float minAlignment)
{
	const FSplinePointData& start = FSplineBends::GetLastPoint(builder);
	const FVector way = (endPosition - start.Location).GetSafeNormal2D();
	if (!start.LeaveTangent.IsZero() && !((start.LeaveTangent.GetSafeNormal2D() | way) >= minAlignment))
	{
		return false;
	}
	if (!endDirection.IsZero() && (endDirection.GetSafeNormal2D() | way) > -minAlignment)
	{
		return false;
	}
	const FVector tangent = FVector(way.X, way.Y, endDirection.Z).GetSafeNormal();
	builder.AddSegment(endPosition, tangent * CalcStraightTangentMagnitude(start.Location, endPosition, 1));
	return true;
}

void FSplineUtils::CalcBendDirections2D(const FVector& startPosition, const FVector& startDirection, float startRadius,
	const FVector& endPosition, const FVector& endDirection, float endRadius, bool& out_startRight, bool& out_endRight)
{
	const auto flatten = [](const FVector& position, const FVector& direction, float radius)
	{
		const FVector flat = direction.GetSafeNormal2D();
		return FSplineBends::FEnd{FVector(position.X, position.Y, 0), flat, FSplineBends::GetRight(flat), radius};
	};
	FSplineBends::ChooseSides(flatten(startPosition, startDirection, startRadius), flatten(endPosition, endDirection, endRadius),
		out_startRight, out_endRight);
}

void FSplineUtils::CalcBendAngles2D(const FVector& startCenter, const FVector& startDirection, float startRadius, bool startRight,
	const FVector& endCenter, const FVector& endDirection, float endRadius, bool endRight, float& out_startAngle,
	float& out_endAngle)
{
	FSplineBends::CalcAngles((endCenter - startCenter).GetSafeNormal2D(), float(FVector::Dist2D(startCenter, endCenter)),
		startDirection.GetSafeNormal2D(), startRadius, startRight, endDirection.GetSafeNormal2D(), endRadius, endRight,
		out_startAngle, out_endAngle);
}

bool FSplineUtils::BuildBendStraightBendSpline2D(
	FSplineBuilder& builder, float startRadius, float endRadius, const FVector& endPosition, const FVector& endDirection)
{
	constexpr float LeastAngle = 0.1f;
	constexpr double LeastRise = 10;
	const FSplinePointData start = FSplineBends::GetLastPoint(builder);
	const FVector startDirection = start.LeaveTangent.GetSafeNormal();
	bool startRight = false;
	bool endRight = false;
	CalcBendDirections2D(start.Location, startDirection, startRadius, endPosition, endDirection, endRadius, startRight, endRight);
	const float startSign = FSplineBends::GetTurnSign(startRight);
	const float endSign = FSplineBends::GetTurnSign(endRight);
	const FVector startCenter = start.Location + FSplineBends::GetRight(startDirection) * (startSign * startRadius);
	const FVector endCenter = endPosition + FSplineBends::GetRight(endDirection) * (endSign * endRadius);
	float startAngle = 0.f;
	float endAngle = 0.f;
	CalcBendAngles2D(
		startCenter, startDirection, startRadius, startRight, endCenter, endDirection, endRadius, endRight, startAngle, endAngle);
	startAngle = startAngle > LeastAngle ? startAngle : 0;
	endAngle = endAngle > LeastAngle ? endAngle : 0;
	bool isSound = startAngle <= FSplineBends::WidestBend && endAngle <= FSplineBends::WidestBend;

	const FVector flatStart = startDirection.GetSafeNormal2D();
	const FVector straightDirection = Turn(flatStart, startSign * startAngle);
	FVector startBendEnd = startCenter + Turn(flatStart, startSign * (startAngle - 90)) * startRadius;
	FVector endBendStart = endCenter + Turn(endDirection, endSign * (endAngle - 90)) * endRadius;

	const bool hasStartBend = startRadius > 0 || FMath::Abs(endPosition.Z - start.Location.Z) > LeastRise;
	bool hasStraight = true;
	bool hasEndBend = !endDirection.IsZero();
	if (startRight == endRight && startRadius + endRadius > FVector::Dist(startCenter, endCenter))
	{
		isSound = false;
	}
	if (startRadius > 0 && endRadius > 0 &&
		FVector::DistSquared(startBendEnd, endBendStart) < FMath::Square(FSplineBends::ShortestStraight))
	{
		startBendEnd = endBendStart = (startBendEnd + endBendStart) / 2;
		hasStraight = false;
		if (startRight != endRight && startAngle + endAngle <= FSplineBends::WidestBend)
		{
			startAngle = endAngle = startAngle + endAngle;
			hasEndBend = false;
		}
	}
	if (FMath::Square(startRadius) > FVector::DistSquared2D(startCenter, endPosition))
	{
		hasStraight = hasEndBend = false;
	}

	const float endLength = FMath::Max(CalcArcTangentMagnitudeDegrees(endAngle, endRadius), 1.f);
	if (hasStartBend)
	{
		builder.AddSegment(
			startBendEnd, straightDirection * FMath::Max(CalcArcTangentMagnitudeDegrees(startAngle, startRadius), 1.f));
	}
	if (hasStraight)
	{
		builder.AddSegment(endBendStart, straightDirection * CalcStraightTangentMagnitude(startBendEnd, endBendStart, 1));
	}
	if (hasEndBend)
	{
		builder.AddSegment(endPosition, endDirection * -endLength);
	}
	else if (!endDirection.IsZero())
	{
		builder.ModifySegment(endPosition, endDirection * -endLength);
	}
	return isSound;
}

bool FSplineUtils::Build90DegreeSpline2D(
	FSplineBuilder& builder, float firstRadius, float secondRadius, const FVector& endPosition, const FVector& endDirection)
{
	const FSplinePointData& start = FSplineBends::GetLastPoint(builder);
	const FVector ahead = start.LeaveTangent.GetSafeNormal();
	const FVector right = FSplineBends::GetRight(ahead);
	// Leaves space for a bend at each end.
	const FVector from = start.Location + ahead * firstRadius;
	const FVector to = endPosition + endDirection * secondRadius;
	const FVector along = ahead * (ahead | (to - from));
	const FVector across = right * (right | (to - from));
	const FVector alongDirection = along.GetSafeNormal2D();
	const FVector acrossDirection = across.GetSafeNormal2D();
	const float endAhead = float(ahead | (endPosition - start.Location));
	const float endRight = float(right | (endPosition - start.Location));
	const float margin = firstRadius + 1;
	const bool isFarAhead = FMath::Abs(endAhead) > margin;

	// The route turns at one of two possible corners: `beside` the start, or straight ahead of it (`inFront`).
	FVector beside = acrossDirection * secondRadius;
	if (isFarAhead)
	{
		beside = from + across + alongDirection * firstRadius;
	}
	else if (FMath::Abs(endRight) > margin)
	{
		beside = to - along - acrossDirection * firstRadius;
	}
	const FVector inFront = to - across - (endAhead > 0 ? alongDirection * secondRadius : FVector::ZeroVector);

	bool isFirstSound = false;
	if (endAhead >= firstRadius &&
		(endAhead > 0 || float(FVector::DistSquared(to, beside)) > float(FVector::DistSquared(to, inFront))))
	{
		const double height = FMath::Abs(endAhead) >= FMath::Abs(endRight) ? to.Z : inFront.Z;
		isFirstSound =
			BuildBendStraightBendSpline2D(builder, firstRadius, 0, FVector(inFront.X, inFront.Y, height), FVector::ZeroVector);
	}
	else
	{
		if (FMath::Abs(endRight) >= FMath::Abs(endAhead))
		{
			beside.Z = to.Z;
		}
		isFirstSound = isFarAhead ? BuildBendStraightBendSpline2D(builder, firstRadius, firstRadius, beside, -alongDirection)
								  : BuildBendStraightBendSpline2D(builder, firstRadius, 0, beside, FVector::ZeroVector);
	}
	const bool isSecondSound = BuildBendStraightBendSpline2D(builder, firstRadius, secondRadius, endPosition, endDirection);
	return isFirstSound && isSecondSound;
}

bool FSplineUtils::BuildCurveSpline(FSplineBuilder& builder, float unused, const FVector& endPosition, FVector endDirection)
{
	constexpr double TangentLength = 500;
	const FSplinePointData& start = FSplineBends::GetLastPoint(builder);
	if (endDirection.IsZero())
	{
		// Without a requested direction, makes the curve symmetric.
		const FVector leave = start.LeaveTangent.GetSafeNormal2D();
		endDirection = leave.MirrorByVector((endPosition - start.Location).GetSafeNormal2D());
	}
	builder.AddSegment(endPosition, endDirection * -TangentLength);
	return true;
}

void FSplineUtils::CalcAutoCurveSpline(FSplinePointData& inout_start, FSplinePointData& inout_end)
{
	constexpr float LeastTurn = 0.1f;
	const FVector leave = inout_start.LeaveTangent.GetSafeNormal2D();
	const FVector way = inout_end.Location - inout_start.Location;
	const FVector chord = way.GetSafeNormal2D();
	const float cosine = float(leave | chord);
	const float halfTurn = FMath::Acos(cosine);
	float length = float(way.Size2D());
	if (2 * halfTurn > LeastTurn)
	{
		length = CalcArcTangentMagnitude(2 * halfTurn, 0.5f * length / FMath::Sin(halfTurn));
	}
	inout_start.ArriveTangent = inout_start.LeaveTangent = leave * length;
	inout_end.ArriveTangent = inout_end.LeaveTangent = (leave - chord * (2 * cosine)) * -length;
}
