#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Decor/QPBuildableCornerWall.h"
#include "Decor/QPBuildablePillar.h"
#include "Decor/QPBuildableRamp.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/QPHologramHelpers.h"
#include "Holograms/Structures/QPWallHologram.h"
#include "Math/RotationMatrix.h"

// Placement of walls at each kind of building. The location of a wall is the middle of its foot.

FVector AQPWallHologram::TurnByPlayer(const FVector& direction, const FVector& axis) const
{
	return direction.RotateAngleAxis(ApplyScrollRotationTo(0), axis);
}

bool AQPWallHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (mBuildStep != EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation)
	{
		mIsSnapped = false;
		return false;
	}
	mBlockedZoopDirections = mDefaultBlockedZoopDirections;
	Unsnap();
	mIsSnapped = true;

	const FPlace place = SnapToHit(*this, hitResult, &AQPWallHologram::SnapToRamp, &AQPWallHologram::SnapToFoundation,
		&AQPWallHologram::SnapToDesigner, &AQPWallHologram::SnapBelowPillar, &AQPWallHologram::SnapToOtherWall,
		&AQPWallHologram::SnapToCornerWall);
	SelectVariant(FindVariantForElevation(place.Elevation));
	mIsSnapped = mSnappedBuilding != nullptr;
	if (mIsSnapped)
	{
		SetActorLocationAndRotation(place.Location, place.Rotation.Rotator());
		BlockZoopDirectionsBasedOnSnapDirection(place.Direction);
	}
	return mIsSnapped;
}

AQPWallHologram::FPlace AQPWallHologram::ApplyFoundationFloorSnapping(
	const AActor* floor, const FHitResult& hitResult, const FVector& floorSize, const FVector& cellSize) const
{
	constexpr double Cell = 800.;
	constexpr double Inside = 0.001;
	const FTransform& at = floor->GetActorTransform();
	const FVector hit = at.InverseTransformPosition(hitResult.Location);
	// Calculates the center of the targeted cell. `shift` is half a cell if the floor has an even number of cells.
	FVector cell = FVector::ZeroVector;
	for (int32 axis = 0; axis < 2; ++axis)
	{
		const double limit = floorSize[axis] * 0.5 - Inside;
		const double shift = FMath::FloorToInt(floorSize[axis] / Cell - 0.5) % 2 * Cell * 0.5;
		cell[axis] = FMath::GridSnap(FMath::Clamp(hit[axis], -limit, limit) + shift, Cell) - shift;
	}
	// `outwards` points from the cell's center to the edge nearest to the hit. `edge` is the length of this edge.
	const FVector fromMiddle = hit - cell;
	const FVector outwards = FMath::Abs(fromMiddle.X) < FMath::Abs(fromMiddle.Y) ? FVector(0, fromMiddle.Y >= 0 ? 1 : -1, 0)
																				 : FVector(fromMiddle.X >= 0 ? 1 : -1, 0, 0);
	const float edge = float((FVector::UpVector ^ outwards).GetAbs() | cellSize);

	FPlace place;
	place.Location = at.TransformPosition(cell + outwards * (outwards.GetAbs() | cellSize) * 0.5) +
					 GetFloorEdgeOffset(at.TransformPosition(cell), floor->GetActorRotation(), FMath::Max(edge, mCachedWidth),
						 hitResult.Location, FMath::Min(edge, mCachedWidth));
	place.Rotation =
		at.GetRotation() * FRotationMatrix::MakeFromZX(FVector::UpVector, TurnByPlayer(outwards, FVector::UpVector)).ToQuat();
	return place;
}

AQPWallHologram::FPlace AQPWallHologram::SnapToFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult)
{
	constexpr double Cell = 800.;
	mSnappedBuilding = foundation;
	const FVector size(foundation->mDepth, foundation->mWidth, foundation->mHeight);
	FPlace place = ApplyFoundationFloorSnapping(foundation, hitResult, size, size.ComponentMin(FVector(Cell)));
	place.Location.Z += foundation->mHeight * 0.5;
	if (hitResult.Location.Z < foundation->GetActorLocation().Z)
	{
		place.Location -= place.Rotation.RotateVector(mLocalSnapOffset);
	}
	return place;
}

AQPWallHologram::FPlace AQPWallHologram::SnapToDesigner(AQPBuildableBlueprintDesigner* designer, const FHitResult& hitResult)
{
	constexpr double Cell = 800.;
	mSnappedBuilding = designer;
	const FVector size = designer->GetBlueprintDesignerSize();
	FPlace place = ApplyFoundationFloorSnapping(designer, hitResult, FVector(size.X, size.Y, 0), FVector(Cell, Cell, 0));
	place.Location.Z += designer->GetFloorHeight();
	return place;
}

