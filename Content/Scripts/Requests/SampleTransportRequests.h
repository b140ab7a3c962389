#pragma once

#include "SampleThingRequests.h"
#include "SampleTransportRequests.generated.h"

class AQPBuildableDockingStation;
class AQPBuildableDroneStation;
class AQPDroneStationInfo;

/** Requests for truck stations, drone stations and trucks. */
UCLASS()
class SAMPLESCRIPTS_API USampleTransportRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** Makes the station load trucks, or unload them. */
	UFUNCTION(Server, Reliable)
	void Server_SetLoadMode(AQPBuildableDockingStation* station, bool isInLoadMode);
	/** Sets the drone station to which the drone flies. Null for none. */
	UFUNCTION(Server, Reliable)
	void Server_PairPort(AQPBuildableDroneStation* port, AQPDroneStationInfo* partner);
	/** Puts the opened truck back on its wheels. */
	UFUNCTION(Server, Reliable)
	void Server_TurnOver();
};
