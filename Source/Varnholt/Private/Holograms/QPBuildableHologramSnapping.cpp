#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildablePillar.h"
#include "Decor/QPBuildableRamp.h"
#include "Decor/QPBuildableWalkway.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPBuildableHologram.h"
#include "Holograms/QPHologramHelpers.h"
#include "Math/RotationMatrix.h"

// Snapping to floors, walls and other buildings

void AQPBuildableHologram::Unsnap()
{
	mSnappedBuilding = nullptr;
	mSnappedFloor = nullptr;
	mSnappedWall = nullptr;
	mSnappedSideDirection = FVector::ZeroVector;
	mIsSnappedToClearanceBox = false;
	mPreviousSnappedAttachmentPoint = mSnappedAttachmentPoint;
	mSnappedAttachmentPoint = nullptr;
	mOwnSnappedAttachmentPoint = nullptr;
}

void AQPBuildableHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	mIsSnappedToClearanceBox = false;
	mSnappedBuilding = nullptr;
	mSnappedFloor = nullptr;
	FVector location = hitResult.Location;
	FRotator rotation(0, ApplyScrollRotationTo(0), 0);
	AActor* const actor = hitResult.GetActor();
	if (actor && (actor->IsA<AQPBuildableBlueprintDesigner>() || actor->IsA<AQPBuildableFoundation>() ||
					 actor->IsA<AQPBuildablePillar>() || actor->IsA<AQPBuildableBeam>() || actor->IsA<AQPBuildableWalkway>()))
	{
		mSnappedBuilding = CastChecked<AQPBuildable>(actor);
		SnapToFloor(mSnappedBuilding, location, rotation);
	}
	if (mUseBuildClearanceOverlapSnapp && (mSnapToGuideLines || mUseAutomaticBuildClearanceOverlapSnapp))
	{
		HandleClearanceSnapping(location, rotation, hitResult);
	}
	AdjustForGround(location, rotation);
	SetActorLocationAndRotation(location, rotation);
	OnHologramTransformUpdated();
}

FRotator AQPBuildableHologram::SnapYawToDirection(const FVector& direction, bool roundBase) const
{
	const float angle = FMath::RadiansToDegrees(FMath::Acos(float(FMath::Clamp(direction.X, -1., 1.))));
	const float signedAngle = direction.Y > 0 ? angle : -angle;
	const float base = roundBase ? FMath::RoundToFloat(signedAngle) : signedAngle;
	const int32 step = GetRotationStep();
	const float turn = step != 0 ? float(step * FMath::RoundToInt((ApplyScrollRotationTo(0) - base) / step)) : 0.f;
	return FRotator(0, base + turn, 0).GetNormalized();
}

FQuat AQPBuildableHologram::MakeSnapRotation(EAxis::Type snapAxis, const FVector& outOfFace, const FVector& up)
{
	switch (snapAxis)
	{
	case EAxis::X:
		return FRotationMatrix::MakeFromXZ(outOfFace, up).ToQuat();
	case EAxis::Y:
		return FRotationMatrix::MakeFromYZ(outOfFace, up).ToQuat();
	default:
		return FRotationMatrix::MakeFromZX(outOfFace, up).ToQuat();
	}
}

FVector AQPBuildableHologram::GetLocalNormal(const AActor* building, const FVector& normal)
{
	return building->GetActorTransform().InverseTransformVector(normal).GetSafeNormal();
}

// Snapping to floors

/** Returns the height of the floor above the foundation's center. `forward` is the distance from the center along the X axis. */
static double GetFloorHeight(const AQPBuildableFoundation& foundation, double forward)
{
	const AQPBuildableRamp* const ramp = Cast<AQPBuildableRamp>(&foundation);
	const bool slopes =
		FMath::Abs(foundation.mElevation) > UE_SMALL_NUMBER && foundation.mDepth != 0 && !(ramp && ramp->mIsInverted);
	return slopes ? -(forward / foundation.mDepth) * foundation.mElevation : foundation.mHeight * 0.5;
}

/**
 * Returns the location to which a preview near `local` snaps: the upper end of an upright beam, otherwise a grid point on the upper or
 * lower face.
 */
