#include "Holograms/Structures/QPWalkwayHologram.h"

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Decor/QPBuildableRamp.h"
#include "Decor/QPBuildableWalkway.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/QPConstructDisqualifiers.h"

AQPWalkwayHologram::AQPWalkwayHologram()
{
	mPlacementRequirements = EFactoryBuildingPlacementRequirements::FBPR_MustSnap;
	mAllowEdgePlacementInDesignerEvenOnIntersect = true;
}

void AQPWalkwayHologram::BeginPlay()
{
	if (const AQPBuildableWalkway* const walkway = GetDefaultBuildable<AQPBuildableWalkway>())
	{
		mCachedSize = walkway->mSize;
		mCachedElevation = walkway->mElevation;
	}
	Super::BeginPlay();
	for (UClass* const hitClass : {AQPBuildableFoundation::StaticClass(), AQPBuildableRamp::StaticClass(),
			 AQPBuildableWalkway::StaticClass(), AQPBuildableWall::StaticClass()})
	{
		AddValidHitClass(hitClass);
	}
}

// Building several walkways in a row

FVector AQPWalkwayHologram::GetZoopStep(int32 axis) const
{
	return axis == 0 ? FVector(mCachedSize, 0, mCachedElevation) : axis == 1 ? FVector(0, mCachedSize, 0) : FVector::ZeroVector;
}

void AQPWalkwayHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	if (mBuildStep != EFactoryBuildingHologramBuildStep::FBHBS_Zoop)
	{
		Super::SetHologramLocationAndRotation(hitResult);
		return;
	}
	const FVector upTheSlope = FVector(mCachedSize, 0, mCachedElevation).GetSafeNormal();
	FVector aim;
	if (!FindAimOnPlane(hitResult, GetActorLocation(), GetActorQuat().RotateVector(upTheSlope ^ FVector::RightVector), aim))
	{
		return;
	}
	const FVector local = GetActorQuat().UnrotateVector(aim - GetActorLocation());
	FIntVector zoop(CountCopies(local.X, mCachedSize), CountCopies(local.Y, mCachedSize), 0);
	ApplyMaxZoopClamp(zoop);
	if (mOnlyAllowLineZoop)
	{
		(FMath::Abs(zoop.X) > FMath::Abs(zoop.Y) ? zoop.Y : zoop.X) = 0;
	}
	SetZoopAmount(zoop);
}

// Snapping

bool AQPWalkwayHologram::TrySnapToActor(const FHitResult& hitResult)
{
	constexpr double SameWay = 0.7;
	if (mBuildStep != EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation)
	{
		return false;
	}
	mBlockedZoopDirections = mDefaultBlockedZoopDirections;
	Unsnap();
	AActor* const actor = hitResult.GetActor();
	FPlace place;
	if (const AQPBuildableRamp* const ramp = Cast<AQPBuildableRamp>(actor))
	{
		place = SnapToRamp(ramp, hitResult);
	}
	else if (const AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(actor))
	{
		place = SnapToFoundation(foundation, hitResult);
	}
	else if (const AQPBuildableWall* const wall = Cast<AQPBuildableWall>(actor))
	{
		place = SnapToAimedWall(wall, hitResult);
	}
	else if (const AQPBuildableBlueprintDesigner* const designer = Cast<AQPBuildableBlueprintDesigner>(actor))
	{
		place = SnapToDesigner(designer, hitResult);
	}
	else
	{
		return Super::TrySnapToActor(hitResult);
	}
	mSnappedBuilding = CastChecked<AQPBuildable>(actor);
	const FRotator rotation = TurnWithPlayer(actor->GetActorRotation());
	if (mCachedElevation > UE_KINDA_SMALL_NUMBER && (place.Direction | rotation.Vector()) < SameWay)
	{
		// `place` is where the upper end meets the building, but the walkway's location is its lower end.
		place.Location.Z -= mCachedElevation;
	}
	SetActorLocationAndRotation(place.Location, rotation);
	BlockZoopDirectionsBasedOnSnapDirection(place.Direction);
	return true;
}

