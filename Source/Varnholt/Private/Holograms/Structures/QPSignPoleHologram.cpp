#include "Holograms/Structures/QPSignPoleHologram.h"

#include "Decor/QPBuildableFoundation.h"
#include "Decor/Signs/QPBuildableSignSupport.h"
#include "Engine/HitResult.h"
#include "Holograms/QPHologramHelpers.h"

AQPSignPoleHologram::AQPSignPoleHologram()
{
	mUseBuildClearanceOverlapSnapp = false;
}

bool AQPSignPoleHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (IsAdjustingHeight())
	{
		return false;
	}
	Unsnap();
	AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(hitResult.GetActor());
	if (!foundation)
	{
		return false;
	}
	const auto [side, direction] = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(foundation, hitResult.Normal));
	const bool hangs = side == EFoundationSide::FoundationBottom;
	if ((!hangs && side != EFoundationSide::FoundationTop) || foundation->mDisableAttachmentSnapOn.GetValueForSide(side))
	{
		return false;
	}
	FVector location = hitResult.Location;
	FRotator rotation;
	SnapToFoundationSide(foundation, direction, EAxis::X, location, rotation);
	mSnappedBuilding = foundation;
	const double yaw = FMath::GridSnap(float(GetScrollRotateValue()), float(GetRotationStep()));
	const FQuat upright = FQuat(FVector::UpVector, FMath::DegreesToRadians(yaw)) * foundation->GetActorQuat();
	SetActorLocationAndRotation(location, upright * FRotator(hangs ? 180 : 0, 0, 0).Quaternion());
	return true;
}

void AQPSignPoleHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	if (IsAdjustingHeight())
	{
		SetPoleHeight(FHologramHelpers::CalcPoleHeight(hitResult, GetActorLocation()) * GetHeightMultiplier());
	}
	else
	{
		Super::SetHologramLocationAndRotation(hitResult);
	}
}

void AQPSignPoleHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	if (AQPBuildableSignSupport* const pole = Cast<AQPBuildableSignSupport>(inBuildable))
	{
		pole->SetHeight(mPoleMesh.Height);
	}
}
