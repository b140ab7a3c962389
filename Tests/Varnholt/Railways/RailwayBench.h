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
 * Lays lines in a server's world as players do it, but without their previews.
 *
 *	FRailwayBench railway(world);
 *	railway.Lay({{0, 0, 0}, {4000, 0, 0}, {8000, 0, 0}});
 */
class FRailwayBench
{
public:
	explicit FRailwayBench(UWorld* world) : World(world), Subsystem(AQPRailroadSubsystem::Get(world)) {}

	/** A straight track from each point to the next. Each joins the tracks that it meets head on. */
	TArray<AQPBuildableRailroadTrack*> Lay(const TArray<FVector>& points) const;
	AQPBuildableRailroadTrack* LayOne(const FVector& begin, const FVector& end) const { return Lay({begin, end})[0]; }
	/** Begins and ends in those directions. */
	AQPBuildableRailroadTrack* LayCurve(
		const FVector& begin, const FVector& beginDirection, const FVector& end, const FVector& endDirection) const;
	/** For trains that leave the track by that end. */
	AQPBuildableRailroadSignal* AddSignal(
		AQPBuildableRailroadTrack* track, int32 end, const TCHAR* type = TEXT("Build_BlockSignal")) const;
	AQPBuildableRailroadSwitchControl* AddLever(AQPBuildableRailroadTrack* track, int32 end) const;
	/** Looks along the track. */
	AQPRailroadVehicle* AddVehicle(TSubclassOf<AQPRailroadVehicle> type, AQPBuildableRailroadTrack* track, float offset) const;
	/** A locomotive, with its cars behind it. All look along the track. */
	AQPTrain* AddTrain(AQPBuildableRailroadTrack* track, float offset, int32 numCars = 0) const;
	/**
	 * A station whose track ends there, with so many platforms of that kind before it, seen from trains that come. It also drives the
	 * trains of its line: no other power is needed.
	 */
	AQPBuildableRailroadStation* AddStation(
		const FVector& end, const FVector& direction, int32 numPlatforms = 0, UClass* platformType = nullptr) const;
	/** Those behind the station, in the order of the cars that they serve. */
	static TArray<AQPBuildableTrainPlatform*> GetPlatforms(const AQPBuildableRailroadStation* station);
	/** The train stands there already. False: it has no car beside a platform. */
	static bool Dock(AQPTrain* train, AQPBuildableRailroadStation* station, const FTrainDockingRuleSet& rules);
	/** The train drives itself from one to the next. */
	void Schedule(AQPTrain* train, const TArray<AQPBuildableRailroadStation*>& stations, float secondsAtStations = 0) const;
	/** Runs until each train has been at so many more stations. False when some still have not after that many seconds. */
	bool RunUntilAllArrive(int32 numStops, float atMost, TFunctionRef<void()> step) const;
	/** What each train is about, for messages. */
	FString Describe() const;
	/** Those that stand. */
	TArray<AQPBuildableRailroadTrack*> GetTracks() const;

	UWorld* const World;
	AQPRailroadSubsystem* const Subsystem;
};
