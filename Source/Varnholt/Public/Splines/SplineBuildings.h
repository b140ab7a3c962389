#pragma once

#include "CoreMinimal.h"

class AActor;
class AQPBuildable;
class UMaterialInterface;
class UPhysicalMaterial;
class USplineComponent;
class UStaticMesh;
struct FInstanceData;
struct FQPClearanceData;
struct FSplinePointData;

/** What belts, pipes and tracks do along their course. Previews have no building yet, so all of it takes a curve and its points. */
struct VARNHOLT_API FSplineBuildings
{
	static void FillSpline(USplineComponent* spline, const TArray<FSplinePointData>& points);
	/** Only their points are ever turned. One out of a blueprint may come turned itself; it keeps its course. */
	static void Unrotate(AActor& building, TArray<FSplinePointData>& points);

	/** The room that it needs, as boxes that the actor sees, raised by the height. A distance below 0 means the whole curve. */
	static void CreateClearance(const USplineComponent* spline, const TArray<FSplinePointData>& points,
		const FTransform& actorTransform, const FVector2D& halfSize, float stepLength, float tolerance,
		TArray<FQPClearanceData>& out_data, float maxDistance = -1.f, float height = 0.f);
	/** What people and things run into, with the material of its surface. */
	static void CreateCollision(USplineComponent* spline, const FVector& extent, float stepLength, UPhysicalMaterial* material);
	/**
	 * Pieces of mesh, which their materials bend along the curve. The scale makes up for meshes that are shorter than their pieces.
	 *
	 * @param firstBendFloat   where the material of such meshes finds the 13 numbers that say how the piece is bent
	 */
	static TArray<FInstanceData> CreateInstances(const USplineComponent* spline, UStaticMesh* mesh, float meshLength,
		UMaterialInterface* material = nullptr, float lengthScale = 1.f, int32 firstBendFloat = 20, int32 numFloats = 34);

	// Buildings take the place of others.

	/** Both parts keep the curve's course. The second begins at its own origin, where the first one ends. */
	static void Cut(const USplineComponent* spline, const TArray<FSplinePointData>& points, float distance,
		TArray<FSplinePointData>& out_first, TArray<FSplinePointData>& out_second);
	/** The next ones begin where the others end. The offset leads from the first curve's origin to theirs. */
	static void Append(TArray<FSplinePointData>& inout_points, const TArray<FSplinePointData>& next, const FVector& offset);
	/** Points between others on one straight line say nothing. */
	static void RemovePointsOnStraightLines(TArray<FSplinePointData>& inout_points);
	/** One of the same class, with all that belongs to the old one's place. It begins to play when the caller has said the rest. */
	static AQPBuildable* BeginReplacement(const AQPBuildable* old, const FVector& location);
	/**
	 * Together the new ones give back no more than the old ones would have. If each were counted by its own length, cutting long ones into
	 * short ones would pay. Once the new ones have begun to play. Answers what is left.
	 */
	template <typename T>
	static int32 ShareOutPrice(const TArray<T*>& old, const TArray<T*>& parts)
	{
		int32 left = 0;
		for (const T* const each : old)
		{
			left += each->GetDismantleRefundReturnsMultiplier();
		}
		for (T* const part : parts)
		{
			part->mCostMultiplier = FMath::Min(left, part->GetDismantleRefundReturnsMultiplier());
			left -= part->mCostMultiplier;
		}
		return left;
	}
	/** The same, where nothing went into the gap: the last one takes the rest. */
	template <typename T>
	static void HandOnPrice(const TArray<T*>& old, const TArray<T*>& parts)
	{
		const int32 left = ShareOutPrice(old, parts);
		parts.Last()->mCostMultiplier += left;
	}
};
