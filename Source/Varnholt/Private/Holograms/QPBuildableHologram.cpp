#include "Holograms/QPBuildableHologram.h"

#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPFactoryLegsComponent.h"
#include "CollisionShape.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildablePillar.h"
#include "Decor/QPBuildableWalkway.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "LandscapeProxy.h"
#include "Machines/QPBuildableFactory.h"
#include "Net/Replication.h"
#include "Settings/QPFactorySettings.h"
#include "TimerManager.h"

AQPBuildableHologram::AQPBuildableHologram()
{
	mCanNudgeHologram = true;
	mUseBuildClearanceOverlapSnapp = true;
}

void AQPBuildableHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableHologram, mSnappedBuilding);
}

void AQPBuildableHologram::BeginPlay()
{
	Super::BeginPlay();
	for (UClass* const hitClass :
		{AQPBuildablePillar::StaticClass(), AQPBuildableBeam::StaticClass(), AQPBuildableWalkway::StaticClass()})
	{
		AddValidHitClass(hitClass);
	}
	if (const AQPBuildable* const defaults = Cast<AQPBuildable>(mBuildClass.GetDefaultObject()))
	{
		defaults->CreateAttachmentPointsFromComponents(mAttachmentPoints, this);
		mDefaultSwatch = defaults->GetDefaultSwatchCustomizationOverride(this);
		mCustomizationData.SwatchDesc = mDefaultSwatch;
		mCustomizationData.Initialize(AQPGameState::Find(GetWorld()));
		// Applies the colors in the next tick, because subclasses may still add meshes in this one.
		GetWorldTimerManager().SetTimerForNextTick(
			FTimerDelegate::CreateUObject(this, &AQPBuildableHologram::DelayApplyPrimitiveData));
	}
	CreateGuidelineMeshes();
}

void AQPBuildableHologram::ApplyMeshPrimitiveData(const FFactoryCustomizationData& customizationData)
{
	UQPBlueprintFunctionLibrary::ApplyCustomizationPrimitiveData(this, customizationData, customizationData.ColorSlot);
}

// Message with which a client requests the construction

void AQPBuildableHologram::SerializeConstructMessage(FArchive& ar, const FNetConstructionID& constructionID)
{
	Super::SerializeConstructMessage(ar, constructionID);
	ForEachComponent<UQPFactoryConnectionComponent>(false,
		[&ar](UQPFactoryConnectionComponent* connection)
		{
			uint8 direction = uint8(connection->GetDirection());
			ar << direction;
			if (ar.IsLoading() && direction > uint8(EFactoryConnectionDirection::FCD_SNAP_ONLY))
			{
				ar.SetError();
			}
			if (ar.IsLoading() && !ar.IsError())
			{
				connection->SetDirection(EFactoryConnectionDirection(direction));
			}
		});
}

/** Lightweight buildings only have the bounds of their instances. */
static FBox GetBounds(const AQPBuildable& building)
{
	return building.GetComponentsBoundingBox(true) + building.GetInstanceBounds(building.GetActorTransform());
}

/** Returns true if the preview is close enough to snap. Needed on the server, because modified clients may name any building. */
bool AQPBuildableHologram::IsBeside(const AQPBuildable* building) const
{
	/** Maximum distance to the building, in cm. Large enough for diagonal neighbors and nudged previews. */
	constexpr double Farthest = 1200.;
	TArray<const FQPClearanceData*> clearance;
	GetClearanceData(clearance);
	const FBox own = FHologramHelpers::CreateBoxFromCombinedClearanceData(clearance, false) + FVector::ZeroVector;
	return IsValid(building) && own.TransformBy(GetActorTransform()).ExpandBy(Farthest).Intersect(GetBounds(*building));
}

void AQPBuildableHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	if (!IsBeside(mSnappedBuilding))
	{
		mSnappedBuilding = nullptr;
	}
	PlaceFeet(GetActorLocation(), GetActorRotation());
}

// Placement in each frame

void AQPBuildableHologram::PreHologramPlacement(const FHitResult& hitResult)
{
	Super::PreHologramPlacement(hitResult);
	mGuidelineSnapResult.mDidSnap = false;
}

void AQPBuildableHologram::PostHologramPlacement(const FHitResult& hitResult)
{
	Super::PostHologramPlacement(hitResult);
	TArray<FQPHologramGuidelineData> guidelines;
	const bool isSomebodyElses = GetBuildGun() && !IsLocalHologram();
	if (!IsHidden() && !mHideGuidelineVisuals && !isSomebodyElses)
	{
		const UQPFactorySettings* const settings = UQPFactorySettings::Get();
		GatherNearbyGuidelines(GetActorLocation(), guidelines, settings->mGuidelineDisplayDistanceThreshold,
			settings->mGuidelineConnectionAngleThreshold);
		const FQPHologramGuidelineData& snapped = mGuidelineSnapResult.mGuideline;
		const auto isKnown = [&snapped](const FQPHologramGuidelineData& guideline)
		{
			const UObject* const start = guideline.mGuidelineStartObject;
			return start == snapped.mGuidelineStartObject || (snapped.mGuidelineType == EGuideLineType::GLT_Default &&
																 start->GetTypedOuter<AActor>() == snapped.mGuidelineStartObject);
		};
		if (mGuidelineSnapResult.mDidSnap && !guidelines.ContainsByPredicate(isKnown))
		{
			guidelines.Add(snapped);
		}
	}
	UpdateGuidelineVisuals(guidelines);
	CheckBlueprintCommingling();
}

