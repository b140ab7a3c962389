#include "Holograms/Structures/QPFenceHologram.h"

#include "Decor/QPBuildableFoundation.h"
#include "Engine/HitResult.h"

AQPFenceHologram::AQPFenceHologram()
{
	mPlacementRequirements = EFactoryBuildingPlacementRequirements::FBPR_None;
	mDefaultBlockedZoopDirections = uint8(EHologramZoopDirections::HZD_Up | EHologramZoopDirections::HZD_Down);
}

bool AQPFenceHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (mBuildStep != EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation)
	{
		return Super::TrySnapToActor(hitResult);
	}
	// Else a fence that went on from a floor to a wall would still be nudged along that floor.
	mSnappedFloor = nullptr;
	AQPBuildableFoundation* const floor = Cast<AQPBuildableFoundation>(hitResult.GetActor());
	if (!floor)
	{
		return Super::TrySnapToActor(hitResult);
	}
	mBlockedZoopDirections = mDefaultBlockedZoopDirections;
	mSnappedBuilding = floor;
	FVector location = hitResult.Location;
	FRotator rotation(0, ApplyScrollRotationTo(0), 0);
	SnapToFloor(floor, location, rotation);
	SetActorLocationAndRotation(location, rotation);
	return true;
}
