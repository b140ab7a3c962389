#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPAttachmentPoint.h"
#include "CollisionShape.h"
#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildableCornerWall.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildablePillar.h"
#include "Decor/QPBuildableStair.h"
#include "Decor/QPBuildableWalkway.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPHologramHelpers.h"
#include "Holograms/Structures/QPFoundationHologram.h"
#include "Math/RotationMatrix.h"

// Placement of foundations beside, above and below each kind of building

/** Returns true if the angle between the two lines is less than about 45 degrees. Opposite directions count as the same line. */
static bool AreAligned(const FVector& a, const FVector& b)
{
	constexpr double Aligned = 0.7;
	return FMath::Abs(a | b) > Aligned;
}

double AQPFoundationHologram::GetExtentAlong(const FRotator& rotation, const FVector& direction) const
{
	return AreAligned(rotation.Vector(), direction) ? mDepth : mWidth;
}

double AQPFoundationHologram::GetExtentAcross(const FRotator& rotation, const FVector& direction) const
{
	return AreAligned(rotation.Vector(), direction) ? mWidth : mDepth;
}

double AQPFoundationHologram::GetSlopeRise(const FPlace& place) const
{
	constexpr double Backwards = -0.7;
	return mElevation > UE_KINDA_SMALL_NUMBER && (place.Direction | place.Rotation.Vector()) < Backwards ? mElevation : 0.;
}

bool AQPFoundationHologram::CanSnapVertically(const AQPBuildableFoundation* foundation, float direction) const
{
	return direction > UE_KINDA_SMALL_NUMBER ? !foundation->mDisableSnapOn.Top && !mDisableSnapOn.Bottom
											 : !foundation->mDisableSnapOn.Bottom && !mDisableSnapOn.Top;
}

bool AQPFoundationHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (mBuildStep != EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation)
	{
		return false;
	}
	mBlockedZoopDirections = mDefaultBlockedZoopDirections;
	Unsnap();
	mIsVerticallySnapped = false;

	AActor* const actor = hitResult.GetActor();
	FPlace place;
	if (AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(actor))
	{
		place = SnapToFoundation(foundation, hitResult, false);
	}
	else if (AQPBuildableWall* const wall = Cast<AQPBuildableWall>(actor))
	{
		place = SnapToAimedWall(wall, hitResult);
	}
	else if (AQPBuildableWalkway* const walkway = Cast<AQPBuildableWalkway>(actor))
	{
		place = SnapToWalkway(walkway, hitResult);
	}
	else if (actor && (actor->IsA<AQPBuildableBeam>() || actor->IsA<AQPBuildablePillar>()))
	{
		place = SnapToNearestPoint(CastChecked<AQPBuildable>(actor), hitResult);
	}
	else if (AQPBuildableStair* const stair = Cast<AQPBuildableStair>(actor))
	{
		place = SnapToStair(stair, hitResult);
	}
	else if (AQPBuildableCornerWall* const cornerWall = Cast<AQPBuildableCornerWall>(actor))
	{
		place = SnapToCornerWall(cornerWall, hitResult);
	}
	else if (AQPBuildableBlueprintDesigner* const designer = Cast<AQPBuildableBlueprintDesigner>(actor))
	{
		place = SnapToDesigner(designer, hitResult);
	}
	else if (AQPBuildableFoundation* const nearby = FindNearbyFoundation(hitResult.Location))
	{
		place = SnapToFoundation(nearby, hitResult, true);
	}
	if (!mSnappedBuilding)
	{
		return Super::TrySnapToActor(hitResult);
	}
	SetActorLocationAndRotation(place.Location, place.Rotation);
	BlockZoopDirectionsBasedOnSnapDirection(place.Direction);
	return true;
}

// Snapping to other foundations

AQPBuildableFoundation* AQPFoundationHologram::FindNearbyFoundation(const FVector& location) const
{
	constexpr double Search = 0.6;
	constexpr double Reach = 1.2;
	const float size = FMath::Max(mDepth, mWidth);
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByObjectType(overlaps, location, FQuat::Identity,
		FCollisionObjectQueryParams::DefaultObjectQueryParam, FCollisionShape::MakeSphere(float(Search * size)));
	AQPBuildableFoundation* nearest = nullptr;
	double best = FMath::Square(Reach * size);
	for (const FOverlapResult& overlap : overlaps)
	{
		AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(FindActorOf(overlap));
		const double distance = foundation ? FVector::DistSquared(foundation->GetActorLocation(), location) : best;
		if (distance < best)
		{
			nearest = foundation;
			best = distance;
		}
	}
	return nearest;
}

