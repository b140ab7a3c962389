#pragma once

#include "Railways/QPRailroadTimeTable.h"
#include "SampleThingRequests.h"
#include "SampleRailwayRequests.generated.h"

class AQPBuildableRailroadStation;
class AQPBuildableTrainPlatformCargo;
class AQPLocomotive;

/** What players set at stations and platforms, and for the train whose locomotive they have open. */
UCLASS()
class SAMPLESCRIPTS_API USampleRailwayRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** Not one that another station has. */
	UFUNCTION(Server, Reliable)
	void Server_NameStation(AQPBuildableRailroadStation* station, const FString& name);
	/** Or whether it unloads. */
	UFUNCTION(Server, Reliable)
	void Server_SetLoads(AQPBuildableTrainPlatformCargo* platform, bool loads);
	/** The whole time table. */
	UFUNCTION(Server, Reliable)
	void Server_SetStops(AQPLocomotive* locomotive, const TArray<FTimeTableStop>& stops);
	/** Where the train goes now; on from there in turn. */
	UFUNCTION(Server, Reliable)
	void Server_SetNextStop(AQPLocomotive* locomotive, int32 stop);
	UFUNCTION(Server, Reliable)
	void Server_SetSelfDriving(AQPLocomotive* locomotive, bool isSelfDriving);
	/** Where somebody drives it and has stopped it at a station: to load there. */
	UFUNCTION(Server, Reliable)
	void Server_DockAtStation(AQPLocomotive* locomotive);
	/** With what it has, whatever it was to wait for. */
	UFUNCTION(Server, Reliable)
	void Server_LeaveStation(AQPLocomotive* locomotive);
	/** Several may be called the same. */
	UFUNCTION(Server, Reliable)
	void Server_NameTrain(AQPLocomotive* locomotive, const FString& name);
};
