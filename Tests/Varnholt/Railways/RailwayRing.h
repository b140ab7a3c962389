#pragma once

#include "RailwayBench.h"

/**
 * A one-way ring with stations beside it. Each station has its own track between two switches:
 *
 *	    ____[station]____
 *	 __/_________________\__
 *
 * Block signals stand at every joint, so that a switch and the tracks that meet there are one block.
 */
class FRailwayRing : public FRailwayBench
{
public:
	/** Needs an even number of stations. Half of them lie on each side, with `numTracksBetween` more tracks between neighbors. */
	FRailwayRing(UWorld* world, int32 numStations, int32 numPlatforms = 0, UClass* platformType = nullptr,
		const FVector& middle = FVector::ZeroVector, int32 numTracksBetween = 0);

	/** Adds trains behind each other. Each has another order of stations. */
	void AddTrains(int32 count, int32 numCars, float secondsAtStations = 0);

	TArray<AQPBuildableRailroadStation*> Stations;
	/** Tracks of the ring without those of the stations, in the order in which trains pass them. */
	TArray<AQPBuildableRailroadTrack*> Trunk;
	TArray<AQPTrain*> Trains;

	static constexpr double TrackLength = 8000;

private:
	void LaySection(const FVector& begin, const FVector& direction, const FVector& outwards);

	const int32 NumPlatforms;
	const int32 NumTracksBetween;
	UClass* const PlatformType;
};
