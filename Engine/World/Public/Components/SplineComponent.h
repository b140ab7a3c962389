#pragma once

#include "Components/PrimitiveComponent.h"
#include "Math/InterpCurve.h"
#include "SplineComponent.generated.h"

UENUM()
namespace ESplineCoordinateSpace
{
	enum Type : int
	{
		Local,
		World
	};
}

/** How the tangents of a point are computed, and which shape the curve has after the point. */
UENUM()
namespace ESplinePointType
{
	enum Type : int
	{
		Linear,
		/** Tangents are computed from the neighboring points. */
		Curve,
		Constant,
		/** Tangents are set by the caller. */
		CurveCustomTangent
	};
}

USTRUCT()
struct FSplinePoint
{
	GENERATED_BODY()

	FSplinePoint() = default;
	FSplinePoint(float inputKey, const FVector& position, ESplinePointType::Type type = ESplinePointType::Curve)
		: InputKey(inputKey), Position(position), Type(type)
	{
	}
	FSplinePoint(float inputKey, const FVector& position, const FVector& arriveTangent, const FVector& leaveTangent,
		const FRotator& rotation = FRotator::ZeroRotator, const FVector& scale = FVector::OneVector,
		ESplinePointType::Type type = ESplinePointType::CurveCustomTangent)
		: InputKey(inputKey)
		, Position(position)
		, ArriveTangent(arriveTangent)
		, LeaveTangent(leaveTangent)
		, Rotation(rotation)
		, Scale(scale)
		, Type(type)
	{
	}

	UPROPERTY()
	float InputKey = 0.f;
	UPROPERTY()
	FVector Position = FVector::ZeroVector;
	UPROPERTY()
	FVector ArriveTangent = FVector::ZeroVector;
	UPROPERTY()
	FVector LeaveTangent = FVector::ZeroVector;
	UPROPERTY()
	FRotator Rotation = FRotator::ZeroRotator;
	UPROPERTY()
	FVector Scale = FVector::OneVector;
	UPROPERTY()
	TEnumAsByte<ESplinePointType::Type> Type = ESplinePointType::Curve;
};

/** Spline point of a belt, pipe or track, as it is stored and replicated. Relative to the spline component. */
USTRUCT()
struct FSplinePointData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FVector Location = FVector::ZeroVector;
	UPROPERTY(SaveGame)
	FVector ArriveTangent = FVector::ZeroVector;
	UPROPERTY(SaveGame)
	FVector LeaveTangent = FVector::ZeroVector;
};

/** Curves that define a spline. Code that reads many points can use them directly, which is faster. */
USTRUCT()
struct FSplineCurves
{
	GENERATED_BODY()

	FInterpCurveVector Position;
	FInterpCurveQuat Rotation;
	FInterpCurveVector Scale;
	/** Maps the distance along the spline to the input key of the three curves above. */
	FInterpCurveFloat ReparamTable;
};

/**
 * A curve in space through a list of points. Locations on the curve can be found by their distance from its start.
 *
 * Each segment is a cubic curve between two neighboring points. It uses the leave tangent of its first point and the arrive tangent of its
 * second point. Tangents are in cm per unit of the input key. By default, the points have the input keys 0, 1, 2 ...
 *
 * Functions with `updateSpline = false` leave the spline outdated until UpdateSpline is called. After that, any number of threads may read
 * the spline.
 */
