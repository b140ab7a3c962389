#include "SampleTransportRequests.h"

#include "Player/QPServerCall.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "Vehicles/QPDroneSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"

void USampleTransportRequests::Server_SetLoadMode_Implementation(AQPBuildableDockingStation* station, bool isInLoadMode)
{
	if (HasOpen(station))
	{
		station->SetIsInLoadMode(isInLoadMode);
	}
}

// FromAfar, because the other drone station may be out of the player's reach.
QP_SERVER_CALL(USampleTransportRequests, Server_PairPort).FromAfar();
void USampleTransportRequests::Server_PairPort_Implementation(AQPBuildableDroneStation* port, AQPDroneStationInfo* partner)
{
	AQPDroneSubsystem* const drones = AQPDroneSubsystem::Get(GetWorld());
	if (HasOpen(port) && drones)
	{
		drones->Server_PairStations(port->GetInfo(), partner);
	}
}

void USampleTransportRequests::Server_TurnOver_Implementation()
{
	if (AQPWheeledVehicle* const truck = GetOpened<AQPWheeledVehicle>())
	{
		truck->TurnOverVehicle();
	}
}
