#include "Holograms/QPCeilingLightHologram.h"

#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"

AQPCeilingLightHologram::AQPCeilingLightHologram()
{
	mUseBuildClearanceOverlapSnapp = false;
	mNeedsValidFloor = false;
}

void AQPCeilingLightHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildableFoundation::StaticClass());
	AddValidHitClass(AQPBuildableWall::StaticClass());
}

bool AQPCeilingLightHologram::TrySnapToActor(const FHitResult& hitResult)
{
	Unsnap();
	AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(hitResult.GetActor());
	if (!foundation || FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(foundation, hitResult.Normal)).Side !=
						   EFoundationSide::FoundationBottom)
	{
		return false;
	}
	mSnappedBuilding = foundation;
	FVector location = hitResult.Location;
	FRotator rotation(0, ApplyScrollRotationTo(0), 0);
	SnapToFloor(foundation, location, rotation);
	location.Z = hitResult.Location.Z;
	SetActorLocationAndRotation(location, rotation);
	return true;
}

void AQPCeilingLightHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	SetActorLocationAndRotation(hitResult.Location, FRotator(0, ApplyScrollRotationTo(0), 0));
}

void AQPCeilingLightHologram::CheckValidPlacement()
{
	if (!IsValid(mSnappedBuilding.Get()))
	{
		AddConstructDisqualifier(UQPCDMustSnapToCeiling::StaticClass());
	}
	CheckClearance(FVector::ZeroVector);
}
