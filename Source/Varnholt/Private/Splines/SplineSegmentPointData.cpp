#include "SplineBends.h"
#include "Splines/SplineUtils.h"

void FSplineUtils::FSplineSegmentPointData::InitializePoints(FVector startPoint, FVector startDirection, FVector startSide,
	FVector endPoint, FVector endDirection, FVector endSide, float startRadius, float endRadius)
{
	StartPoint = startPoint;
	StartDirection = startDirection;
	StartSide = startSide;
	EndPoint = endPoint;
	EndDirection = endDirection;
	EndSide = endSide;
	StartRadius = startRadius;
	EndRadius = endRadius;
	bStartBendRight = bEndBendRight = false;
	bInitialized = true;
	DebugObject = nullptr;
}

void FSplineUtils::FSplineSegmentPointData::CalculateValues(float steepnessLimit)
{
	if (!bInitialized)
	{
		return;
	}
	const FVector way = (EndPoint - StartPoint).GetSafeNormal();
	const float steepness = float(FMath::RadiansToDegrees(FMath::Acos(way.GetSafeNormal2D() | way)));
	if (steepness >= steepnessLimit)
	{
		CalculateSteep();
	}
	else
	{
		CalculateLevel();
	}
	bCalculated = true;
}

void FSplineUtils::FSplineSegmentPointData::CalculateSteep()
{
	bStartBendRight = EndPoint.Z > StartPoint.Z;
	bEndBendRight = !bStartBendRight;
	StartTurnSign = FSplineBends::GetTurnSign(bStartBendRight);
	EndTurnSign = FSplineBends::GetTurnSign(bEndBendRight);
	StartBendAngle = EndBendAngle = 90.f;
	StartBendTangentDirection = StraightTangentDirection = FVector::UpVector * StartTurnSign;
	EndTangentDirection = -EndDirection;
	StartBendCenter = StartPoint + StartBendTangentDirection * StartRadius;
	EndBendCenter = EndPoint - StartBendTangentDirection * EndRadius;
	StartBendEndPoint = StartBendCenter - EndDirection * StartRadius;
	EndBendStartPoint = EndBendCenter + EndDirection * EndRadius;
	StartBendTangentLength = StraightTangentLength = StartRadius;
	EndBendTangentLength = EndRadius;
}

void FSplineUtils::FSplineSegmentPointData::CalculateLevel()
{
	CalcBendDirections2D(
		StartPoint, StartDirection, StartRadius, EndPoint, EndDirection, EndRadius, bStartBendRight, bEndBendRight);
	StartTurnSign = FSplineBends::GetTurnSign(bStartBendRight);
	EndTurnSign = FSplineBends::GetTurnSign(bEndBendRight);
	StartBendCenter = StartPoint + StartSide * (StartRadius * StartTurnSign);
	EndBendCenter = EndPoint + EndSide * (EndRadius * EndTurnSign);
	CalcBendAngles2D(StartBendCenter, StartDirection, StartRadius, bStartBendRight, EndBendCenter, EndDirection, EndRadius,
		bEndBendRight, StartBendAngle, EndBendAngle);
	const auto turn = [](const FVector& direction, float degrees)
	{ return direction.RotateAngleAxis(degrees, FVector::UpVector); };
	StartBendTangentDirection = StraightTangentDirection = EndTangentDirection =
		turn(StartDirection, StartBendAngle * StartTurnSign);
	StartBendEndPoint = StartBendCenter + turn(StartDirection, (StartBendAngle - 90) * StartTurnSign) * StartRadius;
	EndBendStartPoint = EndBendCenter + turn(EndDirection, (EndBendAngle - 90) * EndTurnSign) * EndRadius;
	StartBendTangentLength = CalcArcTangentMagnitudeDegrees(StartBendAngle, StartRadius);
	EndBendTangentLength = CalcArcTangentMagnitudeDegrees(EndBendAngle, EndRadius);
	StraightTangentLength = CalcStraightTangentMagnitude(StartBendEndPoint, EndBendStartPoint, 1);
}

void FSplineUtils::FSplineSegmentPointData::AddSegmentsToBuilder(FSplineBuilder& builder)
{
	if (builder.SplineData.IsEmpty() && !bInitialized && !bCalculated)
	{
		return;
	}
	bool hasStraight = true;
	bool hasEndBend = !EndDirection.IsZero();
	if (FVector::DistSquared(StartBendEndPoint, EndBendStartPoint) < FMath::Square(FSplineBends::ShortestStraight))
	{
		StartBendEndPoint = EndBendStartPoint = (StartBendEndPoint + EndBendStartPoint) / 2;
		hasStraight = false;
		if (bStartBendRight != bEndBendRight && StartBendAngle + EndBendAngle <= MaxBendAngle)
		{
			StartBendAngle = EndBendAngle = StartBendAngle + EndBendAngle;
			hasEndBend = false;
		}
	}
	const bool isEndReachable = FMath::Square(StartRadius) <= float(FVector::DistSquared2D(StartBendCenter, EndPoint));
	builder.AddSegment(StartBendEndPoint, StartBendTangentDirection * StartBendTangentLength);
	if (isEndReachable && hasStraight)
	{
		builder.AddSegment(EndBendStartPoint, StraightTangentDirection * StraightTangentLength);
	}
	if (isEndReachable && hasEndBend)
	{
		builder.AddSegment(EndPoint, EndTangentDirection * EndBendTangentLength);
	}
}

bool FSplineUtils::BuildBendHorizontalBendVerticalBendDefinedSpline(FSplineBuilder& builder, float unused1, float radius,
	float unused2, const FVector& endPosition, const FVector& endDirection, bool build, AActor* debugObject)
{
	constexpr float SteepnessLimit = 35.f;
	constexpr double Clearance = 200;
	constexpr double DropRadii = 1.01;
	const FSplinePointData start = FSplineBends::GetLastPoint(builder);
	if (!build)
	{
		return true;
	}
	const FVector startDirection = start.LeaveTangent.GetSafeNormal();
	const FVector endSide = FSplineBends::GetRight(endDirection);
	FVector corner = endPosition + endDirection * (radius + Clearance);
	corner.Z = start.Location.Z;
	FSplineSegmentPointData level;
	level.InitializePoints(
		start.Location, startDirection, FSplineBends::GetRight(startDirection), corner, endDirection, endSide, radius, radius);
	level.AssignDebugObject(debugObject);
	level.CalculateValues(SteepnessLimit);
	FSplineSegmentPointData rest;
	rest.InitializePoints(corner, endDirection, endSide, endPosition + endDirection * (Clearance - DropRadii * radius),
		endDirection, endSide, radius, radius);
	rest.AssignDebugObject(debugObject);
	rest.CalculateValues(SteepnessLimit);
	if (!level.IsValid())
	{
		return false;
	}
	level.AddSegmentsToBuilder(builder);
	if (!rest.IsValid())
	{
		return false;
	}
	rest.AddSegmentsToBuilder(builder);
	return true;
}
