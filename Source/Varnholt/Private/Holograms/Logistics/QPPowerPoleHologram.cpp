#include "Holograms/Logistics/QPPowerPoleHologram.h"

#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Net/Replication.h"

void AQPPowerPoleHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPowerPoleHologram, mPlacement);
}

void AQPPowerPoleHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildableWire::StaticClass());
	mPlacement.Initialize(*this);
	checkf(mPlacement.mSnapConnection, TEXT("Power poles must have a valid connection."));
}

void AQPPowerPoleHologram::Destroyed()
{
	mPlacement.Reset(*this);
	Super::Destroyed();
}

void AQPPowerPoleHologram::SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator)
{
	mPlacement.SpawnWires(*this, mDefaultPowerLineRecipe, hologramOwner, spawnLocation);
}

// The placement of a frame.

bool AQPPowerPoleHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return mPlacement.CanTakePlaceOf(*this, hitResult.GetActor()) || Super::IsValidHitResult(hitResult);
}

bool AQPPowerPoleHologram::TrySnapToActor(const FHitResult& hitResult)
{
	bool isNewWire = false;
	if (!mPlacement.TrySnapToWire(*this, hitResult, isNewWire))
	{
		return Super::TrySnapToActor(hitResult);
	}
	if (isNewWire)
	{
		OnSnap();
	}
	return true;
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
	if (GetWorld()->LineTraceSingleByChannel(ground, location + reach, location - reach, BuildGunChannel, params))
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

void AQPPowerPoleHologram::OnInvalidHitResult()
{
	if (!mPlacement.IsWireTaken())
	{
		mPlacement.Reset(*this);
	}
}

bool AQPPowerPoleHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	SetIsChanged(true);
	return mPlacement.TakeBuildStep(*this, isInputFromARelease);
}

void AQPPowerPoleHologram::CheckValidPlacement()
{
	// While it floats on a wire, anything may be in its way.
	if (!mPlacement.IsSplitting() || mPlacement.IsWireTaken())
	{
		Super::CheckValidPlacement();
	}
	if (!mPlacement.IsWireFree())
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}

// At the server.

void AQPPowerPoleHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	mPlacement.FinishMessage(*this);
}

AActor* AQPPowerPoleHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	TArray<AActor*> wires;
	AActor* const pole = Super::Construct(wires, constructionID);
	mPlacement.PartWire(*this, pole, wires);
	out_children.Append(wires);
	return pole;
}
