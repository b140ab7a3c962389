#include "Holograms/Structures/QPWallAttachmentHologram.h"

#include "Buildables/QPBuildable.h"
#include "Engine/HitResult.h"
#include "Holograms/QPConstructDisqualifiers.h"

AQPWallAttachmentHologram::AQPWallAttachmentHologram()
{
	mCanSnapToFoundationFloor = false;
	mCanSnapToWalls = true;
	mNeedsValidFloor = false;
	mSnapAxis = EAxis::X;
}

void AQPWallAttachmentHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	SetActorLocationAndRotation(hitResult.Location, FRotator(0, ApplyScrollRotationTo(0), 0));
	OnHologramTransformUpdated();
}

void AQPWallAttachmentHologram::ReplaceHologram(AQPHologram* hologram, bool takeOverTransform)
{
	Super::ReplaceHologram(hologram, takeOverTransform);
	if (const AQPWallAttachmentHologram* const other = Cast<AQPWallAttachmentHologram>(hologram))
	{
		mSnappedBuilding = other->mSnappedBuilding;
	}
}

void AQPWallAttachmentHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (!IsValid(mSnappedBuilding.Get()))
	{
		AddConstructDisqualifier(IsForCeilings() ? UQPCDMustSnapToCeiling::StaticClass() : UQPCDMustSnapWall::StaticClass());
	}
}
