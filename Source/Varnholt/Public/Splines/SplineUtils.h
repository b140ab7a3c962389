#pragma once

#include "CoreMinimal.h"

class AActor;
class AQPHologram;
class USplineComponent;
struct FHologramAStarNode;
struct FSplineBuilder;
struct FSplinePointData;

/**
 * Lays belts, pipes and tracks: straight runs and bends, and the sums behind them.
 *
 * Each builder goes on from the last point of a curve that was started, along that point's leave tangent. All places are in the
 * curve's own space. The end direction points out of what the curve runs into, against the way; zero leaves the end free. An answer of
 * false says that no sound shape reaches the end.
 */
struct VARNHOLT_API FSplineUtils
{
	// Seen from above (SplineUtilsPlanar.cpp). Angles in degrees.

	/** Appends nothing when the ends do not lie in one line. A cosine says how exactly they have to. */
	static bool BuildStraightSpline2D(
		FSplineBuilder& builder, const FVector& endPosition, const FVector& endDirection, float minAlignment);
	/** A bend, a straight, another bend, each left out where it is not needed. A false answer has laid points nevertheless. */
	static bool BuildBendStraightBendSpline2D(
		FSplineBuilder& builder, float startRadius, float endRadius, const FVector& endPosition, const FVector& endDirection);
	/** Around a right-angled corner. */
	static bool Build90DegreeSpline2D(
		FSplineBuilder& builder, float firstRadius, float secondRadius, const FVector& endPosition, const FVector& endDirection);
	/** One soft curve. */
	static bool BuildCurveSpline(FSplineBuilder& builder, float unused, const FVector& endPosition, FVector endDirection);
	/** To which side each of the two bends turns, going the way from start to end. */
	static void CalcBendDirections2D(const FVector& startPosition, const FVector& startDirection, float startRadius,
		const FVector& endPosition, const FVector& endDirection, float endRadius, bool& out_startRight, bool& out_endRight);
	/** How far each of them turns, from 0 to 360. */
	static void CalcBendAngles2D(const FVector& startCenter, const FVector& startDirection, float startRadius, bool startRight,
		const FVector& endCenter, const FVector& endDirection, float endRadius, bool endRight, float& out_startAngle,
		float& out_endAngle);
	/** Makes the way between two points a part of a circle that leaves the first as it does now. */
	static void CalcAutoCurveSpline(FSplinePointData& inout_start, FSplinePointData& inout_end);

	// In space (SplineUtilsSpatial.cpp).

	static bool BuildStraightSpline3D(
		FSplineBuilder& builder, const FVector& endPosition, const FVector& endDirection, float minAlignment);
	/** One soft curve with tangents of that length. */
	static bool BuildTangentBasedSpline3D(
		FSplineBuilder& builder, const FVector& endPosition, const FVector& endDirection, float tangentLength);
	/** Each bend lies in a plane of its own. */
	static bool BuildBendStraightBendSpline3D(
		FSplineBuilder& builder, float startRadius, float endRadius, const FVector& endPosition, const FVector& endDirection);
	/** Around the corners of a path in the world. The last leg is left to the caller. The curve lies in the preview's space. */
	static bool BuildPathDataDefinedSpline(FSplineBuilder& builder, const TArray<FHologramAStarNode>& path, float tangentLength,
		const FVector& startDirection, const AQPHologram* hologram);
	static void CalcBendDirections3D(const FVector& startPosition, const FVector& startDirection, float startRadius,
		const FVector& endPosition, const FVector& endDirection, float endRadius, bool& out_startRight, bool& out_endRight);
	static void CalcBendAngles3D(const FVector& startCenter, const FVector& startDirection, float startRadius, bool startRight,
		const FVector& endCenter, const FVector& endDirection, float endRadius, bool endRight, float& out_startAngle,
		float& out_endAngle);

	// Level first, then up or down (SplineSegmentPointData.cpp).

	/** Two bends with a straight between them, from one place to another, worked out before anything is laid. */
	struct VARNHOLT_API FSplineSegmentPointData
	{
		/** A side vector points to the right of its direction. */
		void InitializePoints(FVector startPoint, FVector startDirection, FVector startSide, FVector endPoint,
			FVector endDirection, FVector endSide, float startRadius, float endRadius);
		void AssignDebugObject(AActor* debugObject) { DebugObject = debugObject; }
		/** Ways steeper than the limit, in degrees, go straight up or down between two right-angled bends. */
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

		// Worked out.

		FVector StartBendTangentDirection = FVector::ZeroVector;
		FVector StraightTangentDirection = FVector::ZeroVector;
		FVector EndTangentDirection = FVector::ZeroVector;
		FVector StartBendEndPoint = FVector::ZeroVector;
		FVector EndBendStartPoint = FVector::ZeroVector;
		float StartBendTangentLength = 0.f;
		float EndBendTangentLength = 0.f;
		float StraightTangentLength = 0.f;
		/** On a steep way: it rises. */
		bool bStartBendRight = false;
		bool bEndBendRight = false;
		/** 1 to the right, -1 to the left. */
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

	/** Goes level to above or below the end, then there. */
	static bool BuildBendHorizontalBendVerticalBendDefinedSpline(FSplineBuilder& builder, float unused1, float radius,
		float unused2, const FVector& endPosition, const FVector& endDirection, bool build, AActor* debugObject = nullptr);

	// Lengths (SplineUtils.cpp).

	/** With tangents of this length, one segment follows a part of a circle. */
	static float CalcArcTangentMagnitude(float radians, float radius);
	static float CalcArcTangentMagnitudeDegrees(float degrees, float radius);
	/** How long the tangents at both ends of a straight piece are. Scale 1 limits them to 600. */
	static float CalcStraightTangentMagnitude(const FVector& start, const FVector& end, float scale);
	/** Where in its segment the distance lies, from 0 to 1: so much of the segment's tangents goes to the part before a cut. */
	static float CalcTangentRatioAtSplit(const USplineComponent* spline, float distance);
};
