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

/** How a point's tangents come about, and how the curve leaves it. */
UENUM()
namespace ESplinePointType
{
	enum Type : int
	{
		Linear,
		/** Tangents from the neighbours. */
		Curve,
		Constant,
		/** Keeps the tangents it was given. */
		CurveCustomTangent
	};
}

/** A point with all that can be said of it. */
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

/** A point as belts, pipes and tracks keep, send and save it: local to its spline, with tangents that stand as given. */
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

/** The arrays a spline is made of. Batch kernels read them as they lie. */
USTRUCT()
struct FSplineCurves
{
	GENERATED_BODY()

	FInterpCurveVector Position;
	FInterpCurveQuat Rotation;
	FInterpCurveVector Scale;
	/** From distance to key; linear between its points. */
	FInterpCurveFloat ReparamTable;
};

/**
 * A curve in space, measured along its length.
 *
 * Between two points runs the cubic curve that leaves one with its leave tangent and reaches the next with its arrive tangent, both
 * per unit of key. Keys are 0, 1, 2 ... unless points bring their own. After changes made without update, call UpdateSpline; once it
 * has run, any number of threads may read.
 */
UCLASS(Blueprintable)
class ENGINE_API USplineComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	/** Starts with two points, a hundred apart along X. */
	explicit USplineComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Building it.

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

	/** Both store the record as it is, whatever the space says: callers name either and mean local. */
	void AddSplinePointFromData(const FSplinePointData& data, ESplineCoordinateSpace::Type space, bool updateSpline = true);
	void SetSplinePointData(
		int32 index, const FSplinePointData& data, ESplineCoordinateSpace::Type space, bool updateSpline = true);
	/** Here the space counts, for tangents too. */
	FSplinePointData GetSplinePointData(int32 index, ESplineCoordinateSpace::Type space) const;

	/** Makes automatic tangents and the table of distances anew. */
	virtual void UpdateSpline();
	/** The same curve, walked the other way. */
	void ReverseSpline();
	/** Gives the turn about the curve its zero. */
	void SetDefaultUpVector(const FVector& up, ESplineCoordinateSpace::Type space);
	FVector GetDefaultUpVector(ESplineCoordinateSpace::Type space) const;
	/** True when both unit directions lie along the line between the two places. */
	static bool IsSegmentStraight(
		const FVector& locationB, const FVector& directionB, const FVector& locationA, const FVector& directionA);

	// Whole.

	int32 GetNumberOfSplinePoints() const { return SplineCurves.Position.Points.Num(); }
	int32 GetNumberOfSplineSegments() const { return FMath::Max(0, GetNumberOfSplinePoints() - 1); }
	float GetSplineLength() const;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;

	// By key. Keys beyond the ends mean the ends.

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

	// By point.

	FVector GetLocationAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const;
	FVector GetTangentAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const;
	FVector GetLeaveTangentAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const;
	FVector GetDirectionAtSplinePoint(int32 index, ESplineCoordinateSpace::Type space) const;
	FVector GetScaleAtSplinePoint(int32 index) const;
	float GetDistanceAlongSplineAtSplinePoint(int32 index) const;

	// By distance, clamped to the length: equal steps are equal lengths.

	float GetInputKeyAtDistanceAlongSpline(float distance) const;
	FVector GetLocationAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const;
	FVector GetTangentAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const;
	FVector GetDirectionAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const;
	FVector GetUpVectorAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const;
	FVector GetRightVectorAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space) const;
	FTransform GetTransformAtDistanceAlongSpline(float distance, ESplineCoordinateSpace::Type space, bool useScale = false) const;
	/** The point that starts the segment holding the distance. */
	int32 GetSplinePointAtDistanceAlongSpline(float distance) const;

	// Nearest to a place, over the whole curve.

	float FindInputKeyClosestToWorldLocation(const FVector& worldLocation) const;
	float FindDistanceClosestToWorldLocation(const FVector& worldLocation) const;
	FVector FindLocationClosestToWorldLocation(const FVector& worldLocation, ESplineCoordinateSpace::Type space) const;
	FVector FindDirectionClosestToWorldLocation(const FVector& worldLocation, ESplineCoordinateSpace::Type space) const;
	FVector FindScaleClosestToWorldLocation(const FVector& worldLocation) const;

	UPROPERTY()
	FSplineCurves SplineCurves;
	/** Rows of the table of distances per segment. */
	UPROPERTY()
	int32 ReparamStepsPerSegment = 10;
	UPROPERTY()
	FVector DefaultUpVector = FVector::UpVector;
	UPROPERTY()
	bool bSplineHasBeenEdited = false;
	/** The curve comes to rest at its ends. */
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
	/** Rows of the table for each segment; 0 when points have changed since it was made. */
	int32 GetNumSteps() const;
};
