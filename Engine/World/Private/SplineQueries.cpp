#include "Components/SplineComponent.h"
#include "Math/RotationMatrix.h"
#include "SplineMath.h"

// The functions in this file do not change the spline, because several worker threads call them at the same time.

namespace
{
	/**
	 * Returns the index of the last point at or before the key. The last point of the spline is only returned if it is the only one,
	 * because no segment starts there.
	 */
	template <typename T>
	int32 FindSegment(const TArray<FInterpCurvePoint<T>>& points, float key)
	{
		int32 low = 0;
		int32 high = points.Num() - 1;
		while (high - low > 1)
		{
			const int32 middle = (low + high) / 2;
			(points[middle].InVal <= key ? low : high) = middle;
		}
		return low;
	}

	/** Returns the position of the key between the keys of the two points: 0 at `from`, 1 at `to`. */
	template <typename T>
	double GetAlpha(const FInterpCurvePoint<T>& from, const FInterpCurvePoint<T>& to, float key)
	{
		const double span = double(to.InVal) - from.InVal;
		return span > 0 ? FMath::Clamp((double(key) - from.InVal) / span, 0., 1.) : 0.;
	}

	FVector Evaluate(const TArray<FInterpCurvePoint<FVector>>& points, float key, const FVector& withoutPoints)
	{
		if (points.Num() < 2)
		{
			return points.IsEmpty() ? withoutPoints : points[0].OutVal;
		}
		const int32 index = FindSegment(points, key);
		return FSplineSegment(points[index], points[index + 1]).Position(GetAlpha(points[index], points[index + 1], key));
	}
}

FVector USplineComponent::FromLocal(const FVector& location, ESplineCoordinateSpace::Type space) const
{
	return space == ESplineCoordinateSpace::World ? GetComponentTransform().TransformPosition(location) : location;
}

FVector USplineComponent::FromLocalVector(const FVector& vector, ESplineCoordinateSpace::Type space) const
{
	return space == ESplineCoordinateSpace::World ? GetComponentTransform().TransformVector(vector) : vector;
}

FVector USplineComponent::GetLocationAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const
{
	return FromLocal(Evaluate(SplineCurves.Position.Points, key, FVector::ZeroVector), space);
}

FVector USplineComponent::GetTangentAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const
{
	const auto& points = SplineCurves.Position.Points;
	if (points.Num() < 2)
	{
		return points.IsEmpty() ? FVector::ZeroVector : FromLocalVector(points[0].LeaveTangent, space);
	}
	const int32 index = FindSegment(points, key);
	const double span = double(points[index + 1].InVal) - points[index].InVal;
	const FVector derivative =
		FSplineSegment(points[index], points[index + 1]).Derivative(GetAlpha(points[index], points[index + 1], key));
	return FromLocalVector(span > 0 ? derivative / span : derivative, space);
}

FVector USplineComponent::GetLocalDirection(float key) const
{
	const auto& points = SplineCurves.Position.Points;
	FVector way = GetTangentAtSplineInputKey(key, ESplineCoordinateSpace::Local);
	if (points.Num() > 1 && way.IsNearlyZero(1e-6))
	{
		// The tangent is 0 here, so the direction is computed from two locations nearby.
		const int32 index = FindSegment(points, key);
		const FSplineSegment segment(points[index], points[index + 1]);
		const double alpha = GetAlpha(points[index], points[index + 1], key);
		way = segment.Position(FMath::Min(1., alpha + 0.01)) - segment.Position(FMath::Max(0., alpha - 0.01));
	}
	const FVector direction = way.GetSafeNormal();
	return direction.IsZero() ? FVector::ForwardVector : direction;
}

FVector USplineComponent::GetDirectionAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const
{
	return FromLocalVector(GetLocalDirection(key), space).GetSafeNormal();
}

FQuat USplineComponent::GetQuaternionAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const
{
	const auto& points = SplineCurves.Rotation.Points;
	FQuat roll = FQuat::Identity;
	if (!points.IsEmpty())
	{
		const int32 index = FindSegment(points, key);
		const FInterpCurvePoint<FQuat>& next = points[FMath::Min(index + 1, points.Num() - 1)];
		roll = points[index].OutVal == next.OutVal
				   ? next.OutVal
				   : FQuat::Slerp(points[index].OutVal, next.OutVal, GetAlpha(points[index], next, key));
	}
	const FQuat local = FRotationMatrix::MakeFromXZ(GetLocalDirection(key), roll.RotateVector(DefaultUpVector)).ToQuat();
	return space == ESplineCoordinateSpace::World ? GetComponentQuat() * local : local;
}

FRotator USplineComponent::GetRotationAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const
{
	return GetQuaternionAtSplineInputKey(key, space).Rotator();
}

FVector USplineComponent::GetUpVectorAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const
{
	return GetQuaternionAtSplineInputKey(key, space).GetUpVector();
}

FVector USplineComponent::GetRightVectorAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const
{
	return GetQuaternionAtSplineInputKey(key, space).GetRightVector();
}

