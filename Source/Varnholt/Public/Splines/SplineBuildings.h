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

/** Functions that belts, pipes and tracks share with their holograms, which have no building yet. */
struct VARNHOLT_API FSplineBuildings
{
	static void FillSpline(USplineComponent* spline, const TArray<FSplinePointData>& points);
	/**
	 * Rotates the spline points instead of the actor. Needed for blueprints, because belts, pipes and tracks are never rotated themselves.
	 */
	static void Unrotate(AActor& building, TArray<FSplinePointData>& points);

	/**
	 * Appends boxes that other buildings must not overlap, relative to the actor and raised by `height`. A negative maxDistance means the
	 * whole spline.
	 */
	static void CreateClearance(const USplineComponent* spline, const TArray<FSplinePointData>& points,
		const FTransform& actorTransform, const FVector2D& halfSize, float stepLength, float tolerance,
		TArray<FQPClearanceData>& out_data, float maxDistance = -1.f, float height = 0.f);
	/** Creates collision boxes with the given physical material. */
	static void CreateCollision(USplineComponent* spline, const FVector& extent, float stepLength, UPhysicalMaterial* material);
	/**
	 * Returns one mesh instance for each piece of the spline. Its material bends the mesh. lengthScale applies in the direction of the
	 * spline.
	 *
	 * @param firstBendFloat index of the first of the 13 custom data floats that describe the bend
	 */
	static TArray<FInstanceData> CreateInstances(const USplineComponent* spline, UStaticMesh* mesh, float meshLength,
		UMaterialInterface* material = nullptr, float lengthScale = 1.f, int32 firstBendFloat = 20, int32 numFloats = 34);

	// Replacing buildings with others

	/** Cuts the spline into two parts without changing its shape. The second part is relative to the end of the first. */
	static void Cut(const USplineComponent* spline, const TArray<FSplinePointData>& points, float distance,
		TArray<FSplinePointData>& out_first, TArray<FSplinePointData>& out_second);
	/** Appends a spline that starts where the first one ends. `offset` leads from the first origin to that of `next`. */
	static void Append(TArray<FSplinePointData>& inout_points, const TArray<FSplinePointData>& next, const FVector& offset);
	/** Removes points that lie on a straight line between their neighbors, because they do not change the shape. */
	static void RemovePointsOnStraightLines(TArray<FSplinePointData>& inout_points);
	/** Spawns a building of the same class in place of the old one. The caller configures it before its BeginPlay. */
	static AQPBuildable* BeginReplacement(const AQPBuildable* old, const FVector& location);
	/**
	 * Limits the new refund to the old one, because cutting belts would otherwise create items. Call this after BeginPlay of the new
	 * buildings. Returns the rest, as a multiple of the recipe's cost.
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
	/** Moves the whole refund of the old buildings to the new ones. Used if both have the same total length. */
	template <typename T>
	static void HandOnPrice(const TArray<T*>& old, const TArray<T*>& parts)
	{
		const int32 left = ShareOutPrice(old, parts);
		parts.Last()->mCostMultiplier += left;
	}
};
