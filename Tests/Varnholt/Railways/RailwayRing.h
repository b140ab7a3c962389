#pragma once

#include "RailwayBench.h"

/**
 * A one-way ring with stations beside it, each on a track of its own between two switches:
 *
 *	    ____[station]____
 *	 __/_________________\__
 *
 * Block signals stand at every joint, so that a switch and the tracks that meet there are one block.
 */
class FRailwayRing : public FRailwayBench
{
public:
	/** An even number of stations, half of them on each side, with that many more tracks from each to the next. */
	FRailwayRing(UWorld* world, int32 numStations, int32 numPlatforms = 0, UClass* platformType = nullptr,
		const FVector& middle = FVector::ZeroVector, int32 numTracksBetween = 0);

	/** Trains of that many cars, one behind the other, each with another way from station to station. */
	void AddTrains(int32 count, int32 numCars, float secondsAtStations = 0);

	TArray<AQPBuildableRailroadStation*> Stations;
	/** Without those of the stations, in the order in which trains come by. */
	TArray<AQPBuildableRailroadTrack*> Trunk;
	TArray<AQPTrain*> Trains;

	static constexpr double TrackLength = 8000;

private:
	void LaySection(const FVector& begin, const FVector& direction, const FVector& outwards);

	const int32 NumPlatforms;
	const int32 NumTracksBetween;
	UClass* const PlatformType;
};