FVector USplineComponent::GetScaleAtSplineInputKey(float key) const
{
	return Evaluate(SplineCurves.Scale.Points, key, FVector::OneVector);
}

FTransform USplineComponent::GetTransformAtSplineInputKey(float key, ESplineCoordinateSpace::Type space, bool useScale) const
{
	FTransform transform(GetQuaternionAtSplineInputKey(key, space), GetLocationAtSplineInputKey(key, space));
	if (useScale)
	{
		const FVector scale = GetScaleAtSplineInputKey(key);
		transform.SetScale3D(space == ESplineCoordinateSpace::World ? scale * GetComponentScale() : scale);
	}
	return transform;
}

// Queries by distance along the spline. SplineCurves.ReparamTable has input keys for some distances. Others are calculated.

float USplineComponent::GetSplineLength() const
{
	const auto& table = SplineCurves.ReparamTable.Points;
	return table.IsEmpty() ? 0.f : table.Last().InVal;
}

int32 USplineComponent::GetNumSteps() const
{
	const int32 rows = SplineCurves.ReparamTable.Points.Num() - 1;
	const int32 segments = GetNumberOfSplineSegments();
	return segments > 0 && rows % segments == 0 ? rows / segments : 0;
}

float USplineComponent::GetInputKeyAtDistanceAlongSpline(float distance) const
{
	const auto& table = SplineCurves.ReparamTable.Points;
	const auto& points = SplineCurves.Position.Points;
	if (table.Num() < 2 || distance <= 0.f)
	{
		return table.IsEmpty() ? 0.f : table[0].OutVal;
	}
	if (distance >= table.Last().InVal)
	{
		return table.Last().OutVal;
	}
	const int32 row = FindSegment(table, distance);
	const float stepLength = table[row + 1].InVal - table[row].InVal;
	const float firstKey = table[row].OutVal;
	const float keySpan = table[row + 1].OutVal - firstKey;
	if (table[row].InterpMode == CIM_CurveUser)
	{
		return firstKey + FMath::CubicInterp(0.f, table[row].LeaveTangent * stepLength, keySpan,
							  table[row + 1].ArriveTangent * stepLength, (distance - table[row].InVal) / stepLength);
	}
	const int32 steps = GetNumSteps();
	if (stepLength <= 0.f || steps == 0)
	{
		return firstKey;
	}
	const double wanted = distance - table[row].InVal;

	const int32 index = row / steps;
	const FSplineSegment segment(points[index], points[index + 1]);
	const double from = GetAlpha(points[index], points[index + 1], firstKey);
	const double to = GetAlpha(points[index], points[index + 1], table[row + 1].OutVal);
	double alpha = FMath::Lerp(from, to, wanted / stepLength);
	for (int32 turn = 0; turn < 3; ++turn)
	{
		const double miss = segment.Length(from, alpha) - wanted;
		const double speed = segment.Derivative(alpha).Size();
		if (FMath::Abs(miss) < 1e-3 || speed < UE_SMALL_NUMBER)
		{
			break;
		}
		alpha = FMath::Clamp(alpha - miss / speed, from, to);
	}
	return to > from ? float(firstKey + keySpan * ((alpha - from) / (to - from))) : firstKey;
}

float USplineComponent::GetDistanceAlongSplineAtSplineInputKey(float key) const
{
	const auto& table = SplineCurves.ReparamTable.Points;
	const auto& points = SplineCurves.Position.Points;
	const int32 steps = GetNumSteps();
	if (steps == 0 || key <= points[0].InVal)
	{
		return 0.f;
	}
	if (key >= points.Last().InVal)
	{
		return table.Last().InVal;
	}
	const int32 index = FindSegment(points, key);
	const double alpha = GetAlpha(points[index], points[index + 1], key);
	const int32 step = FMath::Min(steps - 1, int32(alpha * steps));
	return float(
		table[index * steps + step].InVal + FSplineSegment(points[index], points[index + 1]).Length(double(step) / steps, alpha));
}

int32 USplineComponent::GetSplinePointAtDistanceAlongSpline(float distance) const
{
	return FindSegment(SplineCurves.Position.Points, GetInputKeyAtDistanceAlongSpline(distance));
}

FVector USplineComponent::GetLocationAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const
{
	return GetLocationAtSplineInputKey(GetInputKeyAtDistanceAlongSpline(distance), space);
}

FVector USplineComponent::GetTangentAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const
{
	return GetTangentAtSplineInputKey(GetInputKeyAtDistanceAlongSpline(distance), space);
}

FVector USplineComponent::GetDirectionAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const
{
	return GetDirectionAtSplineInputKey(GetInputKeyAtDistanceAlongSpline(distance), space);
}

FVector USplineComponent::GetUpVectorAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const
{
	return GetUpVectorAtSplineInputKey(GetInputKeyAtDistanceAlongSpline(distance), space);
}

FVector USplineComponent::GetRightVectorAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const
{
	return GetRightVectorAtSplineInputKey(GetInputKeyAtDistanceAlongSpline(distance), space);
}

