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
	AQPBuildableFoundation* const floor = Cast<AQPBuildableFoundation>(hitResult.GetActor());
	if (!floor || mBuildStep != EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation)
	{
		return Super::TrySnapToActor(hitResult);
	}
	Unsnap();
	mBlockedZoopDirections = mDefaultBlockedZoopDirections;
	mSnappedBuilding = floor;
	FVector location = hitResult.Location;
	FRotator rotation(0, ApplyScrollRotationTo(0), 0);
	SnapToFloor(floor, location, rotation);
	SetActorLocationAndRotation(location, rotation);
	return true;
}
