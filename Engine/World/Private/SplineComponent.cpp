#include "Components/SplineComponent.h"

#include "SplineMath.h"

namespace
{
	EInterpCurveMode ToInterpMode(ESplinePointType::Type type)
	{
		switch (type)
		{
		case ESplinePointType::Linear:
			return CIM_Linear;
		case ESplinePointType::Constant:
			return CIM_Constant;
		case ESplinePointType::CurveCustomTangent:
			return CIM_CurveUser;
		default:
			return CIM_CurveAuto;
		}
	}

	/**
	 * Computes tangents from the neighboring points. `stationaryEnds` sets the outer tangents to 0. `keepCustomTangents` keeps tangents set
	 * by the caller.
	 */
	void SetAutomaticTangents(TArray<FInterpCurvePoint<FVector>>& points, bool stationaryEnds, bool keepCustomTangents)
	{
		for (int32 index = 0; index < points.Num(); ++index)
		{
			FInterpCurvePoint<FVector>& point = points[index];
			if (!point.IsCurveKey() || (keepCustomTangents && point.InterpMode != CIM_CurveAuto))
			{
				continue;
			}
			const bool isEnd = index == 0 || index == points.Num() - 1;
			const FInterpCurvePoint<FVector>& before = points[FMath::Max(index - 1, 0)];
			const FInterpCurvePoint<FVector>& after = points[FMath::Min(index + 1, points.Num() - 1)];
			const double span = double(after.InVal) - before.InVal;
			const FVector tangent =
				span > 0 && !(isEnd && stationaryEnds) ? (after.OutVal - before.OutVal) / span : FVector::ZeroVector;
			point.ArriveTangent = point.LeaveTangent = tangent;
		}
	}

	template <typename T>
	void ReversePoints(TArray<FInterpCurvePoint<T>>& points)
	{
		if (points.IsEmpty())
		{
			return;
		}
		const float sum = points[0].InVal + points.Last().InVal;
		for (int32 low = 0, high = points.Num() - 1; low < high; ++low, --high)
		{
			points.Swap(low, high);
		}
		for (FInterpCurvePoint<T>& point : points)
		{
			point.InVal = sum - point.InVal;
		}
	}
}

USplineComponent::USplineComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	AddSplinePoint(FVector::ZeroVector, ESplineCoordinateSpace::Local, false);
	AddSplinePoint(FVector(100, 0, 0), ESplineCoordinateSpace::Local, false);
	UpdateSpline();
}

FVector USplineComponent::ToLocal(const FVector& location, ESplineCoordinateSpace::Type space) const
{
	return space == ESplineCoordinateSpace::World ? GetComponentTransform().InverseTransformPosition(location) : location;
}

FVector USplineComponent::ToLocalVector(const FVector& vector, ESplineCoordinateSpace::Type space) const
{
	return space == ESplineCoordinateSpace::World ? GetComponentTransform().InverseTransformVector(vector) : vector;
}

void USplineComponent::ClearSplinePoints(bool updateSpline)
{
	SplineCurves.Position.Points.Reset();
	SplineCurves.Rotation.Points.Reset();
	SplineCurves.Scale.Points.Reset();
	PointsChanged(updateSpline);
}

void USplineComponent::InsertPoint(int32 index, const FSplinePoint& point)
{
	const EInterpCurveMode mode = ToInterpMode(point.Type);
	SplineCurves.Position.Points.EmplaceAt(index, point.InputKey, point.Position, point.ArriveTangent, point.LeaveTangent, mode);
	SplineCurves.Rotation.Points.EmplaceAt(index, point.InputKey, point.Rotation.Quaternion());
	SplineCurves.Scale.Points.EmplaceAt(index, point.InputKey, point.Scale, FVector::ZeroVector, FVector::ZeroVector, mode);
}

float USplineComponent::GetNextKey() const
{
	const auto& points = SplineCurves.Position.Points;
	return points.IsEmpty() ? 0.f : points.Last().InVal + 1.f;
}

void USplineComponent::PointsChanged(bool updateSpline)
{
	bSplineHasBeenEdited = true;
	if (updateSpline)
	{
		UpdateSpline();
	}
}

void USplineComponent::AddPoint(const FSplinePoint& point, bool updateSpline)
{
	const auto& points = SplineCurves.Position.Points;
	int32 index = points.Num();
	while (index > 0 && points[index - 1].InVal > point.InputKey)
	{
		--index;
	}
	InsertPoint(index, point);
	PointsChanged(updateSpline);
}