FTransform USplineComponent::GetTransformAtDistanceAlongSpline(
	float distance, ESplineCoordinateSpace::Type space, bool useScale) const
{
	return GetTransformAtSplineInputKey(GetInputKeyAtDistanceAlongSpline(distance), space, useScale);
}

float USplineComponent::GetKeyOfPoint(int32 index) const
{
	const auto& points = SplineCurves.Position.Points;
	return points.IsEmpty() ? 0.f : points[FMath::Clamp(index, 0, points.Num() - 1)].InVal;
}

FVector USplineComponent::GetLocationAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const
{
	return GetLocationAtSplineInputKey(GetKeyOfPoint(index), space);
}

FVector USplineComponent::GetTangentAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const
{
	return GetLeaveTangentAtSplinePoint(index, space);
}

FVector USplineComponent::GetLeaveTangentAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const
{
	return GetSplinePointData(index, space).LeaveTangent;
}

FVector USplineComponent::GetDirectionAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const
{
	return GetDirectionAtSplineInputKey(GetKeyOfPoint(index), space);
}

FVector USplineComponent::GetScaleAtSplinePoint(int32 index) const
{
	return GetScaleAtSplineInputKey(GetKeyOfPoint(index));
}

float USplineComponent::GetDistanceAlongSplineAtSplinePoint(int32 index) const
{
	const int32 steps = GetNumSteps();
	return steps > 0 ? SplineCurves.ReparamTable.Points[FMath::Clamp(index, 0, GetNumberOfSplineSegments()) * steps].InVal : 0.f;
}

float USplineComponent::FindInputKeyClosestToWorldLocation(const FVector& worldLocation) const
{
	const auto& points = SplineCurves.Position.Points;
	const FVector target = GetComponentTransform().InverseTransformPosition(worldLocation);
	float bestKey = GetKeyOfPoint(0);
	double best = points.IsEmpty() ? 0 : FVector::DistSquared(points[0].OutVal, target);
	for (int32 index = 1; index < points.Num(); ++index)
	{
		const FSplineSegment segment(points[index - 1], points[index]);
		// The curve lies within the box around its control points. Skips the segment if this box is already too far away.
		FBox box(ForceInit);
		box += segment.P0;
		box += segment.P0 + segment.T0 / 3;
		box += segment.P1 - segment.T1 / 3;
		box += segment.P1;
		if (box.ComputeSquaredDistanceToPoint(target) >= best)
		{
			continue;
		}
		constexpr int32 samples = 8;
		double distances[samples + 1];
		for (int32 sample = 0; sample <= samples; ++sample)
		{
			distances[sample] = FVector::DistSquared(segment.Position(double(sample) / samples), target);
		}
		for (int32 sample = 0; sample <= samples; ++sample)
		{
			const bool isNearest = (sample == 0 || distances[sample] <= distances[sample - 1]) &&
								   (sample == samples || distances[sample] <= distances[sample + 1]);
			if (!isNearest)
			{
				continue;
			}
			// Finds the point where the line to the target is perpendicular to the curve.
			double alpha = double(sample) / samples;
			for (int32 turn = 0; turn < 4; ++turn)
			{
				const FVector away = segment.Position(alpha) - target;
				const FVector speed = segment.Derivative(alpha);
				const double slope = FVector::DotProduct(away, speed);
				const double bend = speed.SizeSquared() + FVector::DotProduct(away, segment.SecondDerivative(alpha));
				const double step = bend > 0 ? slope / bend : (slope > 0 ? 1. : -1.) / (2 * samples);
				alpha = FMath::Clamp(alpha - FMath::Clamp(step, -1. / samples, 1. / samples), 0., 1.);
			}
			const double squared = FVector::DistSquared(segment.Position(alpha), target);
			if (squared < best)
			{
				best = squared;
				bestKey = float(FMath::Lerp(double(points[index - 1].InVal), double(points[index].InVal), alpha));
			}
		}
	}
	return bestKey;
}

float USplineComponent::FindDistanceClosestToWorldLocation(const FVector& worldLocation) const
{
	return GetDistanceAlongSplineAtSplineInputKey(FindInputKeyClosestToWorldLocation(worldLocation));
}

FVector USplineComponent::FindLocationClosestToWorldLocation(
	const FVector& worldLocation, ESplineCoordinateSpace::Type space) const
{
	return GetLocationAtSplineInputKey(FindInputKeyClosestToWorldLocation(worldLocation), space);
}

FVector USplineComponent::FindDirectionClosestToWorldLocation(
	const FVector& worldLocation, ESplineCoordinateSpace::Type space) const
{
	return GetDirectionAtSplineInputKey(FindInputKeyClosestToWorldLocation(worldLocation), space);
}

FVector USplineComponent::FindScaleClosestToWorldLocation(const FVector& worldLocation) const
{
	return GetScaleAtSplineInputKey(FindInputKeyClosestToWorldLocation(worldLocation));
}