AQPWallHologram::FPlace AQPWallHologram::SnapToRamp(AQPBuildableRamp* ramp, const FHitResult& hitResult)
{
	mSnappedBuilding = ramp;
	const FTransform& at = ramp->GetActorTransform();
	const FVector up = ramp->GetActorUpVector();
	const FVector hit = at.InverseTransformPosition(hitResult.Location);
	const bool isAtEnd = FMath::Abs(hit.Y) <= FMath::Abs(hit.X);
	const bool isLevel = mCachedElevation <= 1.f;
	FVector local(0, 0, -ramp->mHeight * 0.5);
	FVector heading = ramp->GetActorForwardVector();

	FPlace place;
	place.Direction = up;
	if (isAtEnd)
	{
		local.X = FMath::Sign(hit.X) * ramp->mDepth * 0.5;
		local.Z += hit.X < 0 ? ramp->mElevation : 0.f;
	}
	else if (!FMath::IsNearlyZero(mCachedAngularDepth))
	{
		heading = -heading;
		local.X = ramp->mDepth * 0.5;
		local.Y = FMath::Sign(hit.Y) * (ramp->mWidth + mCachedWidth) * 0.5;
	}
	else
	{
		heading = ramp->GetActorRightVector();
		local.Y = FMath::Sign(hit.Y) * ramp->mWidth * 0.5;
		place.Elevation = ramp->mElevation;
	}
	place.Location = at.TransformPosition(local) + GetFloorEdgeOffset(at.GetLocation(), ramp->GetActorRotation(),
													   isAtEnd ? ramp->mWidth : ramp->mDepth, hitResult.Location, mCachedWidth);
	place.Rotation = FRotationMatrix::MakeFromZX(up, isLevel ? TurnByPlayer(heading, up) : heading).ToQuat();
	return place;
}

AQPWallHologram::FPlace AQPWallHologram::SnapBelowPillar(AQPBuildablePillar* pillar, const FHitResult& hitResult)
{
	constexpr double Upright = 0.99;
	constexpr double LowerEnd = -0.4;
	const double upwards = pillar->GetActorUpVector().Z;
	const FVector hit = pillar->GetActorQuat().UnrotateVector(hitResult.Location - pillar->GetActorLocation());
	FPlace place;
	if (!pillar->mIsSupport || FMath::Abs(upwards) < Upright || hit.Z > LowerEnd * pillar->mSize.Z)
	{
		return place;
	}
	mSnappedBuilding = pillar;
	const FVector edge = GetFloorEdgeDirection(pillar->GetActorLocation(), pillar->GetActorRotation(), hitResult.Location);
	place.Location = pillar->GetActorLocation() + edge * pillar->mSize * 0.5;
	place.Location.Z -= FMath::Sign(upwards) * pillar->mSize.Z * 0.5;
	if (upwards > 0)
	{
		place.Location -= mLocalSnapOffset;
	}
	place.Rotation = FRotationMatrix::MakeFromZX(FVector::UpVector, edge).ToQuat();
	return place;
}

AQPWallHologram::FPlace AQPWallHologram::SnapToOtherWall(AQPBuildableWall* wall, const FHitResult& hitResult)
{
	constexpr double Metre = 100.;
	mSnappedBuilding = wall;
	const FTransform& at = wall->GetActorTransform();
	const FVector up = at.GetUnitAxis(EAxis::Z);
	const FVector right = at.GetUnitAxis(EAxis::Y);
	const FVector toHit = hitResult.Location - at.GetLocation();

	FPlace place;
	place.Rotation = FRotationMatrix::MakeFromZX(up, TurnByPlayer(at.GetUnitAxis(EAxis::X), up)).ToQuat();
	const double sideways = toHit | right;
	if (wall->mElevation > 1.f || FMath::Abs(sideways) > wall->mWidth * (0.5f - mSideSnapFraction))
	{
		place.Direction = sideways >= 0 ? right : -right;
		place.Location = at.GetLocation() + place.Direction * (mCachedWidth + wall->mWidth) * 0.5;
		place.Location += up * (sideways >= 0 ? wall->mElevation : 0.f);
		return place;
	}
	FVector leaning;
	float height = 0;
	wall->CalculateLocalSnapOffset(leaning, height);
	leaning = at.TransformVector(leaning);
	const bool isUpperHalf = FMath::Square(toHit | leaning) > FMath::Square(height * 0.5);
	place.Direction = isUpperHalf ? up : -up;
	place.Location =
		isUpperHalf ? at.GetLocation() + leaning * height : at.GetLocation() - place.Rotation.RotateVector(mLocalSnapOffset);
	if (wall->mWidth > mCachedWidth)
	{
		const double along = FMath::GridSnap(at.InverseTransformPosition(hitResult.Location).Y, Metre);
		place.Location += at.TransformVector(FVector(0, along, 0));
	}
	return place;
}

AQPWallHologram::FPlace AQPWallHologram::SnapToCornerWall(AQPBuildableCornerWall* wall, const FHitResult& hitResult)
{
	mSnappedBuilding = wall;
	const FQuat rotation = wall->GetActorQuat();
	const FVector hit = rotation.UnrotateVector(hitResult.Location - wall->GetActorLocation());
	// Attaches the new wall to one end of the nearer side of `wall`. For leaning walls, mIsInverted decides which end.
	const int32 out = hit.X < hit.Y ? 1 : 0;
	const int32 along = 1 - out;
	const bool leans = !FMath::IsNearlyZero(mCachedAngularDepth);
	FVector local = FVector::ZeroVector;
	local[out] = (wall->mSize + mCachedWidth) * 0.5;
	local[along] = wall->mSize * 0.5 * (leans ? (wall->mIsInverted ? 1. : -1.) : FMath::Sign(hit[along]));

	FPlace place;
	place.Direction = out == 1 ? wall->GetActorRightVector() : wall->GetActorForwardVector();
	place.Location = wall->GetActorLocation() + rotation.RotateVector(local);
	const FVector heading = out == 1 ? wall->GetActorForwardVector() : wall->GetActorRightVector();
	place.Rotation = FRotationMatrix::MakeFromXZ(TurnByPlayer(heading, FVector::UpVector), FVector::UpVector).ToQuat();
	return place;
}
