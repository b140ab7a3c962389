#include "Holograms/Logistics/QPBuildableDroneHologram.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/HitResult.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Net/Replication.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneVehicle.h"

void AQPBuildableDroneHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableDroneHologram, mSnappedStation);
}

void AQPBuildableDroneHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildableDroneStation::StaticClass());
}

void AQPBuildableDroneHologram::Destroyed()
{
	Super::Destroyed();
	Unsnap();
}

void AQPBuildableDroneHologram::Unsnap()
{
	AQPCharacterPlayer* const builder = Cast<AQPCharacterPlayer>(mConstructionInstigator.Get());
	AQPBuildableDroneStation* const station = Exchange(mSnappedStation, nullptr);
	if (IsValid(station) && builder)
	{
		station->StopIsLookedAtForSnapping(builder);
	}
}

bool AQPBuildableDroneHologram::TrySnapToActor(const FHitResult& hitResult)
{
	Unsnap();
	mSnappedStation = Cast<AQPBuildableDroneStation>(hitResult.GetActor());
	if (!mSnappedStation)
	{
		return false;
	}
	SetActorLocationAndRotation(mSnappedStation->GetDroneDockingLocation(), mSnappedStation->GetActorRotation());
	if (AQPCharacterPlayer* const builder = Cast<AQPCharacterPlayer>(mConstructionInstigator.Get()))
	{
		mSnappedStation->StartIsLookedAtForSnapping(builder, !FindObstacle());
	}
	return true;
}

TSubclassOf<UQPConstructDisqualifier> AQPBuildableDroneHologram::FindObstacle() const
{
	if (!IQPDismantleInterface::IsStillThere(mSnappedStation))
	{
		return UQPCDMustSnapStation::StaticClass();
	}
	if (mSnappedStation->GetStationDrone())
	{
		return UQPCDDroneStationHasDrone::StaticClass();
	}
	return mSnappedStation->GetDockedDrone() ? UQPCDOccupiedStation::StaticClass() : nullptr;
}

void AQPBuildableDroneHologram::GetIgnoredClearanceActors(TArray<AActor*>& out_actors) const
{
	Super::GetIgnoredClearanceActors(out_actors);
	if (IsValid(mSnappedStation.Get()))
	{
		out_actors.AddUnique(mSnappedStation);
	}
}

void AQPBuildableDroneHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (const TSubclassOf<UQPConstructDisqualifier> obstacle = FindObstacle())
	{
		AddConstructDisqualifier(obstacle);
	}
}

AQPVehicle* AQPBuildableDroneHologram::ConstructVehicle(FNetConstructionID constructionID)
{
	AQPDroneVehicle* const drone = Cast<AQPDroneVehicle>(Super::ConstructVehicle(constructionID));
	if (drone && IsValid(mSnappedStation.Get()))
	{
		mSnappedStation->SetStationDrone(drone);
	}
	return drone;
}