void USplineComponent::AddPoints(const TArray<FSplinePoint>& points, bool updateSpline)
{
	for (const FSplinePoint& point : points)
	{
		AddPoint(point, false);
	}
	PointsChanged(updateSpline);
}

void USplineComponent::AddSplinePoint(const FVector& position, ESplineCoordinateSpace::Type space, bool updateSpline)
{
	InsertPoint(GetNumberOfSplinePoints(), FSplinePoint(GetNextKey(), ToLocal(position, space)));
	PointsChanged(updateSpline);
}

void USplineComponent::SetSplinePoints(const TArray<FVector>& points, ESplineCoordinateSpace::Type space, bool updateSpline)
{
	ClearSplinePoints(false);
	for (const FVector& point : points)
	{
		AddSplinePoint(point, space, false);
	}
	PointsChanged(updateSpline);
}

void USplineComponent::AddSplinePointFromData(const FSplinePointData& data, ESplineCoordinateSpace::Type, bool updateSpline)
{
	InsertPoint(GetNumberOfSplinePoints(), FSplinePoint(GetNextKey(), data.Location, data.ArriveTangent, data.LeaveTangent));
	PointsChanged(updateSpline);
}

void USplineComponent::SetSplinePointData(
	int32 index, const FSplinePointData& data, ESplineCoordinateSpace::Type, bool updateSpline)
{
	if (SplineCurves.Position.Points.IsValidIndex(index))
	{
		FInterpCurvePoint<FVector>& point = SplineCurves.Position.Points[index];
		point = {point.InVal, data.Location, data.ArriveTangent, data.LeaveTangent, CIM_CurveUser};
		PointsChanged(updateSpline);
	}
}

FSplinePointData USplineComponent::GetSplinePointData(int32 index, ESplineCoordinateSpace::Type space) const
{
	FSplinePointData data;
	if (SplineCurves.Position.Points.IsValidIndex(index))
	{
		const FInterpCurvePoint<FVector>& point = SplineCurves.Position.Points[index];
		data.Location = FromLocal(point.OutVal, space);
		data.ArriveTangent = FromLocalVector(point.ArriveTangent, space);
		data.LeaveTangent = FromLocalVector(point.LeaveTangent, space);
	}
	return data;
}

void USplineComponent::SetLocationAtSplinePoint(
	int32 index, const FVector& location, ESplineCoordinateSpace::Type space, bool updateSpline)
{
	if (SplineCurves.Position.Points.IsValidIndex(index))
	{
		SplineCurves.Position.Points[index].OutVal = ToLocal(location, space);
		PointsChanged(updateSpline);
	}
}

void USplineComponent::SetTangentAtSplinePoint(
	int32 index, const FVector& tangent, ESplineCoordinateSpace::Type space, bool updateSpline)
{
	SetTangentsAtSplinePoint(index, tangent, tangent, space, updateSpline);
}

void USplineComponent::SetTangentsAtSplinePoint(
	int32 index, const FVector& arriveTangent, const FVector& leaveTangent, ESplineCoordinateSpace::Type space, bool updateSpline)
{
	if (SplineCurves.Position.Points.IsValidIndex(index))
	{
		FInterpCurvePoint<FVector>& point = SplineCurves.Position.Points[index];
		point.ArriveTangent = ToLocalVector(arriveTangent, space);
		point.LeaveTangent = ToLocalVector(leaveTangent, space);
		point.InterpMode = CIM_CurveUser;
		PointsChanged(updateSpline);
	}
}

void USplineComponent::SetScaleAtSplinePoint(int32 index, const FVector& scale, bool updateSpline)
{
	if (SplineCurves.Scale.Points.IsValidIndex(index))
	{
		SplineCurves.Scale.Points[index].OutVal = scale;
		PointsChanged(updateSpline);
	}
}

void USplineComponent::ReverseSpline()
{
	auto& points = SplineCurves.Position.Points;
	// The start point of each segment stores the interpolation mode. After the reversal, the segment starts at its other point.
	for (int32 index = points.Num() - 1; index > 0; --index)
	{
		const bool isPlain = !points[index].IsCurveKey() || !points[index - 1].IsCurveKey();
		if (isPlain)
		{
			points[index].InterpMode = points[index - 1].InterpMode;
		}
	}
	ReversePoints(points);
	ReversePoints(SplineCurves.Rotation.Points);
	ReversePoints(SplineCurves.Scale.Points);
	for (FInterpCurvePoint<FVector>& point : points)
	{
		const FVector arrive = point.ArriveTangent;
		point.ArriveTangent = -point.LeaveTangent;
		point.LeaveTangent = -arrive;
	}
	PointsChanged(true);
}