void AQPWalkwayHologram::CheckValidPlacement()
{
	/** Half the thickness of a walkway, in cm */
	constexpr double HalfHeight = 5.;
	Super::CheckValidPlacement();
	const FVector lowerEnd = GetActorLocation() - GetActorForwardVector() * mCachedSize * 0.5;
	const FVector upperEnd = lowerEnd + GetActorTransform().TransformVector(GetZoopStep(0));
	// A walkway that lies on the ground is visible from above, and one that hangs under a floor from below.
	if (IsBuried(lowerEnd, upperEnd, GetActorRightVector() * mCachedSize * 0.5) &&
		IsBuried(lowerEnd, upperEnd, GetActorUpVector() * HalfHeight))
	{
		AddConstructDisqualifier(UQPCDInvalidFloor::StaticClass());
	}
}

FVector AQPWalkwayHologram::GoOffEdge(const FVector& hit, const FVector& outwards, double halfSize) const
{
	const double half = mCachedSize * 0.5;
	const FVector along = outwards ^ FVector::UpVector;
	return along * FMath::GridSnap(hit | along, half) + outwards * (halfSize + half);
}

AQPWalkwayHologram::FPlace AQPWalkwayHologram::SnapToRamp(const AQPBuildableRamp* ramp, const FHitResult& hitResult) const
{
	const FQuat rotation = ramp->GetActorQuat();
	const FVector hit = rotation.UnrotateVector(hitResult.Location - ramp->GetActorLocation());
	const FVector outwards(hit.X >= 0 ? 1 : -1, 0, 0);
	FVector local = GoOffEdge(hit, outwards, ramp->mDepth * 0.5);
	local.Z += hitResult.Location.Z > ramp->GetActorLocation().Z ? ramp->mHeight * 0.5 : -ramp->mHeight * 0.5;
	return {ramp->GetActorLocation() + rotation.RotateVector(local), rotation.RotateVector(outwards)};
}

AQPWalkwayHologram::FPlace AQPWalkwayHologram::SnapToFoundation(
	const AQPBuildableFoundation* foundation, const FHitResult& hitResult) const
{
	const FQuat rotation = foundation->GetActorQuat();
	const FVector hit = rotation.UnrotateVector(hitResult.Location - foundation->GetActorLocation());
	const double halfDepth = foundation->mDepth * 0.5;
	const double halfWidth = foundation->mWidth * 0.5;
	const bool isAtSide = halfDepth - FMath::Abs(hit.X) >= halfWidth - FMath::Abs(hit.Y);
	const FVector outwards = isAtSide ? FVector(0, hit.Y >= 0 ? 1 : -1, 0) : FVector(hit.X >= 0 ? 1 : -1, 0, 0);
	FPlace place{
		foundation->GetActorLocation() + rotation.RotateVector(GoOffEdge(hit, outwards, isAtSide ? halfWidth : halfDepth)),
		rotation.RotateVector(outwards)};
	place.Location.Z +=
		hitResult.Location.Z > foundation->GetActorLocation().Z ? foundation->mHeight * 0.5 : -foundation->mHeight * 0.5;
	return place;
}

AQPWalkwayHologram::FPlace AQPWalkwayHologram::SnapToAimedWall(const AQPBuildableWall* wall, const FHitResult& hitResult) const
{
	const double half = mCachedSize * 0.5;
	const FTransform& at = wall->GetActorTransform();
	const FVector hit = at.InverseTransformPosition(hitResult.Location);
	const FVector forward = wall->GetActorForwardVector();
	FPlace place;
	FVector foot = at.TransformPosition(FVector(0, FMath::GridSnap(hit.Y, half), 0));
	if (FMath::IsNearlyZero(wall->mAngularDepth))
	{
		place.Direction = GetWallEdgeDirection(wall, hitResult.TraceStart);
		foot.Z += hitResult.Location.Z > at.GetLocation().Z + wall->mHeight * 0.5 ? wall->mHeight : 0.f;
	}
	else
	{
		const double middle = wall->mAngularDepth * 0.5;
		place.Direction = forward * FMath::Sign(hit.X - middle);
		if (hit.X > middle)
		{
			foot += forward * wall->mAngularDepth + FVector(0, 0, wall->mHeight);
		}
	}
	place.Location = foot + place.Direction * half;
	return place;
}

AQPWalkwayHologram::FPlace AQPWalkwayHologram::SnapToDesigner(
	const AQPBuildableBlueprintDesigner* designer, const FHitResult& hitResult) const
{
	const FVector local = SnapToDesignerFloor(designer, hitResult.Location, mCachedSize, FVector2D(mCachedSize, mCachedSize)) +
						  FVector(0, 0, mCachedElevation);
	return {designer->GetActorLocation() + designer->GetActorQuat().RotateVector(local), FVector::ZeroVector};
}
