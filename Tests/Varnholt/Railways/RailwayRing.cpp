#include "RailwayRing.h"

#include "Engine/World.h"
#include "Railways/QPRailroadTimeTable.h"

FRailwayRing::FRailwayRing(UWorld* world, int32 numStations, int32 numPlatforms) : FRailwayBench(world)
{
	constexpr double Width = 20000;
	constexpr int32 TracksInSection = 5;
	const int32 numSections = numStations / 2;
	const FVector east(1, 0, 0);
	const FVector north(0, 1, 0);
	const double length = numSections * TracksInSection * TrackLength;
	const FVector corner(-length / 2, -Width / 2, 0);
	for (int32 index = 0; index < numSections; ++index)
	{
		LaySection(corner + east * (index * TracksInSection * TrackLength), east, -north, numPlatforms);
	}
	const auto turn = [&](const FVector& begin, const FVector& direction)
	{
		const FVector middle = begin + (direction + north * direction.X) * (Width / 2);
		Trunk.Add(LayCurve(begin, direction, middle, north * direction.X));
		AddSignal(Trunk.Last(), 1);
		Trunk.Add(LayCurve(middle, north * direction.X, begin + north * (Width * direction.X), -direction));
		AddSignal(Trunk.Last(), 1);
	};
	turn(corner + east * length, east);
	for (int32 index = 0; index < numSections; ++index)
	{
		LaySection(corner + north * Width + east * (length - index * TracksInSection * TrackLength), -east, north, numPlatforms);
	}
	turn(corner + north * Width, -east);
}

void FRailwayRing::LaySection(const FVector& begin, const FVector& direction, const FVector& outwards, int32 numPlatforms)
{
	constexpr double Aside = 1500;
	constexpr double PlatformLength = 1600;
	const auto getPlace = [&](double numTracks, double aside)
	{ return begin + direction * (numTracks * TrackLength) + outwards * aside; };
	for (int32 index = 0; index < 5; ++index)
	{
		Trunk.Add(LayOne(getPlace(index, 0), getPlace(index + 1, 0)));
		// Trains that come from the station join behind the fourth.
		if (index != 3)
		{
			AddSignal(Trunk.Last(), 1);
		}
	}
	AQPBuildableRailroadTrack* const exit = LayCurve(getPlace(0, 0), direction, getPlace(1, Aside), direction);
	AddSignal(exit, 1);
	const FVector platforms = getPlace(3, Aside) - direction * (PlatformLength * (numPlatforms + 1));
	LayOne(getPlace(1, Aside), platforms);
	Stations.Add(AddStation(getPlace(3, Aside), direction, numPlatforms));
	LayCurve(getPlace(3, Aside), direction, getPlace(4, 0), direction);
	AddSignal(Stations.Last()->GetRailroadTrack(), 1);
}

void FRailwayRing::AddTrains(int32 count, int32 numCars)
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
		Schedule(train, stops);
		Trains.Add(train);
	}
}

bool FRailwayRing::RunUntilAllArrive(int32 numStops, float atMost, TFunctionRef<void()> step) const
{
	TArray<int32> remaining;
	TArray<int32> lastStops;
	for (const AQPTrain* const train : Trains)
	{
		remaining.Add(numStops);
		lastStops.Add(train->GetTimeTable()->GetCurrentStop());
	}
	const double end = World->GetTimeSeconds() + atMost;
	while (World->GetTimeSeconds() < end)
	{
		step();
		bool isComplete = true;
		for (int32 index = 0; index < Trains.Num(); ++index)
		{
			const int32 stop = Trains[index]->GetTimeTable()->GetCurrentStop();
			remaining[index] -= int32(Exchange(lastStops[index], stop) != stop);
			isComplete &= remaining[index] <= 0;
		}
		if (isComplete)
		{
			return true;
		}
	}
	return false;
}

FString FRailwayRing::Describe() const
{
	FString text;
	for (const AQPTrain* const train : Trains)
	{
		const FTrainAtcData& atc = train->GetAtcData();
		text += FString::Printf(TEXT("%s at %s: status %d, state %d, error %d, to stop %d, %.0f cm/s, next stop in %.0f cm\n"),
			*train->GetTrainName().ToString(), *train->GetFirstVehicle()->GetActorLocation().ToString(),
			int32(train->GetTrainStatus()), int32(train->GetSelfDrivingData().State), int32(train->GetSelfDrivingError()),
			train->GetTimeTable()->GetCurrentStop(), train->GetSimulationData().Velocity, atc.NextRestrictiveSignal.Distance);
	}
	return text;
}
