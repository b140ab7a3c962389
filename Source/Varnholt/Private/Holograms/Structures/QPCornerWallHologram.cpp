#include "Holograms/Structures/QPCornerWallHologram.h"

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Decor/QPBuildableCornerWall.h"
#include "Decor/QPBuildableRamp.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/QPHologramHelpers.h"
#include "Math/RotationMatrix.h"

void AQPCornerWallHologram::BeginPlay()
{
	Super::BeginPlay();
	for (UClass* const hitClass : {AQPBuildableRamp::StaticClass(), AQPBuildableFoundation::StaticClass(),
			 AQPBuildableWall::StaticClass(), AQPBuildableCornerWall::StaticClass()})
	{
		AddValidHitClass(hitClass);
	}
	if (const AQPBuildableCornerWall* const wall = GetDefaultBuildable<AQPBuildableCornerWall>())
	{
		mCachedSize = wall->mSize;
		mCachedHeight = wall->mHeight;
	}
}

bool AQPCornerWallHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (mBuildStep != EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation)
	{
		return false;
	}
	Unsnap();
	const FPlace place = SnapToHit(*this, hitResult, &AQPCornerWallHologram::SnapToRamp, &AQPCornerWallHologram::SnapToFoundation,
		&AQPCornerWallHologram::SnapToAimedWall, &AQPCornerWallHologram::SnapToOtherCorner,
		&AQPCornerWallHologram::SnapToDesigner);
	if (mSnappedBuilding)
	{
		SetActorLocationAndRotation(place.Location, place.Rotation);
	}
	return mSnappedBuilding != nullptr;
}

FRotator AQPCornerWallHologram::TurnUpright(const FVector& heading) const
{
	return FRotationMatrix::MakeFromXZ(heading.RotateAngleAxis(ApplyScrollRotationTo(0), FVector::UpVector), FVector::UpVector)
		.Rotator();
}

AQPCornerWallHologram::FPlace AQPCornerWallHologram::SnapToRamp(AQPBuildableRamp* ramp, const FHitResult& hitResult)
{
	constexpr double FrontEnd = -0.45;
	mSnappedBuilding = ramp;
	const FQuat rotation = ramp->GetActorQuat();
	const FVector hit = rotation.UnrotateVector(hitResult.Location - ramp->GetActorLocation());
	const double half = ramp->mHeight * 0.5;
	const double cut = hit.X > FrontEnd * ramp->mDepth ? -half : 0.;
	const bool isUpper = (!ramp->mIsDoubleRamp && hit.X > 0) || hit.Z > cut;
	FVector local(0, 0, isUpper ? 0. : -ramp->mHeight);
	if (FMath::Abs(hit.X) < FMath::Abs(hit.Y))
	{
		local.Y = FMath::Sign(hit.Y) * (mCachedSize + ramp->mWidth) * 0.5;
		local.Z -= half;
	}
	else
	{
		local.X = FMath::Sign(hit.X) * (mCachedSize + ramp->mDepth) * 0.5;
		local.Z += hit.X < 0 ? half : -half;
	}
	return {ramp->GetActorLocation() + rotation.RotateVector(local), TurnUpright(ramp->GetActorForwardVector())};
}

AQPCornerWallHologram::FPlace AQPCornerWallHologram::SnapToFoundation(
	AQPBuildableFoundation* foundation, const FHitResult& hitResult)
{
	const auto [side, outwards] = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(foundation, hitResult.Normal));
	if (side == EFoundationSide::Invalid || foundation->mDisableSnapOn.GetValueForSide(side))
	{
		return {};
	}
	mSnappedBuilding = foundation;
	const FVector size(foundation->mDepth, foundation->mWidth, foundation->mHeight);
	FVector local = outwards * size * 0.5;
	if (side < EFoundationSide::FoundationTop)
	{
		// Places the corner wall beside the foundation, at the height of the foundation's lower edge.
		local += outwards * mCachedSize * 0.5 - FVector(0, 0, foundation->mHeight * 0.5);
	}
	else if (side == EFoundationSide::FoundationBottom)
	{
		local.Z -= mCachedHeight;
	}
	return {foundation->GetActorLocation() + foundation->GetActorQuat().RotateVector(local),
		TurnWithPlayer(foundation->GetActorRotation())};
}

AQPCornerWallHologram::FPlace AQPCornerWallHologram::SnapToDesigner(
	AQPBuildableBlueprintDesigner* designer, const FHitResult& hitResult)
{
	mSnappedBuilding = designer;
	const FVector local = SnapToDesignerFloor(designer, hitResult.Location, mCachedSize, FVector2D(mCachedSize, mCachedSize));
	const FQuat turn = FRotator(0, ApplyScrollRotationTo(0), 0).Quaternion();
	return {
		designer->GetActorLocation() + designer->GetActorQuat().RotateVector(local), (designer->GetActorQuat() * turn).Rotator()};
}

AQPCornerWallHologram::FPlace AQPCornerWallHologram::SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult)
{
	constexpr double TopQuarter = 0.75;
	mSnappedBuilding = wall;
	const FTransform& at = wall->GetActorTransform();
	const FVector hit = at.InverseTransformPosition(hitResult.Location);
	const FVector aim = at.GetRotation().UnrotateVector(hitResult.TraceEnd - hitResult.TraceStart);
	const FVector forward = wall->GetActorForwardVector();
	const FVector right = wall->GetActorRightVector();
	const bool isFromBehind = aim.X >= 0;
	FVector heading;
	FVector local;
	double rise = 0;
	if (FMath::IsNearlyZero(wall->mAngularDepth))
	{
		// Places the corner wall on the player's side, and one wall higher if the player aims at the upper half.
		const double away = isFromBehind ? 1. : -1.;
		heading = forward * away;
		local = FVector(-away * mCachedSize * 0.5, 0, 0);
		rise = hit.Z >= wall->mHeight * 0.5 ? wall->mHeight : 0.;
	}
	else if (hit.Z > TopQuarter * wall->mHeight)
	{
		heading = forward;
		local = FVector(mCachedSize * 0.5 + wall->mAngularDepth, 0, wall->mHeight);
	}
	else
	{
		const bool isRight = hit.Y >= 0;
		heading = isFromBehind ? (isRight ? right : -forward) : (isRight ? forward : -right);
		local = FVector(wall->mAngularDepth - mCachedSize * 0.5, FMath::Sign(hit.Y) * (mCachedSize + wall->mWidth) * 0.5, 0);
	}
	return {at.TransformPosition(local) + FVector(0, 0, rise), TurnWithPlayer(heading.Rotation())};
}

AQPCornerWallHologram::FPlace AQPCornerWallHologram::SnapToOtherCorner(AQPBuildableCornerWall* wall, const FHitResult& hitResult)
{
	mSnappedBuilding = wall;
	const FVector hit = wall->GetActorQuat().UnrotateVector(hitResult.Location - wall->GetActorLocation());
	const double distance = (wall->mSize + mCachedSize) * 0.5;
	const FVector forward = wall->GetActorForwardVector();
	const FVector right = wall->GetActorRightVector();
	const bool goesRight = hit.X < hit.Y;
	return {wall->GetActorLocation() + (goesRight ? right : forward) * distance, TurnUpright(goesRight ? forward : right)};
}