static FVector SnapToBeam(const AQPBuildableBeam& beam, const FVector& local, double grid)
{
	const double upwards = beam.GetActorForwardVector().Z;
	if (FMath::Abs(upwards) > 0.9)
	{
		return FVector(upwards > 0 ? beam.GetLength() : 0, 0, 0);
	}
	return FVector(FMath::GridSnap(local.X, grid), 0, FMath::Sign(local.Z) * beam.GetSize() * 0.5);
}

void AQPBuildableHologram::SnapToFloor(AQPBuildable* floor, FVector& out_location, FRotator& out_rotation)
{
	const FTransform& place = floor->GetActorTransform();
	FVector local = place.InverseTransformPosition(out_location);
	if (const AQPBuildableBeam* const beam = Cast<AQPBuildableBeam>(floor))
	{
		local = SnapToBeam(*beam, local, mGridSnapSize);
	}
	else
	{
		local.X = FMath::GridSnap(local.X, mGridSnapSize);
		local.Y = FMath::GridSnap(local.Y, mGridSnapSize);
		if (const AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(floor))
		{
			local.Z = GetFloorHeight(*foundation, local.X);
		}
		else if (const AQPBuildableBlueprintDesigner* const designer = Cast<AQPBuildableBlueprintDesigner>(floor))
		{
			local.Z = designer->GetFloorHeight();
		}
	}
	out_location = place.TransformPosition(local);
	const FVector up = place.GetUnitAxis(EAxis::Z);
	const bool liesOnItsSide = FMath::Abs(up.Z) <= 0.01;
	out_rotation = SnapYawToDirection((liesOnItsSide ? up : place.GetUnitAxis(EAxis::X)).GetSafeNormal2D(), true);
	mSnappedFloor = floor;
}

void AQPBuildableHologram::SnapToFoundationSide(AQPBuildableFoundation* foundation, const FVector& localSideDirection,
	EAxis::Type snapAxis, FVector& out_location, FRotator& out_rotation)
{
	const FTransform& place = foundation->GetActorTransform();
	const FVector local = place.InverseTransformPosition(out_location);
	const FVector depth = localSideDirection * (localSideDirection | local);
	out_location = place.TransformPosition((local - depth).GridSnap(mGridSnapSize) + depth);
	const bool isTopOrBottom = FMath::Abs(localSideDirection.Z) >= 0.5;
	out_rotation = (place.GetRotation() *
					MakeSnapRotation(snapAxis, localSideDirection, isTopOrBottom ? FVector::ForwardVector : FVector::UpVector))
					   .Rotator();
	mSnappedSideDirection = place.GetRotation().RotateVector(localSideDirection);
	(isTopOrBottom ? mSnappedFloor : mSnappedWall) = foundation;
}

// Snapping to walls

void AQPBuildableHologram::SnapToWall(AQPBuildableWall* wall, const FVector& toViewer, const FVector& hitLocation,
	EAxis::Type snapAxis, const FVector& snapOffset, float rotationDegrees, FVector& out_location, FRotator& out_rotation)
{
	FVector localUp;
	float height = 0;
	wall->CalculateLocalSnapOffset(localUp, height);
	const FTransform& place = wall->GetActorTransform();
	const FVector up = place.TransformVector(localUp);
	const FVector face = place.GetUnitAxis(EAxis::Y) ^ up;
	const FVector outwards = (face * (face | toViewer)).GetSafeNormal();
	const FQuat frame = FRotationMatrix::MakeFromXZ(outwards, up).ToQuat();
	const FVector onWall = hitLocation - outwards * ((hitLocation - place.GetLocation()) | outwards);

	const auto snap = [this](double value, double low, double high)
	{ return FMath::Max(FMath::Min(FMath::GridSnap(value, mGridSnapSize), high), low); };
	FVector local = frame.UnrotateVector(onWall - place.GetLocation());
	local.X = snap(local.X, 0, wall->mAngularDepth);
	local.Y = snap(local.Y, -wall->mWidth * 0.5, wall->mWidth * 0.5);
	local.Z = snap(local.Z, 0, height);
	out_location = place.GetLocation() + frame.RotateVector(local + snapOffset);
	out_rotation = MakeSnapRotation(snapAxis, outwards, up.RotateAngleAxis(rotationDegrees, outwards)).Rotator();
	mSnappedSideDirection = -outwards;
	mSnappedWall = wall;
}

