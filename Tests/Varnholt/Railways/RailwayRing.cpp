#include "RailwayRing.h"

FRailwayRing::FRailwayRing(
	UWorld* world, int32 numStations, int32 numPlatforms, UClass* platformType, const FVector& middle, int32 numTracksBetween)
	: FRailwayBench(world), NumPlatforms(numPlatforms), NumTracksBetween(numTracksBetween), PlatformType(platformType)
{
	constexpr double Width = 20000;
	const int32 tracksInSection = 5 + numTracksBetween;
	const int32 numSections = numStations / 2;
	const FVector east(1, 0, 0);
	const FVector north(0, 1, 0);
	const double length = numSections * tracksInSection * TrackLength;
	const FVector corner = middle - FVector(length, Width, 0) / 2;
	for (int32 index = 0; index < numSections; ++index)
	{
		LaySection(corner + east * (index * tracksInSection * TrackLength), east, -north);
	}
	const auto turn = [&](const FVector& begin, const FVector& direction)
	{
		const FVector turning = begin + (direction + north * direction.X) * (Width / 2);
		Trunk.Add(LayCurve(begin, direction, turning, north * direction.X));
		AddSignal(Trunk.Last(), 1);
		Trunk.Add(LayCurve(turning, north * direction.X, begin + north * (Width * direction.X), -direction));
		AddSignal(Trunk.Last(), 1);
	};
	turn(corner + east * length, east);
	for (int32 index = 0; index < numSections; ++index)
	{
		LaySection(corner + north * Width + east * (length - index * tracksInSection * TrackLength), -east, north);
	}
	turn(corner + north * Width, -east);
}

void FRailwayRing::LaySection(const FVector& begin, const FVector& direction, const FVector& outwards)
{
	constexpr double Aside = 1500;
	constexpr double PlatformLength = 1600;
	const auto getPlace = [&](double numTracks, double aside)
	{ return begin + direction * (numTracks * TrackLength) + outwards * aside; };
	constexpr int32 TracksInLongBlock = 7;
	for (int32 index = 0; index < 5 + NumTracksBetween; ++index)
	{
		Trunk.Add(LayOne(getPlace(index, 0), getPlace(index + 1, 0)));
		// Trains from the station join the ring after the fourth track.
		if (index < 5 ? index != 3 : (index - 4) % TracksInLongBlock == 0 || index == 4 + NumTracksBetween)
		{
			AddSignal(Trunk.Last(), 1);
		}
	}
	AQPBuildableRailroadTrack* const exit = LayCurve(getPlace(0, 0), direction, getPlace(1, Aside), direction);
	AddSignal(exit, 1);
	const FVector platforms = getPlace(3, Aside) - direction * (PlatformLength * (NumPlatforms + 1));
	LayOne(getPlace(1, Aside), platforms);
	Stations.Add(AddStation(getPlace(3, Aside), direction, NumPlatforms, PlatformType));
	LayCurve(getPlace(3, Aside), direction, getPlace(4, 0), direction);
	AddSignal(Stations.Last()->GetRailroadTrack(), 1);
}

void FRailwayRing::AddTrains(int32 count, int32 numCars, float secondsAtStations)
{
	for (int32 index = 0; index < count; ++index)
	{
		AQPBuildableRailroadTrack* const track = Trunk[index * Trunk.Num() / count];
		AQPTrain* const train = AddTrain(track, float(TrackLength) - 1000, numCars);
		TArray<AQPBuildableRailroadStation*> stops;
		for (int32 stop = 0; stop < 3; ++stop)
		{
			stops.Add(Stations[(index * 5 + stop * (1 + index % (Stations.Num() - 1))) % Stations.Num()]);
		}
		train->SetTrainName(FText::FromString(FString::Printf(TEXT("Train %d"), index)));
		Schedule(train, stops, secondsAtStations);
		Trains.Add(train);
	}
}