UCLASS(Blueprintable)
class ENGINE_API USplineComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	/** Starts with two points, 100 cm apart along X. */
	explicit USplineComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void ClearSplinePoints(bool updateSpline = true);
	void ClearSplinePointsData() { ClearSplinePoints(); }
	void AddPoint(const FSplinePoint& point, bool updateSpline = true);
	void AddPoints(const TArray<FSplinePoint>& points, bool updateSpline = true);
	void AddSplinePoint(const FVector& position, ESplineCoordinateSpace::Type space, bool updateSpline = true);
	void SetSplinePoints(const TArray<FVector>& points, ESplineCoordinateSpace::Type space, bool updateSpline = true);
	void SetLocationAtSplinePoint(
		int32 index, const FVector& location, ESplineCoordinateSpace::Type space, bool updateSpline = true);
	void SetTangentAtSplinePoint(
		int32 index, const FVector& tangent, ESplineCoordinateSpace::Type space, bool updateSpline = true);
	void SetTangentsAtSplinePoint(int32 index, const FVector& arriveTangent, const FVector& leaveTangent,
		ESplineCoordinateSpace::Type space, bool updateSpline = true);
	void SetScaleAtSplinePoint(int32 index, const FVector& scale, bool updateSpline = true);

	/** AddSplinePointFromData and SetSplinePointData ignore the parameter `space`. The data is always relative to the component. */
	void AddSplinePointFromData(const FSplinePointData& data, ESplineCoordinateSpace::Type space, bool updateSpline = true);
	void SetSplinePointData(
		int32 index, const FSplinePointData& data, ESplineCoordinateSpace::Type space, bool updateSpline = true);
	/** Returns the point with its location and tangents in `space`. */
	FSplinePointData GetSplinePointData(int32 index, ESplineCoordinateSpace::Type space) const;

	/** Computes the distance table again, and all tangents that were not set by the caller. */
	virtual void UpdateSpline();
	/** Reverses the order of the points. The shape stays the same. */
	void ReverseSpline();
	/** Sets the up vector from which rotations around the curve are measured. */
	void SetDefaultUpVector(const FVector& up, ESplineCoordinateSpace::Type space);
	FVector GetDefaultUpVector(ESplineCoordinateSpace::Type space) const;
	/** Returns true if both unit directions point along the line from locationA to locationB. */
	static bool IsSegmentStraight(
		const FVector& locationB, const FVector& directionB, const FVector& locationA, const FVector& directionA);

	int32 GetNumberOfSplinePoints() const { return SplineCurves.Position.Points.Num(); }
	int32 GetNumberOfSplineSegments() const { return FMath::Max(0, GetNumberOfSplinePoints() - 1); }
	float GetSplineLength() const;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;

	// Queries by input key. Keys beyond the ends are clamped.

	FVector GetLocationAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const;
	FVector GetTangentAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const;
	FVector GetDirectionAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const;
	FRotator GetRotationAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const;
	FQuat GetQuaternionAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const;
	FVector GetUpVectorAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const;
	FVector GetRightVectorAtSplineInputKey(float key, ESplineCoordinateSpace::Type space) const;
	FVector GetScaleAtSplineInputKey(float key) const;
	FTransform GetTransformAtSplineInputKey(float key, ESplineCoordinateSpace::Type space, bool useScale = false) const;
	float GetDistanceAlongSplineAtSplineInputKey(float key) const;

	FVector GetLocationAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const;
	FVector GetTangentAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const;
	FVector GetLeaveTangentAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const;
	FVector GetDirectionAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const;
	FVector GetScaleAtSplinePoint(int32 index) const;
	float GetDistanceAlongSplineAtSplinePoint(int32 index) const;

	// Queries by distance, which is clamped to the spline's length.

	float GetInputKeyAtDistanceAlongSpline(float distance) const;
	FVector GetLocationAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const;
	FVector GetTangentAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const;
	FVector GetDirectionAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const;
	FVector GetUpVectorAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const;
	FVector GetRightVectorAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const;
	FTransform GetTransformAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space, bool useScale = false) const;
	/** Returns the index of the start point of the segment that contains this distance. */
	int32 GetSplinePointAtDistanceAlongSpline(float distance) const;

	float FindInputKeyClosestToWorldLocation(const FVector& worldLocation) const;
	float FindDistanceClosestToWorldLocation(const FVector& worldLocation) const;
	FVector FindLocationClosestToWorldLocation(const FVector& worldLocation, ESplineCoordinateSpace::Type space) const;
	FVector FindDirectionClosestToWorldLocation(const FVector& worldLocation, ESplineCoordinateSpace::Type space) const;
	FVector FindScaleClosestToWorldLocation(const FVector& worldLocation) const;

	UPROPERTY()
	FSplineCurves SplineCurves;
	/** Number of rows in the distance table (ReparamTable) for each segment. */
	UPROPERTY()
	int32 ReparamStepsPerSegment = 10;
	UPROPERTY()
	FVector DefaultUpVector = FVector::UpVector;
	UPROPERTY()
	bool bSplineHasBeenEdited = false;
	/** True if the tangents at both ends are 0. */
	UPROPERTY()
	bool bStationaryEndpoints = false;

private:
	FVector ToLocal(const FVector& location, ESplineCoordinateSpace::Type space) const;
	FVector ToLocalVector(const FVector& vector, ESplineCoordinateSpace::Type space) const;
	FVector FromLocal(const FVector& location, ESplineCoordinateSpace::Type space) const;
	FVector FromLocalVector(const FVector& vector, ESplineCoordinateSpace::Type space) const;
	void InsertPoint(int32 index, const FSplinePoint& point);
	void PointsChanged(bool updateSpline);
	float GetNextKey() const;
	float GetKeyOfPoint(int32 index) const;
	FVector GetLocalDirection(float key) const;
	/** Returns the number of entries that ReparamTable has for each segment. Returns 0 if the table does not match the points. */
	int32 GetNumSteps() const;
};
