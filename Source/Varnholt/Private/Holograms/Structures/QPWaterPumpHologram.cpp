#include "Holograms/Structures/QPWaterPumpHologram.h"

#include "CollisionShape.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Environment/QPRiver.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Machines/QPBuildableWaterPump.h"

void AQPWaterPumpHologram::BeginPlay()
{
	Super::BeginPlay();
	mDefaultWaterPump = Cast<AQPBuildableWaterPump>(mDefaultExtractor.Get());
}

// Water does not block the player's aim, so it is searched along the line of sight.

/** Returns everything along the line of sight, except in the first meter, where the player is. */
static TArray<FHitResult> TraceSight(const AActor* preview, const FHitResult& hitResult)
{
	constexpr double OwnReach = 100.;
	const FVector direction = (hitResult.TraceEnd - hitResult.TraceStart).GetSafeNormal();
	TArray<FHitResult> hits;
	preview->GetWorld()->LineTraceMultiByObjectType(hits, hitResult.TraceStart + direction * OwnReach, hitResult.TraceEnd,
		FCollisionObjectQueryParams::DefaultObjectQueryParam, FCollisionQueryParams(NAME_None, false, preview->GetOwner()));
	return hits;
}

bool AQPWaterPumpHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	const auto isResource = [](const FHitResult& hit)
	{ return hit.GetActor() && hit.GetActor()->Implements<UQPExtractableResourceInterface>(); };
	return TraceSight(this, hitResult).ContainsByPredicate(isResource) || AQPHologram::IsValidHitResult(hitResult);
}

bool AQPWaterPumpHologram::SnapToFirstResource(const TArray<FHitResult>& hits, FVector& out_location)
{
	for (const FHitResult& hit : hits)
	{
		const TScriptInterface<IQPExtractableResourceInterface> resource = hit.GetActor();
		if (resource && CanOccupyResource(resource))
		{
			mSnappedExtractableResource = resource;
			out_location = resource->GetPlacementLocation(hit.Location);
			return true;
		}
	}
	return false;
}

void AQPWaterPumpHologram::TrySnapToExtractableResource(const FHitResult& hitResult, FVector& out_location)
{
	SnapToFirstResource(TraceSight(this, hitResult), out_location);
}

void AQPWaterPumpHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	AQPBuildableHologram::SetHologramLocationAndRotation(hitResult);
}

bool AQPWaterPumpHologram::TrySnapToActor(const FHitResult& hitResult)
{
	mSnappedExtractableResource = nullptr;
	FVector place = hitResult.Location;
	TrySnapToExtractableResource(hitResult, place);
	if (!mSnappedExtractableResource)
	{
		return false;
	}
	place = mSnappedExtractableResource->GetPlacementLocation(place);
	FHitResult onWater = hitResult;
	onWater.Location = place;
	SetHologramLocationAndRotation(onWater);

	FVector location = GetActorLocation();
	FRotator rotation = GetActorRotation();
	if (!mIsSnappedToClearanceBox && mSnapToGuideLines)
	{
		mGuidelineSnapResult = SnapLocationToGuidelines(place);
		if (!mGuidelineSnapResult.mDidSnap)
		{
			return true;
		}
		location = mGuidelineSnapResult.mSnappedLocation;
		rotation = SnapYawToDirection(mGuidelineSnapResult.mGuideline.mGuidelineTransform.GetUnitAxis(EAxis::X));
		AdjustForGround(location, rotation);
	}
	SetActorLocationAndRotation(FVector(location.X, location.Y, place.Z), rotation);
	return true;
}

void AQPWaterPumpHologram::PostHologramPlacement(const FHitResult& hitResult)
{
	constexpr double Reach = 1000.;
	Super::PostHologramPlacement(hitResult);
	FVector location = GetActorLocation();
	TArray<FHitResult> hits;
	GetWorld()->LineTraceMultiByObjectType(hits, location + FVector(0, 0, Reach), location - FVector(0, 0, Reach),
		FCollisionObjectQueryParams::DefaultObjectQueryParam);
	if (SnapToFirstResource(hits, location))
	{
		SetActorLocation(location);
	}
}

void AQPWaterPumpHologram::CheckValidPlacement()
{
	if (mUpgradeTarget)
	{
		CheckUpgradeTarget();
		return;
	}
	Super::CheckValidPlacement();
	if (mSnappedExtractableResource)
	{
		CheckMinimumDepth();
	}
}

void AQPWaterPumpHologram::CheckMinimumDepth()
{
	FVector halfExtent(10.);
	for (const FQPClearanceData& clearance : mClearanceData)
	{
		const FVector size = clearance.GetTransformedClearanceBox().GetSize();
		halfExtent = halfExtent.ComponentMax(FVector(size.X / 4, size.Y / 4, 0));
	}
	const double depth = mDefaultWaterPump ? mDefaultWaterPump->GetMinimumDepthForPlacement() : 0.;
	const FVector offset = mDefaultWaterPump ? mDefaultWaterPump->GetDepthTraceOriginOffset() : FVector::ZeroVector;
	const FVector start = GetActorLocation() + GetActorTransform().TransformVector(offset);
	TArray<FHitResult> hits;
	GetWorld()->SweepMultiByChannel(hits, start, FVector(start.X, start.Y, GetActorLocation().Z - depth), GetActorQuat(),
		ECC_WorldStatic, FCollisionShape::MakeBox(halfExtent), FCollisionQueryParams(NAME_None, false, this));
	const UClass* const water = mSnappedExtractableResource.GetObject()->GetClass();
	const auto isGround = [water](const FHitResult& hit)
	{ return hit.GetActor() && !hit.GetActor()->IsA(water) && !hit.GetActor()->IsA<AQPRiver>(); };
	if (hits.ContainsByPredicate(isGround))
	{
		AddConstructDisqualifier(UQPCDResourceIsTooShallow::StaticClass());
	}
}
