#pragma once

#include "SampleThingRequests.h"
#include "SampleTransportRequests.generated.h"

class AQPBuildableDockingStation;
class AQPBuildableDroneStation;
class AQPDroneStationInfo;

/** What players set at truck stations and drone ports. */
UCLASS()
class SAMPLESCRIPTS_API USampleTransportRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** It loads trucks, or else unloads them. */
	UFUNCTION(Server, Reliable)
	void Server_SetLoadMode(AQPBuildableDockingStation* station, bool isInLoadMode);
	/** Where its drone flies; null for nowhere. */
	UFUNCTION(Server, Reliable)
	void Server_PairPort(AQPBuildableDroneStation* port, AQPDroneStationInfo* partner);
	/** The opened truck stands on its wheels again. */
	UFUNCTION(Server, Reliable)
	void Server_TurnOver();
};
