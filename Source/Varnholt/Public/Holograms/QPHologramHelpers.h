#pragma once

#include "Buildables/QPFoundationSide.h"
#include "Common/QPClearanceInterface.h"
#include "Engine/HitResult.h"

class AQPHologram;
class AQPBuildable;
class UQPConnectionComponent;
class USceneComponent;
class UStaticMeshComponent;
struct FQPAttachmentPoint;

/** Helper functions for the sides of box-shaped buildings, such as foundations */
struct VARNHOLT_API FQPHologramHelpers
{
	struct FAxisDirection
	{
		/** Invalid if FindClosestAxisDirection finds no side. `Direction` is zero then. */
		EFoundationSide Side = EFoundationSide::Invalid;
		FVector Direction = FVector::ZeroVector;
	};

	/** Returns the side of the box that faces `direction`. The direction is in the box's space. */
	static FAxisDirection FindClosestAxisDirection(
		const FVector& direction, FFoundationSideSelectionFlags excludedSides = FFoundationSideSelectionFlags());
};

/**
 * Calls the first function in `snapTo` whose first parameter accepts the hit actor. Returns a default PlaceType if none does:
 *
 *	const FPlace place = SnapToHit(*this, hitResult, &ThisClass::SnapToRamp, &ThisClass::SnapToFoundation);
 */
template <typename PlaceType, typename HologramType, typename... BuildingTypes>
PlaceType SnapToHit(
	HologramType& hologram, const FHitResult& hitResult, PlaceType (HologramType::*... snapTo)(BuildingTypes*, const FHitResult&))
{
	PlaceType place;
	const auto trySnapTo = [&]<typename BuildingType>(PlaceType (HologramType::*function)(BuildingType*, const FHitResult&))
	{
		BuildingType* const building = Cast<BuildingType>(hitResult.GetActor());
		if (building)
		{
			place = (hologram.*function)(building, hitResult);
		}
		return building != nullptr;
	};
	(trySnapTo(snapTo) || ...);
	return place;
}

/** Helper functions for previews and the build gun */
struct VARNHOLT_API FHologramHelpers
{
	/** Returns the height above the pole's foot at which the player aims, in cm. */
	static float CalcPoleHeight(const FHitResult& hitResult, const FVector& poleLocation);
	/** Like CalcPoleHeight. If something is in the way, returns the height at which the player aims at this object. */
	static double CalcVisibleHeight(const FHitResult& hitResult, const FVector& foot);
	/** @param out_horizontalOffset   positive if the player aims to the left of the pole, negative if to the right. */
	static float CalcPoleHeightAndHorisontalOffset(
		float& out_horizontalOffset, const FHitResult& hitResult, const FVector& poleLocation);
	/**
	 * Returns the angle between `direction` and the line from `from` to `to`, modulo 90 degrees. Ignores the heights of `from` and `to`.
	 */
	static float FindRightAngleBetweenLocations(const FVector& from, const FVector& to, const FVector& direction);

	/** Returns the number of children of `root` at all levels, plus 1 for `root` itself. */
	static int32 CountPreviews(const AQPHologram& root);

	/** Returns the smallest box around all clearance boxes. Invalid if there are none, or all are skipped. */
	static FBox CreateBoxFromCombinedClearanceData(const TArray<FQPClearanceData>& clearanceData, bool skipExcludedFromSnapping);
	static FBox CreateBoxFromCombinedClearanceData(
		const TArray<const FQPClearanceData*>& clearanceData, bool skipExcludedFromSnapping);

	/** Returns null if `parent` is null. */
	static UStaticMeshComponent* CreateBoxMeshComponent(
		USceneComponent* parent, const FTransform& transform, const FVector& halfExtent);
	static UStaticMeshComponent* CreateConnectionRepresentation(
		UQPConnectionComponent* connection, bool isOutput, float heightOffset);
	static UStaticMeshComponent* CreateAttachmentPointRepresentation(
		const FQPAttachmentPoint* attachmentPoint, AQPBuildable* owner);
};
