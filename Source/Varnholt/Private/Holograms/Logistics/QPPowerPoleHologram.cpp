#include "Holograms/Logistics/QPPowerPoleHologram.h"

#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Holograms/BuildingQueries.h"
#include "Net/Replication.h"

void AQPPowerPoleHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPowerPoleHologram, mPlacement);
}

void AQPPowerPoleHologram::BeginPlay()
{
	Super::BeginPlay();
	mPlacement.Initialize(*this);
	checkf(mPlacement.mSnapConnection, TEXT("Power poles must have a valid connection."));
}

void AQPPowerPoleHologram::Destroyed()
{
	mPlacement.Reset(*this);
	Super::Destroyed();
}

bool AQPPowerPoleHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return mPlacement.CanTakePlaceOf(*this, hitResult.GetActor()) || Super::IsValidHitResult(hitResult);
}

bool AQPPowerPoleHologram::TrySnapToActor(const FHitResult& hitResult)
{
	return mPlacement.TrySnapToWire(*this, hitResult, [this] { OnSnap(); }) || Super::TrySnapToActor(hitResult);
}

void AQPPowerPoleHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	Super::SetHologramLocationAndRotation(hitResult);
	if (mPlacement.IsSplitting() && mPlacement.IsWireTaken() && mSnapToGuideLines && !mGuidelineSnapResult.mDidSnap)
	{
		RealignWithWire(hitResult);
	}
	mPlacement.FaceViewer(hitResult);
}

void AQPPowerPoleHologram::RealignWithWire(const FHitResult& hitResult)
{
	constexpr double GroundReach = 1000;
	const AActor* const pole = Cast<AQPBuildablePowerPole>(hitResult.GetActor());
	FVector location = pole ? pole->GetActorLocation() : GetActorLocation();
	FRotator rotation;
	if (!mPlacement.AlignWithWire(mPlacement.mSnapWire, location, rotation))
	{
		return;
	}
	FCollisionQueryParams params;
	params.AddIgnoredActor(this);
	params.AddIgnoredActor(mPlacement.mSnapWire);
	const FVector reach = FVector::UpVector * GroundReach;
	FHitResult ground;
	if (GetWorld()->LineTraceSingleByChannel(
			ground, location + reach, location - reach, BuildGunChannel, params, IgnoreBlueprintBoxes()))
	{
		location.Z = ground.ImpactPoint.Z;
		if (AQPBuildable* const building = Cast<AQPBuildable>(FindActorOf(ground)))
		{
			SnapToFloor(building, location, rotation);
		}
	}
	AdjustForGround(location, rotation);
	SetActorLocationAndRotation(location, rotation);
	OnHologramTransformUpdated();
}

void AQPPowerPoleHologram::PostHologramPlacement(const FHitResult& hitResult)
{
	Super::PostHologramPlacement(hitResult);
	mPlacement.MoveWires();
}

void AQPPowerPoleHologram::CheckValidPlacement()
{
	if (!mPlacement.IsFloating())
	{
		Super::CheckValidPlacement();
	}
	mPlacement.CheckWire(*this);
}

void AQPPowerPoleHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	mPlacement.FinishMessage(*this);
}

AActor* AQPPowerPoleHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	AActor* const pole = Super::Construct(out_children, constructionID);
	mPlacement.PartWire(*this, pole, out_children);
	return pole;
}
