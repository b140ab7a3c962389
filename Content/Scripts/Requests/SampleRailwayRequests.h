#pragma once

#include "Railways/QPRailroadTimeTable.h"
#include "SampleThingRequests.h"
#include "SampleRailwayRequests.generated.h"

class AQPBuildableRailroadStation;
class AQPBuildableTrainPlatformCargo;
class AQPLocomotive;
class AQPTrain;

UENUM()
enum class ESampleStopChange : uint8
{
	/** Adds a stop at the end. */
	Add,
	Remove,
	/** Swaps the stop with the previous one. */
	MoveUp,
	SetSeconds,
	WaitUntilLoaded,
	WaitForBoth,
	IgnoreBlocked,
	Load,
	Unload
};

/** A player's change of one stop in a timetable. */
USTRUCT()
struct FSampleStopChange
{
	GENERATED_BODY()

	/** Does nothing if the stop was removed in the meantime. */
	void Apply(TArray<FTimeTableStop>& stops) const;

	UPROPERTY()
	ESampleStopChange Kind = ESampleStopChange::Add;
	/** Only for Add. */
	UPROPERTY()
	TObjectPtr<AQPTrainStationIdentifier> Station;
	/** Only for SetSeconds. */
	UPROPERTY()
	float Seconds = 0.f;
	/** True if the rule applies, or if the train may load or unload the item. */
	UPROPERTY()
	bool IsOn = false;
	/** Only for Load and Unload. Null removes all restrictions. */
	UPROPERTY()
	TSubclassOf<UQPItemDescriptor> Item;
	/** ID of the stop. For Add, the ID that the new stop will have. */
	UPROPERTY()
	FGuid Id;
};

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
	/** Returns the stops of the train. Includes changes of this player that the server has not answered yet. */
	TArray<FTimeTableStop> GetStops(const AQPTrain& train) const;
	/** Sends the change to the server, and already shows it to this player. `index` is INDEX_NONE for a new stop. */
	void ChangeStop(AQPLocomotive* locomotive, int32 index, FSampleStopChange change);
	/** Changes the timetable. Other players may change the same timetable at the same time. */
	UFUNCTION(Server, Reliable)
	void Server_ChangeStop(AQPLocomotive* locomotive, const FSampleStopChange& change);
	/** Sends the train to the stop with this ID. It continues from there in order. */
	UFUNCTION(Server, Reliable)
	void Server_SetNextStop(AQPLocomotive* locomotive, const FGuid& id);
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

private:
	/** Train whose timetable this player changed last. */
	TWeakObjectPtr<const AQPTrain> mChangedTrain;
	/** Stops of mChangedTrain after this change. */
	UPROPERTY()
	TArray<FTimeTableStop> mOwnStops;
	/** Time until which the player sees mOwnStops, because the server's stops may be older. */
	double mOwnStopsUntil = 0.;
};
