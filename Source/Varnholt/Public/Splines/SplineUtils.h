#pragma once

#include "CoreMinimal.h"

class AActor;
class AQPHologram;
class USplineComponent;
struct FHologramAStarNode;
struct FSplineBuilder;
struct FSplinePointData;

/**
 * Functions that build the splines of belts, pipes and tracks from straight parts and bends.
 *
 * Each builder function continues from the last point, along its leave tangent. All positions are in the spline's own space. The end
 * direction points out of the building at the end, opposite to the direction of the route. If it is zero, the route can end in any
 * direction. The functions return false if no valid shape reaches the end.
 */
struct VARNHOLT_API FSplineUtils
{
	// Horizontal routes (SplineUtilsPlanar.cpp). Angles in degrees

	/**
	 * Returns false and adds nothing if a direction deviates too much from the segment. minAlignment is the cosine of the largest angle.
	 */
	static bool BuildStraightSpline2D(
		FSplineBuilder& builder, const FVector& endPosition, const FVector& endDirection, float minAlignment);
	/** Adds a bend, a straight part and another bend, as needed. Returns false for invalid bends, but adds them anyway. */
	static bool BuildBendStraightBendSpline2D(
		FSplineBuilder& builder, float startRadius, float endRadius, const FVector& endPosition, const FVector& endDirection);
	/** Adds a route around a right-angled corner. */
	static bool Build90DegreeSpline2D(
		FSplineBuilder& builder, float firstRadius, float secondRadius, const FVector& endPosition, const FVector& endDirection);
	static bool BuildCurveSpline(FSplineBuilder& builder, float unused, const FVector& endPosition, FVector endDirection);
	/** Decides for each bend whether its center lies to the right of startDirection or endDirection. */
	static void CalcBendDirections2D(const FVector& startPosition, const FVector& startDirection, float startRadius,
		const FVector& endPosition, const FVector& endDirection, float endRadius, bool& out_startRight, bool& out_endRight);
	/** Calculates how far each bend turns, from 0 to 360 degrees. */
	static void CalcBendAngles2D(const FVector& startCenter, const FVector& startDirection, float startRadius, bool startRight,
		const FVector& endCenter, const FVector& endDirection, float endRadius, bool endRight, float& out_startAngle,
		float& out_endAngle);
	/** Turns the spline between two points into an arc. The direction at the first point stays the same. */
	static void CalcAutoCurveSpline(FSplinePointData& inout_start, FSplinePointData& inout_end);

	// Routes in three dimensions (SplineUtilsSpatial.cpp)

	static bool BuildStraightSpline3D(
		FSplineBuilder& builder, const FVector& endPosition, const FVector& endDirection, float minAlignment);
	/** Adds one smooth curve whose tangents have the given length. */
	static bool BuildTangentBasedSpline3D(
		FSplineBuilder& builder, const FVector& endPosition, const FVector& endDirection, float tangentLength);
	/** Like BuildBendStraightBendSpline2D, but each bend lies in its own plane. */
	static bool BuildBendStraightBendSpline3D(
		FSplineBuilder& builder, float startRadius, float endRadius, const FVector& endPosition, const FVector& endDirection);
	/** Adds a spline that follows `path`, but not the last segment. The caller adds that segment afterwards. */
	static bool BuildPathDataDefinedSpline(FSplineBuilder& builder, const TArray<FHologramAStarNode>& path, float tangentLength,
		const FVector& startDirection, const AQPHologram* hologram);
	static void CalcBendDirections3D(const FVector& startPosition, const FVector& startDirection, float startRadius,
		const FVector& endPosition, const FVector& endDirection, float endRadius, bool& out_startRight, bool& out_endRight);
	static void CalcBendAngles3D(const FVector& startCenter, const FVector& startDirection, float startRadius, bool startRight,
		const FVector& endCenter, const FVector& endDirection, float endRadius, bool endRight, float& out_startAngle,
		float& out_endAngle);

	// Routes that lead first horizontally and then vertically (SplineSegmentPointData.cpp)

	/** Two bends with a straight part between them. IsValid can check this shape before it is added to a spline. */
	struct VARNHOLT_API FSplineSegmentPointData
	{
		/** startSide and endSide point to the right of startDirection and endDirection. */
		void InitializePoints(FVector startPoint, FVector startDirection, FVector startSide, FVector endPoint,
			FVector endDirection, FVector endSide, float startRadius, float endRadius);
		void AssignDebugObject(AActor* debugObject) { DebugObject = debugObject; }
		/**
		 * Calculates the shape. If the end is more than `steepnessLimit` degrees above or below the start, the straight part is vertical.
		 */
		void CalculateValues(float steepnessLimit);
		bool IsValid() const
		{
			return bInitialized && bCalculated && StartBendAngle <= MaxBendAngle && EndBendAngle <= MaxBendAngle;
		}
		void AddSegmentsToBuilder(FSplineBuilder& builder);

		float StartRadius = 0.f;
		float EndRadius = 0.f;
		FVector StartPoint = FVector::ZeroVector;
		FVector StartDirection = FVector::ZeroVector;
		FVector StartSide = FVector::ZeroVector;
		FVector EndPoint = FVector::ZeroVector;
		FVector EndDirection = FVector::ZeroVector;
		FVector EndSide = FVector::ZeroVector;

		// Results of CalculateValues

		FVector StartBendTangentDirection = FVector::ZeroVector;
		FVector StraightTangentDirection = FVector::ZeroVector;
		FVector EndTangentDirection = FVector::ZeroVector;
		FVector StartBendEndPoint = FVector::ZeroVector;
		FVector EndBendStartPoint = FVector::ZeroVector;
		float StartBendTangentLength = 0.f;
		float EndBendTangentLength = 0.f;
		float StraightTangentLength = 0.f;
		/** True if the bend turns right. If the straight part is vertical, true if the bend turns up. */
		bool bStartBendRight = false;
		bool bEndBendRight = false;
		/** 1 for a bend that turns right or up, otherwise -1. */
		float StartTurnSign = -1.f;
		float EndTurnSign = -1.f;
		FVector StartBendCenter = FVector::ZeroVector;
		FVector EndBendCenter = FVector::ZeroVector;
		float StartBendAngle = 0.f;
		float EndBendAngle = 0.f;
		bool bInitialized = false;
		bool bCalculated = false;
		AActor* DebugObject = nullptr;
		float MaxBendAngle = 185.f;

	private:
		void CalculateSteep();
		void CalculateLevel();
	};

	/** Adds a horizontal route to the point directly above or below the end, and then a vertical route to the end. */
	static bool BuildBendHorizontalBendVerticalBendDefinedSpline(FSplineBuilder& builder, float unused1, float radius,
		float unused2, const FVector& endPosition, const FVector& endDirection, bool build, AActor* debugObject = nullptr);

	// Tangent lengths (SplineUtils.cpp)

	/** Returns the length of the tangents with which a spline segment follows an arc. */
	static float CalcArcTangentMagnitude(float radians, float radius);
	static float CalcArcTangentMagnitudeDegrees(float degrees, float radius);
	/** Returns half of the segment's length, but at most 600 * `scale` and at least 50. */
	static float CalcStraightTangentMagnitude(const FVector& start, const FVector& end, float scale);
	/** Returns where `distance` lies in its segment, from 0 to 1. To split the spline there, multiply the first part's tangents by this. */
	static float CalcTangentRatioAtSplit(const USplineComponent* spline, float distance);
};