AQPFoundationHologram::FPlace AQPFoundationHologram::SnapToFoundation(
	AQPBuildableFoundation* foundation, const FHitResult& hitResult, bool isNearby)
{
	mSnappedBuilding = foundation;
	const FVector location = foundation->GetActorLocation();
	const double upwards = hitResult.Location.Z >= location.Z ? 1. : -1.;
	const FVector edge =
		GetFloorEdgeDirection(location, foundation->GetActorRotation(), hitResult.Location, foundation->mDisableSnapOn);
	// Has to be set before SnapAbove or SnapBeside rotates the preview, because GetRotationStep uses this member.
	mIsVerticallySnapped = !isNearby && CanSnapVertically(foundation, float(upwards)) && AimsAbove(foundation, hitResult, edge);
	return mIsVerticallySnapped ? SnapAbove(foundation, hitResult, upwards) : SnapBeside(foundation, hitResult, edge, isNearby);
}

bool AQPFoundationHologram::AimsAbove(
	const AQPBuildableFoundation* foundation, const FHitResult& hitResult, const FVector& edge) const
{
	const FVector toHit = hitResult.Location - foundation->GetActorLocation();
	if (AreAligned(hitResult.Normal, FVector::UpVector))
	{
		const float size = AreAligned(foundation->GetActorForwardVector(), edge) ? foundation->mDepth : foundation->mWidth;
		return mSnapToGuideLines || FMath::Abs(toHit | edge) < size * 0.25;
	}
	return !mSnapToGuideLines && FMath::Abs(toHit.Z) >= mSnapVerticalHitZoneRatio * foundation->mHeight;
}

AQPFoundationHologram::FPlace AQPFoundationHologram::SnapAbove(
	const AQPBuildableFoundation* foundation, const FHitResult& hitResult, double upwards) const
{
	constexpr double Metre = 100.;
	constexpr double SameSize = 1.;
	const FQuat below = foundation->GetActorQuat();
	const FVector hit = below.UnrotateVector(hitResult.Location - foundation->GetActorLocation());
	const FVector halfBelow(foundation->mDepth * 0.5, foundation->mWidth * 0.5, 0);

	FPlace place;
	place.Direction = FVector(0, 0, upwards);
	place.Rotation = TurnWithPlayer(foundation->GetActorRotation());
	// Half of the preview's size along the axes of the other foundation
	FVector half = FVector::ZeroVector;
	for (const double side : {1., -1.})
	{
		const FVector corner = below.UnrotateVector(place.Rotation.RotateVector(FVector(side * mDepth * 0.5, mWidth * 0.5, 0)));
		half = half.ComponentMax(corner.GetAbs());
	}
	FVector local = FVector::ZeroVector;
	for (int32 axis = 0; axis < 2; ++axis)
	{
		const bool fitsExactly = FMath::Abs(half[axis] - halfBelow[axis]) <= SameSize && !mSnapToGuideLines;
		local[axis] = fitsExactly ? 0. : FMath::GridSnap(hit[axis], Metre);
	}
	if (!AreAligned(hitResult.Normal, FVector::UpVector))
	{
		// The player aims at a side of the other foundation. Moves the preview inwards, so that it does not stick out there.
		const int32 axis = halfBelow.X - FMath::Abs(hit.X) < halfBelow.Y - FMath::Abs(hit.Y) ? 0 : 1;
		local[axis] = hit[axis] > 0 ? FMath::Min(local[axis], halfBelow[axis] - half[axis])
									: FMath::Max(local[axis], half[axis] - halfBelow[axis]);
	}
	place.Location = foundation->GetActorLocation() + below.RotateVector(local) +
					 FVector(0, 0, upwards * (mHeight + foundation->mHeight) * 0.5);
	return place;
}

AQPFoundationHologram::FPlace AQPFoundationHologram::SnapBeside(
	const AQPBuildableFoundation* foundation, const FHitResult& hitResult, const FVector& edge, bool isNearby) const
{
	constexpr double SameWay = 0.7;
	const FVector location = foundation->GetActorLocation();
	const FVector forward = foundation->GetActorForwardVector();
	const bool isDepthAlongEdge = AreAligned(forward, edge);
	const float along = isDepthAlongEdge ? foundation->mDepth : foundation->mWidth;
	const float across = isDepthAlongEdge ? foundation->mWidth : foundation->mDepth;

	FPlace place;
	place.Direction = edge;
	place.Rotation = TurnWithPlayer(foundation->GetActorRotation());
	const float ownAcross = float(GetExtentAcross(place.Rotation, edge));
	place.Location = location + edge * (along + GetExtentAlong(place.Rotation, edge)) * 0.5 +
					 GetFloorEdgeOffset(location, foundation->GetActorRotation(), FMath::Max(across, ownAcross),
						 hitResult.Location, FMath::Min(across, ownAcross), foundation->mDisableSnapOn);
	if (isNearby || hitResult.Location.Z > location.Z)
	{
		// Places the tops of both foundations at the same height.
		place.Location.Z += (foundation->mHeight - mHeight) * 0.5 + GetSlopeRise(place);
		return place;
	}
	place.Location.Z += (mHeight - foundation->mHeight) * 0.5;
	if (foundation->mElevation > UE_KINDA_SMALL_NUMBER && (forward | edge) > SameWay)
	{
		// The player aims at the lower end of a ramp. Places the top of the new foundation there.
		place.Location.Z += GetSlopeRise(place) - mHeight;
	}
	return place;
}

