#pragma once

#include "Railways/QPBuildableRailroadSignal.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadSwitchControl.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrain.h"

/**
 * Builds railways on a server as players do, but without building previews.
 *
 *	FRailwayBench railway(world);
 *	railway.Lay({{0, 0, 0}, {4000, 0, 0}, {8000, 0, 0}});
 */
class FRailwayBench
{
public:
	explicit FRailwayBench(UWorld* world) : World(world), Subsystem(AQPRailroadSubsystem::Get(world)) {}

	/** Adds a straight track between each pair of neighboring points. Tracks that meet end to end are connected. */
	TArray<AQPBuildableRailroadTrack*> Lay(const TArray<FVector>& points) const;
	AQPBuildableRailroadTrack* LayOne(const FVector& begin, const FVector& end) const { return Lay({begin, end})[0]; }
	/** Adds a curve with these directions at its ends. */
	AQPBuildableRailroadTrack* LayCurve(
		const FVector& begin, const FVector& beginDirection, const FVector& end, const FVector& endDirection) const;
	/** Adds a signal for trains that leave the track at this end. */
	AQPBuildableRailroadSignal* AddSignal(
		AQPBuildableRailroadTrack* track, int32 end, const TCHAR* type = TEXT("Build_BlockSignal")) const;
	AQPBuildableRailroadSwitchControl* AddLever(AQPBuildableRailroadTrack* track, int32 end) const;
	/** Adds a vehicle that faces along the track, or against it if `forward` is -1. */
	AQPRailroadVehicle* AddVehicle(
		TSubclassOf<AQPRailroadVehicle> type, AQPBuildableRailroadTrack* track, float offset, float forward = 1) const;
	/** Adds a locomotive with cars behind it. All face along the track. With `isShuttle`, a locomotive that faces back comes last. */
	AQPTrain* AddTrain(AQPBuildableRailroadTrack* track, float offset, int32 numCars = 0, bool isShuttle = false) const;
	/**
	 * Adds a station whose track ends at `end`. Arriving trains pass the platforms first. The station also powers the trains on its line.
	 */
	AQPBuildableRailroadStation* AddStation(
		const FVector& end, const FVector& direction, int32 numPlatforms = 0, UClass* platformType = nullptr) const;
	/** Returns the platforms behind the station, in the order of the cars that they serve. */
	static TArray<AQPBuildableTrainPlatform*> GetPlatforms(const AQPBuildableRailroadStation* station);
	/** Docks a train that already stands at the station. Returns false if no car is beside a platform. */
	static bool Dock(AQPTrain* train, AQPBuildableRailroadStation* station, const FTrainDockingRuleSet& rules);
	/** Lets the train drive itself between these stations. */
	void Schedule(AQPTrain* train, const TArray<AQPBuildableRailroadStation*>& stations, float secondsAtStations = 0) const;
	/** Runs until each train has made this many more stops. Returns false if that takes longer than `atMost` seconds. */
	bool RunUntilAllArrive(int32 numStops, float atMost, TFunctionRef<void()> step) const;
	/** Describes the state of each train, for failure messages. */
	FString Describe() const;
	/** Returns all tracks that are not dismantled. */
	TArray<AQPBuildableRailroadTrack*> GetTracks() const;

	UWorld* const World;
	AQPRailroadSubsystem* const Subsystem;
};
