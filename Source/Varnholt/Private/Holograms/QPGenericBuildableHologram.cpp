#include "Holograms/QPGenericBuildableHologram.h"

#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildablePillar.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/QPHologramHelpers.h"
#include "Math/RotationMatrix.h"

AQPGenericBuildableHologram::AQPGenericBuildableHologram()
{
	mUsePipeConnectionFrameMesh = false;
	mUsePipeConnectionArrowMesh = false;
}

void AQPGenericBuildableHologram::BeginPlay()
{
	Super::BeginPlay();
	for (UClass* const hitClass : {AQPBuildableWall::StaticClass(), AQPBuildableFoundation::StaticClass(),
			 AQPBuildableBeam::StaticClass(), AQPBuildablePillar::StaticClass()})
	{
		AddValidHitClass(hitClass);
	}
}

int32 AQPGenericBuildableHologram::GetRotationStep() const
{
	if (mIsSnappedToClearanceBox)
	{
		return 90;
	}
	if (mSnapToGuideLines && (mSnappedAttachmentPoint || mAllowGranularRotation))
	{
		return 10;
	}
	return mSnappedBuilding ? mRotationStep : 0;
}

FQuat AQPGenericBuildableHologram::TurnAboutSnapAxis(const FQuat& rotation, double degrees) const
{
	return rotation * FRotator(mSnapAxis == EAxis::Y ? degrees : 0, mSnapAxis != EAxis::X && mSnapAxis != EAxis::Y ? degrees : 0,
						  mSnapAxis == EAxis::X ? degrees : 0)
						  .Quaternion();
}

void AQPGenericBuildableHologram::UpdateRotationValuesFromTransform()
{
	const FRotator rotation = GetActorRotation();
	const float step = float(FMath::Max(GetRotationStep(), 1));
	const float angle = float(mSnapAxis == EAxis::X ? rotation.Roll : mSnapAxis == EAxis::Y ? rotation.Pitch : rotation.Yaw);
	SetScrollRotateValue(FMath::TruncToInt(FRotator::NormalizeAxis(-FMath::GridSnap(angle, step))));
}

bool AQPGenericBuildableHologram::IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const
{
	const EAxis::Type axis = mSnapAxis == EAxis::None ? EAxis::Z : mSnapAxis.GetValue();
	return Super::IsHologramIdenticalToActor(actor, hologramLocationOffset) &&
		   (GetActorTransform().GetUnitAxis(axis) | actor->GetActorTransform().GetUnitAxis(axis)) > 0.99;
}

// Snapping

bool AQPGenericBuildableHologram::TrySnapToActor(const FHitResult& hitResult)
{
	Unsnap();

	AActor* const actor = hitResult.GetActor();
	FVector location = hitResult.Location;
	FRotator rotation = FRotator::ZeroRotator;
	bool hasSnapped = false;
	if (AQPBuildableWall* const wall = Cast<AQPBuildableWall>(actor))
	{
		hasSnapped = SnapToAimedWall(wall, hitResult, location, rotation);
	}
	else if (AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(actor))
	{
		hasSnapped = SnapToAimedFoundation(foundation, hitResult, location, rotation);
	}
	else if (AQPBuildableBeam* const beam = Cast<AQPBuildableBeam>(actor))
	{
		hasSnapped = SnapToAimedBeam(beam, hitResult, location, rotation);
	}
	else if (AQPBuildablePillar* const pillar = Cast<AQPBuildablePillar>(actor);
			 pillar && mPillarSnappingMode != EPillarSnappingMode::PSM_None)
	{
		if (!SnapToAimedPillar(pillar, hitResult, location, rotation))
		{
			SetActorLocation(hitResult.Location);
			return false;
		}
		hasSnapped = true;
	}
	if (!hasSnapped)
	{
		return Super::TrySnapToActor(hitResult);
	}
	SetActorLocationAndRotation(location, rotation);
	return true;
}

bool AQPGenericBuildableHologram::SnapToAimedWall(
	AQPBuildableWall* wall, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation)
{
	const bool leans = wall->mAngularDepth >= 1.f;
	if (!mCanSnapToWalls || (leans && !mCanSnapToAngularWalls))
	{
		return false;
	}
	mSnappedBuilding = wall;
	const int32 step = GetRotationStep();
	const float turn =
		mIsWallRotationAllowed && step != 0 ? float(FMath::RoundToInt(ApplyScrollRotationTo(0) / float(step)) * step) : 0.f;
	SnapToWall(wall, hitResult.TraceStart - hitResult.Location, hitResult.Location, mSnapAxis, mWallSnapOffset, turn,
		out_location, out_rotation);
	return true;
}

bool AQPGenericBuildableHologram::SnapToAimedFoundation(
	AQPBuildableFoundation* foundation, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation)
{
	const auto [side, direction] = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(foundation, hitResult.Normal));
	const bool isUpright = side < EFoundationSide::FoundationTop;
	const bool isAllowed = isUpright                                   ? mCanSnapToFoundationSide
						   : side == EFoundationSide::FoundationTop    ? mCanSnapToFoundationFloor
						   : side == EFoundationSide::FoundationBottom ? mCanSnapToFoundationCeiling
																	   : false;
	if (!isAllowed || foundation->mDisableAttachmentSnapOn.GetValueForSide(side))
	{
		return false;
	}
	mSnappedBuilding = foundation;
	SnapToFoundationSide(foundation, direction, mSnapAxis, out_location, out_rotation);
	out_location -= foundation->GetActorTransform().TransformVector(direction) * mFoundationSnappingInset;
	if (mIsWallRotationAllowed || !isUpright)
	{
		out_rotation = TurnAboutSnapAxis(out_rotation.Quaternion(), -ApplyScrollRotationTo(0)).Rotator();
	}
	return true;
}