void AQPBuildableHologram::SetHologramNudgeLocation()
{
	Super::SetHologramNudgeLocation();
	PlaceFeet(GetActorLocation(), GetActorRotation());
}

void AQPBuildableHologram::AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation)
{
	out_adjustedLocation.Z += PlaceFeet(out_adjustedLocation, out_adjustedRotation) + GetHologramHoverHeight();
}

float AQPBuildableHologram::PlaceFeet(const FVector& location, const FRotator& rotation)
{
	if (!StandsOnLegs())
	{
		if (mLegs)
		{
			mLegs->ClearFeetOffsets();
		}
		return 0.f;
	}
	mConstructDisqualifiers.Remove(UQPCDInvalidFloor::StaticClass());
	TArray<FFeetOffset> feet = mLegs->TraceFeetOffsets(FTransform(rotation, location), nullptr);
	float rise = 0.f;
	for (const FFeetOffset& foot : feet)
	{
		rise = FMath::Max(rise, foot.IsValidOffset ? foot.OffsetZ : 0.f);
	}
	for (FFeetOffset& foot : feet)
	{
		foot.OffsetZ -= foot.IsValidOffset ? rise : 0.f;
		if (!foot.IsValidOffset || FMath::Abs(foot.OffsetZ) > mLegs->GetMaxLegLength())
		{
			AddConstructDisqualifier(UQPCDInvalidFloor::StaticClass());
		}
	}
	mLegs->SetFeetOffsets(feet);
	return rise;
}

bool AQPBuildableHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	const AQPBuildable* const buildable =
		mCanSnapWithAttachmentPoints && !mAttachmentPoints.IsEmpty() ? Cast<AQPBuildable>(hitResult.GetActor()) : nullptr;
	if (buildable)
	{
		TArray<const FQPAttachmentPoint*> points;
		buildable->GetAttachmentPoints(points);
		FilterAttachmentPoints(points, buildable, hitResult);
		if (!points.IsEmpty() || mMustSnapToAttachmentPoint)
		{
			return !points.IsEmpty();
		}
	}
	return Super::IsValidHitResult(hitResult);
}

// Rotation and nudging

void AQPBuildableHologram::ScrollRotate(int32 delta, int32 step)
{
	if (mSnappedAttachmentPoint && !mSnapToGuideLines)
	{
		mAttachmentCandidateIndex += delta;
	}
	else
	{
		Super::ScrollRotate(delta, step);
	}
}

int32 AQPBuildableHologram::GetRotationStep() const
{
	if (mIsSnappedToClearanceBox || mGuidelineSnapResult.mDidSnap)
	{
		return 90;
	}
	if (mSnappedAttachmentPoint && mSnapToGuideLines)
	{
		return 10;
	}
	return !mSnappedBuilding ? 0 : mUseGradualFoundationRotations ? 45 : 90;
}

bool AQPBuildableHologram::CanNudgeHologram() const
{
	return !mSnappedAttachmentPoint && Super::CanNudgeHologram();
}

FTransform AQPBuildableHologram::GetNudgeSpaceTransform() const
{
	return IsValid(mSnappedFloor.Get()) ? mSnappedFloor->GetActorTransform() : Super::GetNudgeSpaceTransform();
}

ENudgeFailReason AQPBuildableHologram::NudgeTowardsWorldDirection(const FVector& Direction)
{
	return IsValid(mSnappedFloor.Get()) ? AddNudgeOffset(GetNudgeStep(mSnappedFloor->GetActorTransform(), Direction))
										: Super::NudgeTowardsWorldDirection(Direction);
}

// Placement checks

void AQPBuildableHologram::GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const
{
	Super::GetIgnoredClearanceActors(ignoredActors);
	// Does not ignore an identical building at the same location. Otherwise, a second click would build it again.
	if (IsValid(mSnappedBuilding.Get()) && !mSnappedBuilding->IsA<AQPBuildableBlueprintDesigner>() &&
		!IsMachineInside(mSnappedBuilding) && !IsHologramIdenticalToActor(mSnappedBuilding, FVector::ZeroVector))
	{
		ignoredActors.AddUnique(mSnappedBuilding);
	}
}

