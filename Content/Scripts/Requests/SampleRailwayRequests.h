#pragma once

#include "Railways/QPRailroadTimeTable.h"
#include "SampleThingRequests.h"
#include "SampleRailwayRequests.generated.h"

class AQPBuildableRailroadStation;
class AQPBuildableTrainPlatformCargo;
class AQPLocomotive;

/** Requests for stations and platforms, and for the train whose locomotive the player has open. */
UCLASS()
class SAMPLESCRIPTS_API USampleRailwayRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	/** Renames the station. Ignored if another station has the name. */
	UFUNCTION(Server, Reliable)
	void Server_NameStation(AQPBuildableRailroadStation* station, const FString& name);
	/** Sets whether the platform loads or unloads trains. */
	UFUNCTION(Server, Reliable)
	void Server_SetLoads(AQPBuildableTrainPlatformCargo* platform, bool loads);
	/**
	 * Client: requests a change from `seen`, the stops that the player saw, to `wanted`. Changes that other players make at the same time
	 * remain.
	 *
	 * @param all   the whole new timetable, including the player's other pending changes. Only used by older servers
	 */
	void ChangeStops(AQPLocomotive* locomotive, const TArray<FTimeTableStop>& seen, const TArray<FTimeTableStop>& wanted,
		const TArray<FTimeTableStop>& all);
	/** Use ChangeStops instead. Older clients send the whole new timetable. */
	UFUNCTION(Server, Reliable)
	void Server_SetStops(AQPLocomotive* locomotive, const TArray<FTimeTableStop>& stops);
	/** Sends the train to that stop. It continues from there in order. */
	UFUNCTION(Server, Reliable)
	void Server_SetNextStop(AQPLocomotive* locomotive, int32 stop);
	UFUNCTION(Server, Reliable)
	void Server_SetSelfDriving(AQPLocomotive* locomotive, bool isSelfDriving);
	/** Docks a train that a player has driven to a station and stopped there, so that it is loaded. */
	UFUNCTION(Server, Reliable)
	void Server_DockAtStation(AQPLocomotive* locomotive);
	/** Makes the train leave immediately, even if it is still waiting for goods. */
	UFUNCTION(Server, Reliable)
	void Server_LeaveStation(AQPLocomotive* locomotive);
	/** Renames the train. Several trains may have the same name. */
	UFUNCTION(Server, Reliable)
	void Server_NameTrain(AQPLocomotive* locomotive, const FString& name);
};
