#include "Holograms/Logistics/QPRailroadSwitchControlHologram.h"

#include "Holograms/QPConstructDisqualifiers.h"
#include "Railways/QPBuildableRailroadSwitchControl.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"

void AQPRailroadSwitchControlHologram::SetHologramLocationAndRotationFromConnection(
	UQPRailroadTrackConnectionComponent* controlledConnection)
{
	check(IsValid(controlledConnection));
	mControlledConnection = controlledConnection;
	SetActorLocationAndRotation(controlledConnection->GetComponentLocation(), controlledConnection->GetComponentRotation());
}

void AQPRailroadSwitchControlHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (!IsValid(mControlledConnection))
	{
		AddConstructDisqualifier(UQPCDMustHaveRailRoadTrack::StaticClass());
	}
}

void AQPRailroadSwitchControlHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	CastChecked<AQPBuildableRailroadSwitchControl>(inBuildable)->SetControlledConnection(mControlledConnection);
}
