#include "Holograms/QPFloodlightHologram.h"

#include "Decor/QPBuildableFloodlight.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "Net/Replication.h"

void AQPFloodlightHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPFloodlightHologram, mFixtureAngle);
}

void AQPFloodlightHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildableFoundation::StaticClass());
	if (IsOnWall())
	{
		AddValidHitClass(AQPBuildableWall::StaticClass());
		mUseBuildClearanceOverlapSnapp = false;
	}
	const AQPBuildableFloodlight* const defaults = HasAuthority() ? GetDefaultBuildable<AQPBuildableFloodlight>() : nullptr;
	mFixtureAngle =
		defaults ? FMath::Clamp(defaults->GetFixtureAngle(), 0, AQPBuildableFloodlight::MostFixtureAngle) : mFixtureAngle;
	OnRep_FixtureAngle();
}

void AQPFloodlightHologram::OnRep_FixtureAngle()
{
	AQPBuildableFloodlight::TiltFixture(*this, mFixtureAngle);
}

// Placement

bool AQPFloodlightHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return IsTilting() || Super::IsValidHitResult(hitResult);
}

bool AQPFloodlightHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (IsTilting())
	{
		return true;
	}
	return IsOnWall() ? SnapToAimedWall(hitResult) : Super::TrySnapToActor(hitResult);
}

bool AQPFloodlightHologram::SnapToAimedWall(const FHitResult& hitResult)
{
	Unsnap();
	FVector location = hitResult.Location;
	FRotator rotation = FRotator::ZeroRotator;
	if (AQPBuildableWall* const wall = Cast<AQPBuildableWall>(hitResult.GetActor()))
	{
		SnapToWall(wall, hitResult.TraceStart - hitResult.Location, hitResult.Location, EAxis::X, FVector::ZeroVector, 0,
			location, rotation);
		mSnappedBuilding = wall;
	}
	else if (AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(hitResult.GetActor()))
	{
		const auto [side, direction] = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(foundation, hitResult.Normal));
		if (side >= EFoundationSide::FoundationTop || foundation->mDisableAttachmentSnapOn.GetValueForSide(side))
		{
			return true;
		}
		SnapToFoundationSide(foundation, direction, EAxis::X, location, rotation);
		mSnappedBuilding = foundation;
	}
	if (!mSnappedBuilding)
	{
		return false;
	}
	SetActorLocationAndRotation(location, rotation);
	return true;
}

void AQPFloodlightHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	if (!IsTilting())
	{
		Super::SetHologramLocationAndRotation(hitResult);
	}
}

ENudgeFailReason AQPFloodlightHologram::NudgeHologram(const FVector& NudgeInput, const FHitResult& HitResult)
{
	return IsValid(mSnappedWall.Get()) ? NudgeOnWall(NudgeInput, HitResult) : Super::NudgeHologram(NudgeInput, HitResult);
}

// Tilt of the lamp

bool AQPFloodlightHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	if (IsTilting())
	{
		return true;
	}
	SetIsChanged(true);
	mBuildStep = EFloodlightHologramBuildStep::FHBS_AdjustAngle;
	return false;
}

bool AQPFloodlightHologram::ScrollPart(int32 degrees)
{
	if (!IsTilting())
	{
		return false;
	}
	mFixtureAngle = FMath::Clamp(mFixtureAngle + degrees, 0, AQPBuildableFloodlight::MostFixtureAngle);
	OnRep_FixtureAngle();
	return true;
}

int32 AQPFloodlightHologram::GetRotationStep() const
{
	return !IsTilting() ? Super::GetRotationStep() : mSnapToGuideLines ? 1 : 5;
}

// Checks before construction, and settings of the new floodlight

bool AQPFloodlightHologram::AreMessageMembersSound() const
{
	return Super::AreMessageMembersSound() && mFixtureAngle >= 0 && mFixtureAngle <= AQPBuildableFloodlight::MostFixtureAngle;
}

void AQPFloodlightHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (IsOnWall() && !IsValid(mSnappedBuilding.Get()))
	{
		AddConstructDisqualifier(UQPCDMustSnapWall::StaticClass());
	}
}

void AQPFloodlightHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	CastChecked<AQPBuildableFloodlight>(inBuildable)->SetFixtureAngle(mFixtureAngle);
}