ENudgeFailReason AQPBuildableHologram::NudgeOnWall(const FVector& nudgeInput, const FHitResult& hitResult)
{
	FVector up = FVector::UpVector;
	if (const AQPBuildableWall* const wall = Cast<AQPBuildableWall>(mSnappedWall.Get()))
	{
		float height = 0;
		wall->CalculateLocalSnapOffset(up, height);
		up = wall->GetActorTransform().TransformVector(up);
	}
	const FVector screenRight = FVector::UpVector ^ (hitResult.TraceEnd - hitResult.TraceStart).GetSafeNormal2D();
	const FVector along = mSnappedSideDirection ^ up;
	const double distance = GetNudgeDistance();
	return AddNudgeOffset(FMath::Abs(nudgeInput.X) >= FMath::Abs(nudgeInput.Y)
							  ? up * nudgeInput.X * distance
							  : along * (along | screenRight) * nudgeInput.Y * distance);
}

// Snapping to the clearance of other buildings

static FBox GetClearanceBox(const AActor* actor, bool skipExcludedFromSnapping)
{
	TArray<FQPClearanceData> clearance;
	if (actor->Implements<UQPClearanceInterface>())
	{
		IQPClearanceInterface::Execute_GetClearanceData(const_cast<AActor*>(actor), clearance);
	}
	return FHologramHelpers::CreateBoxFromCombinedClearanceData(clearance, skipExcludedFromSnapping);
}

/** Returns where the line of sight enters the actor's clearance: 0 at the start, 1 at `hitResult`. Negative if it does not. */
static float GetTimeOfClearanceHit(const AActor* actor, const FHitResult& hitResult)
{
	TArray<FQPClearanceData> clearance;
	if (actor->Implements<UQPClearanceInterface>())
	{
		IQPClearanceInterface::Execute_GetClearanceData(const_cast<AActor*>(actor), clearance);
	}
	float first = -1.f;
	for (const FQPClearanceData& data : clearance)
	{
		const FTransform place = data.RelativeTransform * actor->GetActorTransform();
		FVector location;
		FVector normal;
		float time = 0.f;
		if (data.IsValid() && !data.ExcludeForSnapping &&
			FMath::LineExtentBoxIntersection(data.ClearanceBox, place.InverseTransformPosition(hitResult.TraceStart),
				place.InverseTransformPosition(hitResult.Location), FVector::ZeroVector, location, normal, time) &&
			time > UE_SMALL_NUMBER && (first < 0 || time < first))
		{
			first = time;
		}
	}
	return first;
}

void AQPBuildableHologram::HandleClearanceSnapping(FVector& out_location, FRotator& out_rotation, const FHitResult& hitResult)
{
	constexpr double LeastReach = 1000.;
	TArray<const FQPClearanceData*> ownClearance;
	GetClearanceData(ownClearance);
	const FBox ownBox = FHologramHelpers::CreateBoxFromCombinedClearanceData(ownClearance, true);
	if (!ownBox.IsValid)
	{
		return;
	}
	TArray<AActor*> ignored;
	GetIgnoredClearanceActors(ignored);
	ignored.Add(mSnappedBuilding && mSnappedBuilding->IsA<AQPBuildableBlueprintDesigner>() ? mSnappedBuilding.Get() : nullptr);
	ignored.Add(mBlueprintDesigner);

	// Prefers the building whose clearance box the player's line of sight enters first.
	const AActor* target = nullptr;
	FVector referencePoint = out_location;
	float firstTime = -1.f;
	const FBox reach = GetReach(LeastReach);
	for (AActor* const actor : FindActorsWithClearance(
			 GetWorld(), GetActorTransform().TransformPositionNoScale(reach.GetCenter()), GetActorQuat(), reach.GetExtent()))
	{
		const float time = ignored.Contains(actor) ? -1.f : GetTimeOfClearanceHit(actor, hitResult);
		if (time >= 0 && (!target || time < firstTime))
		{
			target = actor;
			firstTime = time;
			referencePoint = FMath::Lerp(hitResult.TraceStart, hitResult.Location, double(time));
		}
	}
	// Without a clearance box in the line of sight, uses the aimed-at actor, or a building that the preview would overlap.
	AActor* const aimedAt = hitResult.GetActor();
	if (!target && aimedAt && !ignored.Contains(aimedAt) && GetClearanceBox(aimedAt, false).IsValid)
	{
		target = aimedAt;
	}
	if (!target)
	{
		target = FindBuildingInTheWay(ownBox, out_location, out_rotation, reach.GetSize().Z / 8, ignored);
	}
	if (target && CanSnapToClearanceOf(*target))
	{
		SnapToClearanceBox(target, referencePoint, out_location, out_rotation);
	}
}

