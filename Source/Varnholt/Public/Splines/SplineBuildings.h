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

/**
 * Functions that belts, pipes and tracks share with their holograms. A hologram has no building yet, so the functions take a spline and its
 * points.
 */
struct VARNHOLT_API FSplineBuildings
{
	static void FillSpline(USplineComponent* spline, const TArray<FSplinePointData>& points);
	/**
	 * Resets the rotation of the actor to zero, and rotates the spline points instead. Belts, pipes and tracks are never rotated
	 * themselves, but a blueprint can be placed with any rotation.
	 */
	static void Unrotate(AActor& building, TArray<FSplinePointData>& points);

	/**
	 * Appends boxes that other buildings must not overlap. They follow the spline up to maxDistance, or to its end if maxDistance is
	 * negative. The boxes are relative to the actor, and raised by `height`.
	 */
	static void CreateClearance(const USplineComponent* spline, const TArray<FSplinePointData>& points,
		const FTransform& actorTransform, const FVector2D& halfSize, float stepLength, float tolerance,
		TArray<FQPClearanceData>& out_data, float maxDistance = -1.f, float height = 0.f);
	/** Creates collision boxes with the given physical material. */
	static void CreateCollision(USplineComponent* spline, const FVector& extent, float stepLength, UPhysicalMaterial* material);
	/**
	 * Returns one mesh instance for each piece of the spline. The material of the instance bends the mesh along the piece. lengthScale is
	 * the scale of the mesh in the direction of the spline.
	 *
	 * @param firstBendFloat index of the first of the 13 custom data floats that describe the bend
	 */
	static TArray<FInstanceData> CreateInstances(const USplineComponent* spline, UStaticMesh* mesh, float meshLength,
		UMaterialInterface* material = nullptr, float lengthScale = 1.f, int32 firstBendFloat = 20, int32 numFloats = 34);

	// Replacing buildings with others

	/**
	 * Cuts the spline into two parts. Together, they have the same shape as before. The points of the second part are relative to the end
	 * of the first part.
	 */
	static void Cut(const USplineComponent* spline, const TArray<FSplinePointData>& points, float distance,
		TArray<FSplinePointData>& out_first, TArray<FSplinePointData>& out_second);
	/**
	 * Appends the points of `next`, a spline that starts where the first spline ends. `offset` is the vector from the origin of the first
	 * spline to the origin of `next`.
	 */
	static void Append(TArray<FSplinePointData>& inout_points, const TArray<FSplinePointData>& next, const FVector& offset);
	/** Removes points that lie on a straight line between their neighbors, because they do not change the shape. */
	static void RemovePointsOnStraightLines(TArray<FSplinePointData>& inout_points);
	/**
	 * Spawns a building of the same class that takes the place of the old one. Its BeginPlay is deferred until the caller has configured
	 * it.
	 */
	static AQPBuildable* BeginReplacement(const AQPBuildable* old, const FVector& location);
	/**
	 * Limits the refund of the new buildings in `parts` to that of the old ones. Otherwise players could gain items by cutting long belts
	 * into short ones, because prices are rounded. Called after BeginPlay of the new buildings. Returns the rest of the old refund, as a
	 * multiple of the recipe's cost.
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
	/**
	 * Moves the whole refund of the old buildings to the new ones. The last building in `parts` gets what is left after ShareOutPrice. Used
	 * if the new buildings together are as long as the old ones.
	 */
	template <typename T>
	static void HandOnPrice(const TArray<T*>& old, const TArray<T*>& parts)
	{
		const int32 left = ShareOutPrice(old, parts);
		parts.Last()->mCostMultiplier += left;
	}
};
