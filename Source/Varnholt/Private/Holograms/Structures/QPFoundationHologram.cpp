#include "Holograms/Structures/QPFoundationHologram.h"

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildableCornerWall.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildablePillar.h"
#include "Decor/QPBuildableStair.h"
#include "Decor/QPBuildableWalkway.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPHologramHelpers.h"
#include "Math/Plane.h"

AQPFoundationHologram::AQPFoundationHologram()
{
	mMaxPlacementFloorAngle = 85.f;
	mAllowEdgePlacementInDesignerEvenOnIntersect = true;
}

void AQPFoundationHologram::BeginPlay()
{
	// Has to be done before Super::BeginPlay, which uses these sizes.
	if (const AQPBuildableFoundation* const foundation = GetDefaultBuildable<AQPBuildableFoundation>())
	{
		mWidth = foundation->mWidth;
		mDepth = foundation->mDepth;
		mHeight = foundation->mHeight;
		mElevation = foundation->mElevation;
		mIsFrame = foundation->mIsFrame;
		mDisableSnapOn = foundation->mDisableSnapOn;
	}
	Super::BeginPlay();
	for (UClass* const hitClass :
		{AQPBuildableFoundation::StaticClass(), AQPBuildableWall::StaticClass(), AQPBuildableWalkway::StaticClass(),
			AQPBuildableBeam::StaticClass(), AQPBuildablePillar::StaticClass(), AQPBuildableStair::StaticClass(),
			AQPBuildableCornerWall::StaticClass(), AQPBuildableBlueprintDesigner::StaticClass()})
	{
		AddValidHitClass(hitClass);
	}
}

void AQPFoundationHologram::GetSupportedBuildModes_Implementation(
	TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const
{
	Super::GetSupportedBuildModes_Implementation(out_buildmodes);
	if (mBuildModeVerticalZoop && !mDisableSnapOn.Top && !mDisableSnapOn.Bottom)
	{
		out_buildmodes.AddUnique(mBuildModeVerticalZoop);
	}
}

int32 AQPFoundationHologram::GetRotationStep() const
{
	const int32 onBuildings = mUseGradualFoundationRotations ? 45 : 90;
	if (mSnapToGuideLines)
	{
		return !mSnappedBuilding ? 90 : mIsVerticallySnapped ? mFineTuneRotationStep : onBuildings;
	}
	if (mIsSnappedToClearanceBox || mGuidelineSnapResult.mDidSnap)
	{
		return 90;
	}
	return mSnappedBuilding ? onBuildings : 0;
}

void AQPFoundationHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	constexpr double Cell = 800.;
	constexpr double Metre = 100.;
	if (mBuildStep == EFactoryBuildingHologramBuildStep::FBHBS_Zoop)
	{
		SetZoopFromHitresult(hitResult);
		return;
	}
	Super::SetHologramLocationAndRotation(hitResult);
	if (mSnapToGuideLines)
	{
		// Foundations up to 2 m thick have their top at a whole meter. Thicker foundations have their middle there.
		const FVector location = GetActorLocation();
		const double rise = FMath::Max(0., Metre - mHeight * 0.5);
		SetActorLocation(FVector(
			FMath::GridSnap(location.X, Cell), FMath::GridSnap(location.Y, Cell), FMath::GridSnap(location.Z, Metre) + rise));
	}
}

bool AQPFoundationHologram::IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const
{
	constexpr double SameDirection = 0.99;
	const AQPBuildableFoundation* const other = Cast<AQPBuildableFoundation>(actor);
	if (!other || !Super::IsHologramIdenticalToActor(actor, hologramLocationOffset) || other->mIsFrame != mIsFrame ||
		!FMath::IsNearlyEqual(other->mWidth, mWidth) || !FMath::IsNearlyEqual(other->mDepth, mDepth))
	{
		return false;
	}
	const FVector forward = GetActorForwardVector();
	const bool isSquare = FMath::IsNearlyEqual(mWidth, mDepth);
	return FMath::Abs(forward | other->GetActorForwardVector()) > SameDirection ||
		   (isSquare && FMath::Abs(forward | other->GetActorRightVector()) > SameDirection);
}

EClearanceOverlapResult AQPFoundationHologram::TestClearanceOverlap(
	const FQPClearanceData& ownData, const FQPClearanceData& otherData, const AActor* otherActor, const FTransform& place) const
{
	return otherActor && otherActor->IsA<AQPBuildableWall>() &&
				   IsWallOnEdge(otherActor->GetActorTransform(), place, mDepth, mWidth)
			   ? EClearanceOverlapResult::COR_None
			   : Super::TestClearanceOverlap(ownData, otherData, otherActor, place);
}

// Rows of foundations

FVector AQPFoundationHologram::GetZoopStep(int32 axis) const
{
	return axis == 0 ? FVector(mDepth, 0, -mElevation) : axis == 1 ? FVector(0, mWidth, 0) : FVector(0, 0, mHeight);
}

bool AQPFoundationHologram::AreMessageMembersSound() const
{
	// Players can only create a single row of foundations, so a request for several rows is invalid.
	return Super::AreMessageMembersSound() && (mDesiredZoop.X == 0 || mDesiredZoop.Y == 0);
}

