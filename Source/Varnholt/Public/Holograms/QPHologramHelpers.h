#pragma once

#include "Buildables/QPClearanceInterface.h"
#include "Buildables/QPFoundationSide.h"
#include "Engine/HitResult.h"

class AQPHologram;
class AQPBuildable;
class UQPConnectionComponent;
class USceneComponent;
class UStaticMeshComponent;
struct FQPAttachmentPoint;

/** The sides of boxes. */
struct VARNHOLT_API FQPHologramHelpers
{
	struct FAxisDirection
	{
		/** Invalid, with a zero direction, when all sides are excluded or point away. */
		EFoundationSide Side = EFoundationSide::Invalid;
		FVector Direction = FVector::ZeroVector;
	};

	/** The side that faces a direction. Both are local to the box. */
	static FAxisDirection FindClosestAxisDirection(
		const FVector& direction, FFoundationSideSelectionFlags excludedSides = FFoundationSideSelectionFlags());
};

/**
 * Hands a hit to the first function that takes such a building:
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

/** What previews and the build gun share: heights from the aim, boxes around clearance, and marks on buildings that stand near. */
struct VARNHOLT_API FHologramHelpers
{
	/** How high above its foot a pole reaches the line of sight. */
	static float CalcPoleHeight(const FHitResult& hitResult, const FVector& poleLocation);
	/** The offset says how far the player looks past the pole, to the right. */
	static float CalcPoleHeightAndHorisontalOffset(
		float& out_horizontalOffset, const FHitResult& hitResult, const FVector& poleLocation);
	/** Degrees from 0 to 90. */
	static float FindRightAngleBetweenLocations(const FVector& from, const FVector& to, const FVector& direction);

	/** In a whole tree, with its root. */
	static int32 CountPreviews(const AQPHologram& root);

	/** Invalid when there is nothing to enclose. */
	static FBox CreateBoxFromCombinedClearanceData(const TArray<FQPClearanceData>& clearanceData, bool skipExcludedFromSnapping);
	static FBox CreateBoxFromCombinedClearanceData(
		const TArray<const FQPClearanceData*>& clearanceData, bool skipExcludedFromSnapping);

	/** Null without a parent. */
	static UStaticMeshComponent* CreateBoxMeshComponent(
		USceneComponent* parent, const FTransform& transform, const FVector& halfExtent);
	static UStaticMeshComponent* CreateConnectionRepresentation(
		UQPConnectionComponent* connection, bool isOutput, float heightOffset);
	static UStaticMeshComponent* CreateAttachmentPointRepresentation(
		const FQPAttachmentPoint* attachmentPoint, AQPBuildable* owner);
};
