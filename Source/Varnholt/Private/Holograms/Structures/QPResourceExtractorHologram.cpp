#include "Holograms/Structures/QPResourceExtractorHologram.h"

#include "Engine/HitResult.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Machines/QPBuildableResourceExtractorBase.h"
#include "Net/Replication.h"
#include "Resources/QPResourceDeposit.h"

/** Maximum distance in cm from the resource to the building, and to the point at which the player aims */
static constexpr float Reach = 200.f;

AQPResourceExtractorHologram::AQPResourceExtractorHologram()
{
	mNeedsValidFloor = false;
	mUseBuildClearanceOverlapSnapp = false;
}

void AQPResourceExtractorHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPResourceExtractorHologram, mSnappedExtractableResource);
	DOREPLIFETIME(AQPResourceExtractorHologram, mUpgradeTarget);
}

void AQPResourceExtractorHologram::BeginPlay()
{
	Super::BeginPlay();
	mDefaultExtractor = Cast<AQPBuildableResourceExtractorBase>(mBuildClass.GetDefaultObject());
}

// Resources

bool AQPResourceExtractorHologram::CanOccupyResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const
{
	return mDefaultExtractor && mDefaultExtractor->CanOccupyResource(resource);
}

bool AQPResourceExtractorHologram::IsAllowedOnResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const
{
	return mDefaultExtractor && mDefaultExtractor->IsAllowedOnResource(resource);
}

void AQPResourceExtractorHologram::TrySnapToExtractableResource(const FHitResult& hitResult, FVector& out_location)
{
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByObjectType(overlaps, hitResult.Location, FQuat::Identity,
		FCollisionObjectQueryParams::DefaultObjectQueryParam, FCollisionShape::MakeSphere(Reach));
	float best = TNumericLimits<float>::Max();
	for (const FOverlapResult& overlap : overlaps)
	{
		const TScriptInterface<IQPExtractableResourceInterface> resource = overlap.GetActor();
		if (!resource || !CanOccupyResource(resource))
		{
			continue;
		}
		const FVector place = resource->GetPlacementLocation(hitResult.Location);
		const float distance = float(FVector::DistSquared(place, hitResult.Location));
		if (distance < best)
		{
			best = distance;
			mSnappedExtractableResource = resource;
		}
	}
}

// Placement in each frame

bool AQPResourceExtractorHologram::TrySnapToActor(const FHitResult& hitResult)
{
	mSnappedExtractableResource = nullptr;
	FVector location = hitResult.Location;
	TrySnapToExtractableResource(hitResult, location);
	if (!mSnappedExtractableResource)
	{
		return false;
	}
	location = mSnappedExtractableResource->GetPlacementLocation(location);
	FRotator rotation(0, ApplyScrollRotationTo(0), 0);
	AdjustForGround(location, rotation);
	SetActorLocationAndRotation(location, rotation);
	return true;
}

void AQPResourceExtractorHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	SetActorLocationAndRotation(hitResult.Location, FRotator(0, ApplyScrollRotationTo(0), 0));
}

// Replacing another extractor

AActor* AQPResourceExtractorHologram::GetUpgradedActor() const
{
	return mUpgradeTarget;
}

bool AQPResourceExtractorHologram::IsOtherOfSameType(const AActor* actor) const
{
	const AQPBuildableResourceExtractorBase* const extractor = Cast<AQPBuildableResourceExtractorBase>(actor);
	return extractor && mDefaultExtractor && extractor->GetExtractorTypeName() == mDefaultExtractor->GetExtractorTypeName() &&
		   extractor->GetClass() != mBuildClass;
}

bool AQPResourceExtractorHologram::CanReplace(const AActor* actor) const
{
	return IsValid(actor) && IsOtherOfSameType(actor) &&
		   IsAllowedOnResource(static_cast<const AQPBuildableResourceExtractorBase*>(actor)->GetExtractableResource());
}

bool AQPResourceExtractorHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return IsOtherOfSameType(hitResult.GetActor()) || Super::IsValidHitResult(hitResult);
}

bool AQPResourceExtractorHologram::TryUpgrade(const FHitResult& hitResult)
{
	AActor* const actor = hitResult.GetActor();
	mUpgradeTarget = CanReplace(actor) ? static_cast<AQPBuildableResourceExtractorBase*>(actor) : nullptr;
	if (!mUpgradeTarget)
	{
		return false;
	}
	mSnappedExtractableResource = mUpgradeTarget->GetExtractableResource();
	SetActorTransform(mUpgradeTarget->GetActorTransform());
	return true;
}

// Placement checks

void AQPResourceExtractorHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (mUpgradeTarget)
	{
		CheckUpgradeTarget();
	}
	else
	{
		CheckResourcesAvailable();
	}
}

void AQPResourceExtractorHologram::CheckUpgradeTarget()
{
	constexpr double SamePlace = 10.;
	if (!CanReplace(mUpgradeTarget) || !mUpgradeTarget->GetActorLocation().Equals(GetActorLocation(), SamePlace))
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}

void AQPResourceExtractorHologram::CheckResourcesAvailable()
{
	const FVector place = GetActorLocation();
	if (mSnappedExtractableResource && mSnappedExtractableResource->IsOccupied())
	{
		AddConstructDisqualifier(UQPCDResourceNodeIsOccuped::StaticClass());
	}
	else if (Cast<AQPResourceDeposit>(mSnappedExtractableResource.GetObject()))
	{
		AddConstructDisqualifier(UQPCDResourceDeposit::StaticClass());
	}
	else if (!mSnappedExtractableResource || !mSnappedExtractableResource->CanPlaceResourceExtractor() ||
			 !CanOccupyResource(mSnappedExtractableResource) ||
			 FVector::Dist2D(mSnappedExtractableResource->GetPlacementLocation(place), place) > Reach)
	{
		AddMissingResourceDisqualifier();
	}
}

void AQPResourceExtractorHologram::AddMissingResourceDisqualifier()
{
	const TSubclassOf<UQPConstructDisqualifier> own =
		mDefaultExtractor ? mDefaultExtractor->GetMustPlaceOnResourceDisqualifier() : nullptr;
	AddConstructDisqualifier(own ? own : TSubclassOf<UQPConstructDisqualifier>(UQPCDNeedsResourceNode::StaticClass()));
}

void AQPResourceExtractorHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	AQPBuildableResourceExtractorBase* const extractor = CastChecked<AQPBuildableResourceExtractorBase>(inBuildable);
	TScriptInterface<IQPExtractableResourceInterface> resource = mSnappedExtractableResource;
	if (mUpgradeTarget)
	{
		resource = mUpgradeTarget->GetExtractableResource();
		mUpgradeTarget->DisconnectExtractableResource();
	}
	check(resource);
	extractor->SetExtractableResource(resource);
}
