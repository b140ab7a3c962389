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

/** Functions for belts, pipes and tracks, and for their holograms. */
struct VARNHOLT_API FSplineBuildings
{
	static void FillSpline(USplineComponent* spline, const TArray<FSplinePointData>& points);
	/** Removes all points if the line has an impossible length. Called after loading. */
	static void RemoveEndlessLine(TArray<FSplinePointData>& inout_points);
	/** The same for clients, because a malicious server can send any length. Does nothing on the server. */
	static void RemoveEndlessLineOfServer(const AActor& building, TArray<FSplinePointData>& inout_points);
	/**
	 * Transfers the actor's rotation to the spline points. Needed for blueprints, because belts, pipes and tracks are never rotated
	 * themselves.
	 */
	static void Unrotate(AActor& building, TArray<FSplinePointData>& points);

	/**
	 * Appends boxes that other buildings must not overlap, relative to the actor and raised by `height`. A negative maxDistance means the
	 * whole spline.
	 */
	static void CreateClearance(const USplineComponent* spline, const TArray<FSplinePointData>& points,
		const FTransform& actorTransform, const FVector2D& halfSize, float stepLength, float tolerance,
		TArray<FQPClearanceData>& out_data, float maxDistance = -1.f, float height = 0.f);
	static void CreateCollision(USplineComponent* spline, const FVector& extent, float stepLength, UPhysicalMaterial* material);
	/**
	 * Divides the spline into pieces of about meshLength, and returns a mesh instance for each. The materials bend the meshes.
	 *
	 * @param firstBendFloat   index of the first of the 13 custom data floats that describe the bend
	 */
	static TArray<FInstanceData> CreateInstances(const USplineComponent* spline, UStaticMesh* mesh, float meshLength,
		UMaterialInterface* material = nullptr, float lengthScale = 1.f, int32 firstBendFloat = 20, int32 numFloats = 34);

	// Replacing buildings with others

	/** Cuts the spline into two parts without changing its shape. The second part is relative to the end of the first. */
	static void Cut(const USplineComponent* spline, const TArray<FSplinePointData>& points, float distance,
		TArray<FSplinePointData>& out_first, TArray<FSplinePointData>& out_second);
	/**
	 * Appends the spline `next`, which starts where inout_points ends. `offset` leads from the origin of inout_points to that of `next`.
	 */
	static void Append(TArray<FSplinePointData>& inout_points, const TArray<FSplinePointData>& next, const FVector& offset);
	/** Removes points that lie on a straight line between their neighbors, because they do not change the shape. */
	static void RemovePointsOnStraightLines(TArray<FSplinePointData>& inout_points);
	/** Spawns a building of the same class in place of the old one. The caller configures it before its BeginPlay. */
	static AQPBuildable* BeginReplacement(const AQPBuildable* old, const FVector& location);
	/**
	 * Limits the refund of the new buildings to that of the old ones, because cutting belts would otherwise create items. Call this after
	 * BeginPlay of the new buildings. Returns how much of the old refund is left, as a multiple of the recipe's cost.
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
	/** Gives the new buildings the whole refund of the old ones. Used if the total length of the belts, pipes or tracks stays the same. */
	template <typename T>
	static void HandOnPrice(const TArray<T*>& old, const TArray<T*>& parts)
	{
		const int32 left = ShareOutPrice(old, parts);
		parts.Last()->mCostMultiplier += left;
	}
};