// Snapping to walls

AQPFoundationHologram::FPlace AQPFoundationHologram::SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult)
{
	mSnappedBuilding = wall;
	const FTransform& at = wall->GetActorTransform();
	const FVector forward = wall->GetActorForwardVector();
	const FVector toHit = hitResult.Location - at.GetLocation();
	const bool leans = !FMath::IsNearlyZero(wall->mAngularDepth);
	const FVector aim = at.InverseTransformVector(hitResult.TraceEnd - hitResult.TraceStart);

	FPlace place;
	place.Direction = forward * (leans ? FMath::Sign(at.InverseTransformPosition(hitResult.Location).X) : -FMath::Sign(aim.X));
	place.Rotation = TurnWithPlayer(wall->GetActorRotation());
	const double ownAcross = GetExtentAcross(place.Rotation, place.Direction);
	const FVector along = place.Direction ^ FVector::UpVector;
	place.Location = at.GetLocation() + place.Direction * GetExtentAlong(place.Rotation, place.Direction) * 0.5 +
					 along * SlideAlongEdge(toHit | along, FMath::Max(double(wall->mWidth), ownAcross),
								 FMath::Min(double(wall->mWidth), ownAcross));

	FVector up;
	float height = 0;
	wall->CalculateLocalSnapOffset(up, height);
	up = at.GetRotation().RotateVector(up);
	if (FMath::Square(toHit | up) >= FMath::Square(height) * 0.5)
	{
		place.Location += up * height;
	}
	place.Location.Z += GetSlopeRise(place) - mHeight * 0.5;
	return place;
}

AQPFoundationHologram::FPlace AQPFoundationHologram::SnapToCornerWall(AQPBuildableCornerWall* wall, const FHitResult& hitResult)
{
	mSnappedBuilding = wall;
	const FVector hit = wall->GetActorQuat().UnrotateVector(hitResult.Location - wall->GetActorLocation());
	// A corner wall has two faces to which foundations can snap. An inverted corner wall has four.
	FVector local;
	if (wall->mIsInverted)
	{
		local = FMath::Abs(hit.X) < FMath::Abs(hit.Y) ? FVector(0, FMath::Sign(hit.Y), 0) : FVector(FMath::Sign(hit.X), 0, 0);
	}
	else
	{
		local = hit.X < hit.Y ? FVector::RightVector : FVector::ForwardVector;
	}
	FPlace place;
	place.Direction = wall->GetActorQuat().RotateVector(local);
	place.Rotation = FRotationMatrix::MakeFromZX(
		FVector::UpVector, wall->GetActorForwardVector().RotateAngleAxis(ApplyScrollRotationTo(0), FVector::UpVector))
						 .Rotator();
	const double ownAcross = GetExtentAcross(place.Rotation, place.Direction);
	const FVector along = place.Direction ^ FVector::UpVector;
	place.Location = wall->GetActorLocation() +
					 place.Direction * (GetExtentAlong(place.Rotation, place.Direction) + wall->mSize) * 0.5 +
					 along * SlideAlongEdge((hitResult.Location - wall->GetActorLocation()) | along,
								 FMath::Max(double(wall->mSize), ownAcross), FMath::Min(double(wall->mSize), ownAcross));
	place.Location.Z = wall->GetActorLocation().Z + wall->mHeight - mHeight * 0.5;
	return place;
}

// Snapping to walkways and stairs