const AActor* AQPBuildableHologram::FindBuildingInTheWay(const FBox& ownBox, const FVector& location, const FRotator& rotation,
	double heightTolerance, const TArray<AActor*>& ignored) const
{
	constexpr double Margin = 10.;
	const AActor* found = nullptr;
	for (AActor* const actor : FindActorsWithClearance(GetWorld(), location + rotation.RotateVector(ownBox.GetCenter()),
			 rotation.Quaternion(), (ownBox.GetExtent() - FVector(Margin)).ComponentMax(FVector::OneVector)))
	{
		if (ignored.Contains(actor) || !actor->IsA<AQPBuildable>() || !GetClearanceBox(actor, true).IsValid)
		{
			continue;
		}
		const double height = actor->GetActorLocation().Z;
		FHitResult between;
		if (!GetWorld()->LineTraceSingleByChannel(between, location, FVector(location.X, location.Y, height), ECC_WorldStatic) ||
			FMath::Abs(between.Location.Z - height) <= heightTolerance)
		{
			found = actor;
		}
	}
	return found;
}

void AQPBuildableHologram::SnapToClearanceBox(
	const AActor* targetActor, const FVector& referencePoint, FVector& out_location, FRotator& out_rotation)
{
	constexpr double Grid = 100.;
	TArray<const FQPClearanceData*> ownClearance;
	GetClearanceData(ownClearance);
	const FBox ownBox = FHologramHelpers::CreateBoxFromCombinedClearanceData(ownClearance, true);
	const FBox targetBox =
		IsValid(targetActor) && targetActor->IsA<AQPBuildable>() ? GetClearanceBox(targetActor, true) : FBox(ForceInit);
	if (!ownBox.IsValid || !targetBox.IsValid)
	{
		return;
	}
	mIsSnappedToClearanceBox = true;
	out_rotation = SnapYawToDirection(targetActor->GetActorForwardVector());

	// Calculates in the target's space. The preview touches the nearest side of the target, and can slide along this side.
	const FQuat space = targetActor->GetActorQuat();
	const FVector point = space.UnrotateVector(referencePoint - targetActor->GetActorLocation());
	const FVector own = space.UnrotateVector(out_rotation.RotateVector(ownBox.GetExtent())).GetAbs();
	const FVector extent = targetBox.GetExtent();
	const auto against = [&](int32 axis) { return FMath::Sign(point[axis]) * FMath::GridSnap(extent[axis] + own[axis], Grid); };
	const auto along = [&](int32 axis)
	{
		const double limit = FMath::Abs(extent[axis] - own[axis]);
		return FMath::Clamp(FMath::GridSnap(point[axis], Grid), -limit, limit);
	};
	const bool isBesideY = extent.Y - FMath::Abs(point.Y) < extent.X - FMath::Abs(point.X);
	const FVector local(targetBox.GetCenter().X + (isBesideY ? along(0) : against(0)),
		targetBox.GetCenter().Y + (isBesideY ? against(1) : along(1)), FMath::Min(targetBox.Min.Z, 0.));
	out_location = targetActor->GetActorLocation() + space.RotateVector(local);
	const FVector toOwnMiddle = out_rotation.RotateVector(ownBox.GetCenter());
	out_location -= FVector(toOwnMiddle.X, toOwnMiddle.Y, 0);

	// Lowers the preview onto the ground.
	const FVector start = out_location + out_rotation.RotateVector(targetBox.GetCenter());
	FCollisionQueryParams params;
	params.AddIgnoredActor(targetActor);
	FHitResult ground;
	if (GetWorld()->SweepSingleByChannel(ground, start, start - FVector(0, 0, ownBox.GetExtent().Z), out_rotation.Quaternion(),
			ECC_WorldStatic, FCollisionShape::MakeBox(FVector(ownBox.GetSize().X * 0.45, ownBox.GetSize().Y * 0.45, 1)), params))
	{
		out_location.Z = ground.ImpactPoint.Z;
	}
}