bool AQPBuildableHologram::IsMachineInside(const AQPBuildable* building) const
{
	/** Overlap that is allowed, in cm, because connectors of neighboring machines stick into each other a little. */
	constexpr double Tolerance = 50.;
	if (!building->IsA<AQPBuildableFactory>() || !mBuildClass || !mBuildClass->IsChildOf<AQPBuildableFactory>())
	{
		return false;
	}
	TArray<const FQPClearanceData*> clearance;
	GetClearanceData(clearance);
	const FBox box = FHologramHelpers::CreateBoxFromCombinedClearanceData(clearance, true);
	return box.IsValid && FindActorsWithClearance(GetWorld(), GetActorTransform().TransformPositionNoScale(box.GetCenter()),
							  GetActorQuat(), (box.GetExtent() - FVector(Tolerance)).ComponentMax(FVector::OneVector))
							  .Contains(building);
}

bool AQPBuildableHologram::IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const
{
	constexpr double Tolerance = 10.;
	return actor->IsA<AQPBuildable>() &&
		   FVector::DistSquared(actor->GetActorLocation(), GetActorLocation() + hologramLocationOffset) <=
			   Tolerance * Tolerance &&
		   UQPBlueprintFunctionLibrary::FindNativeClass(actor->GetClass()) ==
			   UQPBlueprintFunctionLibrary::FindNativeClass(mBuildClass);
}

void AQPBuildableHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (!GetUpgradedActor() && !StandsOnLegs())
	{
		CheckValidFloor();
	}
	CheckBlueprintCommingling();
}

float AQPBuildableHologram::GetMinPlacementFloorZ() const
{
	// Level ground always remains possible.
	constexpr float Level = 0.1f;
	return FMath::Cos(FMath::DegreesToRadians(FMath::Max(mMaxPlacementFloorAngle, Level)));
}

void AQPBuildableHologram::CheckValidFloor()
{
	constexpr float Radius = 5.f;
	/** Maximum height of the preview above the snapped building's location, in cm. For a pillar, it is 200. */
	constexpr double HighestStep = 201.;
	const FVector location = GetActorLocation();
	const bool isCarried =
		mSnappedBuilding && FMath::Abs(location.Z - GetBounds(*mSnappedBuilding).GetClosestPointTo(location).Z) <= HighestStep;
	if (isCarried || !mNeedsValidFloor)
	{
		return;
	}
	FHitResult floor;
	GetWorld()->SweepSingleByChannel(floor, location + FVector(0, 0, 50), location - FVector(0, 0, 150), FQuat::Identity,
		BuildGunChannel, FCollisionShape::MakeSphere(Radius), FCollisionQueryParams::DefaultQueryParam, IgnoreBlueprintBoxes());
	if (floor.bStartPenetrating || floor.Normal.Z <= GetMinPlacementFloorZ())
	{
		AddConstructDisqualifier(UQPCDInvalidFloor::StaticClass());
	}
}

/** Returns true if the location is below a landscape. Landscapes have no volume, so nothing overlaps them there. */
static bool IsBelowLandscape(const UWorld& world, const FVector& location)
{
	constexpr double HighestLandscape = 100000.;
	TArray<FHitResult> hits;
	world.LineTraceMultiByObjectType(hits, location, location + FVector(0, 0, HighestLandscape),
		FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllStaticObjects));
	return hits.ContainsByPredicate(
		[](const FHitResult& hit) { return hit.GetActor() && hit.GetActor()->IsA<ALandscapeProxy>(); });
}

bool AQPBuildableHologram::IsBuried(const FVector& from, const FVector& to, const FVector& toEdge) const
{
	constexpr float Tolerance = 1.f;
	for (const double side : {0., -0.9, 0.9})
	{
		for (const double share : {0.1, 0.3, 0.5, 0.7, 0.9})
		{
			const FVector location = FMath::Lerp(from, to, share) + toEdge * side;
			if (!IsBelowLandscape(*GetWorld(), location) &&
				!GetWorld()->OverlapBlockingTestByChannel(location, FQuat::Identity, BuildGunChannel,
					FCollisionShape::MakeSphere(Tolerance), FCollisionQueryParams::DefaultQueryParam, IgnoreBlueprintBoxes()))
			{
				return false;
			}
		}
	}
	return true;
}

void AQPBuildableHologram::CheckBlueprintCommingling()
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (!blueprints || !IsValid(mSnappedBuilding.Get()) || mSnappedBuilding->IsA<AQPBuildableBlueprintDesigner>())
	{
		return;
	}
	if (blueprints->IsLocationInsideABlueprintDesigner(GetActorLocation()) !=
		blueprints->IsLocationInsideABlueprintDesigner(mSnappedBuilding->GetActorLocation()))
	{
		AddConstructDisqualifier(UQPCDDesignerWorldCommingling::StaticClass());
	}
}