void USplineComponent::SetDefaultUpVector(const FVector& up, ESplineCoordinateSpace::Type space)
{
	DefaultUpVector = ToLocalVector(up, space).GetSafeNormal();
}

FVector USplineComponent::GetDefaultUpVector(ESplineCoordinateSpace::Type space) const
{
	return FromLocalVector(DefaultUpVector, space);
}

bool USplineComponent::IsSegmentStraight(
	const FVector& locationB, const FVector& directionB, const FVector& locationA, const FVector& directionA)
{
	const FVector line = (locationB - locationA).GetSafeNormal();
	return FVector::DotProduct(line, directionA) > 1 - UE_KINDA_SMALL_NUMBER &&
		   FVector::DotProduct(line, directionB) > 1 - UE_KINDA_SMALL_NUMBER;
}

void USplineComponent::UpdateSpline()
{
	auto& points = SplineCurves.Position.Points;
	SetAutomaticTangents(points, bStationaryEndpoints, true);
	SetAutomaticTangents(SplineCurves.Scale.Points, false, false);

	auto& table = SplineCurves.ReparamTable.Points;
	const int32 steps = FMath::Max(1, ReparamStepsPerSegment);
	table.Reset(GetNumberOfSplineSegments() * steps + 1);
	if (!points.IsEmpty())
	{
		table.Emplace(0.f, points[0].InVal);
	}
	double length = 0;
	for (int32 index = 1; index < points.Num(); ++index)
	{
		const FSplineSegment segment(points[index - 1], points[index]);
		const double firstKey = points[index - 1].InVal;
		const double span = points[index].InVal - firstKey;
		for (int32 step = 1; step <= steps; ++step)
		{
			const double from = double(step - 1) / steps;
			const double to = double(step) / steps;
			double half;
			const double whole = segment.MeasureLength(from, to, &half);
			FInterpCurvePoint<float>& start = table.Last();
			FInterpCurvePoint<float>& end =
				table.Emplace_GetRef(float(length + whole), step == steps ? points[index].InVal : float(firstKey + span * to));
			length += whole;

			// CIM_Linear marks parts in which cubic interpolation is too inaccurate. GetInputKeyAtDistanceAlongSpline measures these parts
			// instead.
			const double startSpeed = segment.Derivative(from).Size();
			const double endSpeed = segment.Derivative(to).Size();
			if (startSpeed > UE_KINDA_SMALL_NUMBER && endSpeed > UE_KINDA_SMALL_NUMBER)
			{
				constexpr double Tolerance = 0.05;
				const double middle =
					FMath::CubicInterp(from, whole / startSpeed, to, whole / endSpeed, whole > 0 ? half / whole : 0.5);
				const bool isTrue = FMath::Abs(middle - (from + to) / 2) * FMath::Max(startSpeed, endSpeed) < Tolerance;
				start.LeaveTangent = float(span / startSpeed);
				end.ArriveTangent = float(span / endSpeed);
				start.InterpMode = isTrue ? CIM_CurveUser : CIM_Linear;
			}
		}
	}
	if (IsRegistered())
	{
		UpdateBounds();
	}
}

FBoxSphereBounds USplineComponent::CalcBounds(const FTransform& localToWorld) const
{
	const auto& points = SplineCurves.Position.Points;
	if (points.IsEmpty())
	{
		return FBoxSphereBounds(localToWorld.GetLocation(), FVector::ZeroVector, 0);
	}
	FBox box(ForceInit);
	box += points[0].OutVal;
	for (int32 index = 1; index < points.Num(); ++index)
	{
		const FSplineSegment segment(points[index - 1], points[index]);
		box += segment.P1;
		for (int32 axis = 0; axis < 3; ++axis)
		{
			// Finds the curve's minimum and maximum along this axis, where the derivative a t² + b t + c is 0.
			const double a = 6 * (segment.P0[axis] - segment.P1[axis]) + 3 * (segment.T0[axis] + segment.T1[axis]);
			const double b = -6 * (segment.P0[axis] - segment.P1[axis]) - 4 * segment.T0[axis] - 2 * segment.T1[axis];
			const double c = segment.T0[axis];
			const double root = FMath::Sqrt(FMath::Max(0., b * b - 4 * a * c));
			const bool isLine = FMath::Abs(a) < 1e-9;
			for (const double t : {isLine ? -c / b : (-b + root) / (2 * a), isLine ? -1 : (-b - root) / (2 * a)})
			{
				if (t > 0 && t < 1)
				{
					box += segment.Position(t);
				}
			}
		}
	}
	return FBoxSphereBounds(box).TransformBy(localToWorld);
}
