#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildablePillar.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "Holograms/Structures/QPBeamHologram.h"
#include "Math/RotationMatrix.h"

// Placement of the start of a beam, on the face of a building or on another beam

bool AQPBeamHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (mBuildStep == EBeamHologramBuildStep::BHBS_Zoop)
	{
		return false;
	}
	Unsnap();

	AActor* const actor = hitResult.GetActor();
	FPlace place;
	// Set before snapping, because the turn angle depends on it: 90 degrees on buildings, smaller steps elsewhere.
	mSnappedBuilding = Cast<AQPBuildable>(actor);
	bool hasSnapped = true;
	if (AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(actor))
	{
		hasSnapped = SnapToAimedFoundation(foundation, hitResult, place);
	}
	else if (AQPBuildableWall* const wall = Cast<AQPBuildableWall>(actor))
	{
		place = SnapToAimedWall(wall, hitResult);
	}
	else if (const AQPBuildableBeam* const beam = Cast<AQPBuildableBeam>(actor))
	{
		place = SnapToOtherBeam(beam, hitResult);
	}
	else if (const AQPBuildablePillar* const pillar = Cast<AQPBuildablePillar>(actor))
	{
		place = SnapToPillar(pillar, hitResult);
	}
	else
	{
		hasSnapped = false;
	}
	if (!hasSnapped)
	{
		mSnappedBuilding = nullptr;
		return Super::TrySnapToActor(hitResult);
	}
	SetActorLocationAndRotation(place.Location, place.Rotation.Rotator());
	return true;
}

bool AQPBeamHologram::SnapToAimedFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult, FPlace& out_place)
{
	const auto [side, outwards] = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(foundation, hitResult.Normal));
	if (side == EFoundationSide::Invalid || foundation->mDisableAttachmentSnapOn.GetValueForSide(side))
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
		return false;
	}
	out_place.Location = hitResult.Location;
	FRotator ignored = FRotator::ZeroRotator;
	SnapToFoundationSide(foundation, outwards, EAxis::X, out_place.Location, ignored);
	const bool isUpright = side >= EFoundationSide::FoundationTop;
	out_place.Rotation = FRotationMatrix::MakeFromXZ(foundation->GetActorQuat().RotateVector(outwards),
		isUpright ? foundation->GetActorForwardVector() : foundation->GetActorUpVector())
							 .ToQuat();
	return true;
}

AQPBeamHologram::FPlace AQPBeamHologram::SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult)
{
	FPlace place;
	FRotator ignored = FRotator::ZeroRotator;
	SnapToWall(wall, hitResult.TraceStart - hitResult.Location, hitResult.Location, EAxis::X, FVector::ZeroVector, 0.f,
		place.Location, ignored);
	const FVector forward = wall->GetActorForwardVector();
	place.Rotation = (forward * (forward | hitResult.Normal)).Rotation().Quaternion();
	return place;
}

AQPBeamHologram::FPlace AQPBeamHologram::SnapToOtherBeam(const AQPBuildableBeam* beam, const FHitResult& hitResult) const
{
	constexpr double Upright = 0.99;
	const FVector forward = beam->GetActorForwardVector();
	const FVector heading = FMath::Abs(forward.Z) > Upright ? beam->GetActorUpVector() : forward;
	return {GetPlaceOnBeam(beam, hitResult.Location),
		FRotationMatrix::MakeFromZX(FVector::UpVector, heading.RotateAngleAxis(ApplyScrollRotationTo(0), FVector::UpVector))
			.ToQuat()};
}

AQPBeamHologram::FPlace AQPBeamHologram::SnapToPillar(const AQPBuildablePillar* pillar, const FHitResult& hitResult) const
{
	constexpr double Metre = 100.;
	const FQuat rotation = pillar->GetActorQuat();
	const FVector outwards = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(pillar, hitResult.Normal)).Direction;
	const FVector hit = rotation.UnrotateVector(hitResult.Location - pillar->GetActorLocation()).GridSnap(Metre);
	const FVector local = hit - outwards.GetAbs() * hit + outwards * pillar->mSize * 0.5;
	return {pillar->GetActorLocation() + rotation.RotateVector(local),
		rotation * FRotationMatrix::MakeFromZX(FVector::UpVector, outwards).ToQuat()};
}

void AQPBeamHologram::CreateAttachmentPointTransform(FTransform& out_transform, const FHitResult& hitResult,
	AQPBuildable* pBuildable, const FQPAttachmentPoint& targetPoint, const FQPAttachmentPoint& ownPoint)
{
	constexpr double Upright = 0.99;
	Super::CreateAttachmentPointTransform(out_transform, hitResult, pBuildable, targetPoint, ownPoint);
	const FTransform point = targetPoint.RelativeTransform * pBuildable->GetActorTransform();
	const FVector outwards = point.GetUnitAxis(EAxis::X);
	const double turn = ApplyScrollRotationTo(0);
	if (FMath::Abs(outwards.Z) >= Upright)
	{
		// The beam continues straight up or down, and rotates around its own axis.
		out_transform.SetRotation(FRotationMatrix::MakeFromXZ(
			FVector(0, 0, FMath::Sign(outwards.Z)), point.GetUnitAxis(EAxis::Z).RotateAngleAxis(turn, FVector::UpVector))
									  .ToQuat());
		return;
	}
	out_transform.SetRotation(
		FRotationMatrix::MakeFromZX(FVector::UpVector, outwards.RotateAngleAxis(turn, FVector::UpVector)).ToQuat());
}