void AQPFoundationHologram::SetZoopFromHitresult(const FHitResult& hitResult)
{
	if (!IsValid(mSnappedBuilding.Get()))
	{
		mBlockedZoopDirections = mDefaultBlockedZoopDirections;
	}
	if (mBuildModeVerticalZoop && IsCurrentBuildMode(mBuildModeVerticalZoop))
	{
		CreateVerticalFoundationZoop(hitResult);
	}
	else
	{
		CreateDefaultFoundationZoop(hitResult);
	}
}

void AQPFoundationHologram::CreateDefaultFoundationZoop(const FHitResult& hitResult)
{
	constexpr double Sight = 100000.;
	constexpr double EyeHeight = 180.;
	const FTransform& place = GetActorTransform();
	const FVector origin = place.GetLocation();
	const FVector eye = hitResult.TraceStart;
	const FVector localEye = place.InverseTransformPosition(eye);
	const FVector farEnd = eye + (hitResult.TraceEnd - eye).GetSafeNormal() * Sight;
	const auto findOnPlane = [&](const FVector& base, const FVector& normal, TOptional<FVector>& out_point)
	{
		FVector point;
		if (FMath::SegmentPlaneIntersection(eye, farEnd, FPlane(base, normal), point))
		{
			out_point = point;
		}
	};
	// Finds the point at which the player aims on a side face of the foundation.
	const auto findOnFace = [&](int32 axis, EAxis::Type direction, float size, TOptional<FVector>& out_point)
	{
		const FVector normal = place.GetUnitAxis(direction);
		if (FMath::Abs(localEye[axis]) > size / 2)
		{
			findOnPlane(origin + normal * FMath::Sign(localEye[axis]) * size / 2, normal, out_point);
		}
		if (out_point && FMath::Abs(out_point->Z - origin.Z) > mHeight / 2)
		{
			out_point.Reset();
		}
	};
	TOptional<FVector> floor;
	TOptional<FVector> alongX;
	TOptional<FVector> alongY;
	findOnPlane(
		origin + FVector(0, 0, FMath::Clamp(localEye.Z - EyeHeight, -mHeight / 2., mHeight / 2.)), FVector::UpVector, floor);
	findOnFace(1, EAxis::Y, mWidth, alongX);
	findOnFace(0, EAxis::X, mDepth, alongY);
	if (alongX && alongY)
	{
		// Removes a point that lies on the plane of a side face, but beside the face itself.
		const auto dropBeside = [&place](int32 axis, float size, TOptional<FVector>& point)
		{
			if (FMath::Abs(place.InverseTransformPosition(*point)[axis]) > size / 2)
			{
				point.Reset();
			}
		};
		dropBeside(0, mDepth, alongX);
		dropBeside(1, mWidth, alongY);
	}
	if (!alongX && !alongY && floor)
	{
		const auto project = [&](EAxis::Type axis) { return origin + (*floor - origin).ProjectOnTo(place.GetUnitAxis(axis)); };
		alongX = project(EAxis::X);
		alongY = project(EAxis::Y);
	}

	// Removes directions that lead into the building to which the preview is snapped.
	const auto dropBlocked =
		[&](int32 axis, EHologramZoopDirections positive, EHologramZoopDirections negative, TOptional<FVector>& point)
	{
		const double distance = point ? place.InverseTransformPosition(*point)[axis] : 0.;
		const uint8 way = distance > 0 ? uint8(positive) : distance < 0 ? uint8(negative) : 0;
		if (mBlockedZoopDirections & way)
		{
			point.Reset();
		}
	};
	dropBlocked(0, EHologramZoopDirections::HZD_Forward, EHologramZoopDirections::HZD_Backward, alongX);
	dropBlocked(1, EHologramZoopDirections::HZD_Right, EHologramZoopDirections::HZD_Left, alongY);
	if (alongX && alongY)
	{
		const bool isYFarther = FVector::DistSquared(origin, *alongY) > FVector::DistSquared(origin, *alongX);
		(isYFarther ? alongX : alongY).Reset();
	}
	const bool hasHit = hitResult.IsValidBlockingHit();
	const FVector aim = alongX ? *alongX : alongY ? *alongY : floor ? *floor : hasHit ? hitResult.Location : hitResult.TraceEnd;

	const FVector local = place.InverseTransformPosition(LimitAim(hitResult, aim));
	// If alongX or alongY is set, the row extends only along this axis.
	FIntVector zoop(alongY ? 0 : CountCopies(local.X, mDepth), alongX ? 0 : CountCopies(local.Y, mWidth), 0);
	ApplyMaxZoopClamp(zoop);
	(FMath::Abs(zoop.X) < FMath::Abs(zoop.Y) ? zoop.X : zoop.Y) = 0;
	SetZoopAmount(zoop);
}

void AQPFoundationHologram::CreateVerticalFoundationZoop(const FHitResult& hitResult)
{
	constexpr double Tolerance = 0.01;
	const double height = FHologramHelpers::CalcVisibleHeight(hitResult, GetActorLocation());
	SetZoopAmount(FIntVector(0, 0, mHeight > 0 ? FMath::RoundToInt((height + Tolerance) / mHeight) : 0));
}