AQPFoundationHologram::FPlace AQPFoundationHologram::SnapToWalkway(AQPBuildableWalkway* walkway, const FHitResult& hitResult)
{
	const FTransform& at = walkway->GetActorTransform();
	const FVector hit = at.InverseTransformPosition(hitResult.Location);
	const auto [side, outwards] = FQPHologramHelpers::FindClosestAxisDirection(hit.GetSafeNormal2D(), walkway->mDisableSnapOn);
	FPlace place;
	if (side == EFoundationSide::Invalid)
	{
		return place;
	}
	mSnappedBuilding = walkway;
	place.Direction = at.TransformVector(outwards);
	place.Rotation = TurnWithPlayer(walkway->GetActorRotation());
	const double ownAcross = GetExtentAcross(place.Rotation, place.Direction);
	const double ownAlong = GetExtentAlong(place.Rotation, place.Direction);
	const FVector along = outwards ^ FVector::UpVector;
	// The foundation slides in steps of half a walkway. While the aim moves along the whole walkway, it slides by its own width.
	const double step = ownAcross > 0 ? 0.5 * FMath::Square(walkway->mSize) / ownAcross : 0.;
	const double slide = step > 0 ? FMath::RoundToDouble((hit | along) / step) * walkway->mSize * 0.5 : 0.;
	place.Location =
		at.TransformPosition(outwards * (walkway->mSize + ownAlong) * 0.5 + along * slide - FVector(0, 0, mHeight * 0.5));
	if (walkway->mElevation > UE_KINDA_SMALL_NUMBER && side == EFoundationSide::FoundationFront)
	{
		place.Location.Z += walkway->mElevation;
	}
	place.Location.Z += GetSlopeRise(place);
	return place;
}

AQPFoundationHologram::FPlace AQPFoundationHologram::SnapToStair(AQPBuildableStair* stair, const FHitResult& hitResult)
{
	FFoundationSideSelectionFlags excluded;
	excluded.Top = excluded.Bottom = true;
	const FTransform& at = stair->GetActorTransform();
	const FVector hit = at.InverseTransformPosition(hitResult.Location);
	const auto [side, outwards] = FQPHologramHelpers::FindClosestAxisDirection(hit.GetSafeNormal2D(), excluded);
	FPlace place;
	if (side == EFoundationSide::Invalid)
	{
		return place;
	}
	mSnappedBuilding = stair;
	place.Direction = at.TransformVector(outwards);
	place.Rotation = TurnWithPlayer(stair->GetActorRotation());
	place.Location = at.GetLocation() + place.Direction * (GetExtentAlong(place.Rotation, place.Direction) + stair->mSize) * 0.5;
	place.Location.Z += (stair->mHeight - mHeight) * 0.5 + GetSlopeRise(place);
	if (side == EFoundationSide::FoundationRight)
	{
		place.Location.Z -= mHeight * 0.5;
	}
	return place;
}

// Snapping to beams and pillars

AQPFoundationHologram::FPlace AQPFoundationHologram::SnapToNearestPoint(AQPBuildable* building, const FHitResult& hitResult)
{
	constexpr double Upright = 0.9;
	mSnappedBuilding = building;
	const FTransform& at = building->GetActorTransform();
	const FVector hit = at.InverseTransformPosition(hitResult.Location);
	TArray<const FQPAttachmentPoint*> points;
	building->GetAttachmentPoints(points);
	const FQPAttachmentPoint* nearest = nullptr;
	float best = TNumericLimits<float>::Max();
	for (const FQPAttachmentPoint* const point : points)
	{
		const float distance = float(FVector::DistSquared(point->RelativeTransform.GetLocation(), hit));
		if (distance < best)
		{
			nearest = point;
			best = distance;
		}
	}
	FPlace place{GetActorLocation(), GetActorRotation(), FVector::ZeroVector};
	if (!nearest)
	{
		return place;
	}
	const FTransform point = nearest->RelativeTransform * at;
	place.Direction = point.GetUnitAxis(EAxis::X);
	place.Location = point.GetLocation() + FVector(0, 0, mHeight * 0.5 * place.Direction.Z);
	const FVector heading = FMath::Abs(place.Direction.Z) > Upright ? point.GetUnitAxis(EAxis::Z) : place.Direction;
	place.Rotation = TurnWithPlayer(FRotationMatrix::MakeFromZX(FVector::UpVector, heading).Rotator());
	return place;
}

AQPFoundationHologram::FPlace AQPFoundationHologram::SnapToDesigner(
	AQPBuildableBlueprintDesigner* designer, const FHitResult& hitResult)
{
	constexpr double Cell = 800.;
	mSnappedBuilding = designer;
	const FRotator turn(0, ApplyScrollRotationTo(0), 0);
	const FVector2D size(GetExtentAlong(turn, FVector::ForwardVector), GetExtentAcross(turn, FVector::ForwardVector));
	const FVector local = SnapToDesignerFloor(designer, hitResult.Location, Cell, size) + FVector(0, 0, mHeight * 0.5);
	const FQuat rotation = designer->GetActorQuat();
	return {designer->GetActorLocation() + rotation.RotateVector(local), (rotation * turn.Quaternion()).Rotator(),
		FVector::ZeroVector};
}