bool AQPGenericBuildableHologram::SnapToAimedBeam(
	AQPBuildableBeam* beam, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation)
{
	if (mBeamSnappingMode == EBeamSnappingMode::BSM_None)
	{
		return false;
	}
	mSnappedBuilding = beam;
	const FQuat beamRotation = beam->GetActorQuat();
	const FVector hit = beamRotation.UnrotateVector(hitResult.Location - beam->GetActorLocation());
	const FVector sideways(0, hit.Y, 0);
	const FVector upwards(0, 0, hit.Z);

	// Normal of the beam's face on which the building is mounted. Zero in the center of the beam.
	FVector outwards = FVector::ZeroVector;
	const bool isStanding = FMath::Abs(beam->GetActorForwardVector().Z) >= 0.99;
	if (mBeamSnappingMode == EBeamSnappingMode::BSM_KeepUpright && !isStanding)
	{
		outwards = FMath::Abs(beam->GetActorUpVector().Z) >= 0.1 ? sideways : upwards;
	}
	else if (mBeamSnappingMode != EBeamSnappingMode::BSM_Center)
	{
		outwards = upwards.SizeSquared() >= sideways.SizeSquared() ? upwards : sideways;
	}
	outwards = outwards.GetSafeNormal();

	constexpr double Grid = 100.;
	const double along = FMath::Clamp(FMath::GridSnap(hit.X, Grid), 0., double(beam->GetLength()));
	const FVector place = FVector(along, 0, 0) + outwards * (beam->GetSize() * 0.5f - mFoundationSnappingInset);
	FQuat rotation = MakeSnapRotation(mSnapAxis, outwards, beamRotation.UnrotateVector(FVector::UpVector));
	if (mIsWallRotationAllowed)
	{
		rotation = TurnAboutSnapAxis(rotation, ApplyScrollRotationTo(0));
	}
	out_location = beamRotation.RotateVector(place) + beam->GetActorLocation();
	out_rotation = (beamRotation * rotation).Rotator();
	return true;
}

bool AQPGenericBuildableHologram::SnapToAimedPillar(
	AQPBuildablePillar* pillar, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation)
{
	const FQuat pillarRotation = pillar->GetActorQuat();
	const auto [side, direction] = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(pillar, hitResult.Normal));
	const bool isUpright = side < EFoundationSide::FoundationTop;
	const double steepness = pillarRotation.RotateVector(direction).Z;
	const bool keepsUpright = mPillarSnappingMode == EPillarSnappingMode::PSM_KeepUpright;
	if ((keepsUpright && FMath::Abs(steepness) > 0.01) ||
		(mPillarSnappingMode == EPillarSnappingMode::PSM_Underneath && FMath::Abs(steepness + 1) > 0.1))
	{
		return false;
	}
	mSnappedBuilding = pillar;
	const FVector up = keepsUpright ? pillarRotation.UnrotateVector(FVector::UpVector)
					   : isUpright  ? FVector::UpVector
									: FVector::ForwardVector;
	// Turns mSnapAxis toward `direction`, and the Z axis to `up`. If mSnapAxis is Z, turns the X axis to `up`.
	FQuat rotation = (mSnapAxis == EAxis::X   ? FRotationMatrix::MakeFromZX(up, direction)
					  : mSnapAxis == EAxis::Y ? FRotationMatrix::MakeFromZY(up, direction)
											  : FRotationMatrix::MakeFromXZ(up, direction))
						 .ToQuat();
	const double turn = ApplyScrollRotationTo(0);
	if (mIsWallRotationAllowed)
	{
		rotation = TurnAboutSnapAxis(rotation, turn);
	}
	else if (!isUpright)
	{
		rotation = FRotator(0, turn, 0).Quaternion() * rotation;
	}

	const FVector hit = pillarRotation.UnrotateVector(hitResult.Location - pillar->GetActorLocation());
	FVector place;
	for (int32 axis = 0; axis < 3; ++axis)
	{
		const double onFace = direction[axis] * (pillar->mSize[axis] * 0.5 - mFoundationSnappingInset);
		place[axis] = direction[axis] != 0 ? onFace : FMath::GridSnap(hit[axis], mGridSnapSize);
	}
	out_location = pillarRotation.RotateVector(place) + pillar->GetActorLocation();
	out_rotation = (pillarRotation * rotation).Rotator();
	return true;
}

ENudgeFailReason AQPGenericBuildableHologram::NudgeHologram(const FVector& NudgeInput, const FHitResult& HitResult)
{
	return IsValid(mSnappedWall.Get()) ? NudgeOnWall(NudgeInput, HitResult) : Super::NudgeHologram(NudgeInput, HitResult);
}
