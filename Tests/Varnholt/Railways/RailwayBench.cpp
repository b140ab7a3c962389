#include "RailwayBench.h"

#include "EngineUtils.h"
#include "Power/QPPowerInfoComponent.h"
#include "Railways/QPBuildableTrainPlatformEmpty.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPTrainPlatformConnection.h"
#include "SampleContent.h"

template <typename T>
static T* Begin(UWorld* world, const TCHAR* type, const FVector& location)
{
	T* const building = world->SpawnActorDeferred<T>(LoadSample<T>(TEXT("Railways"), type), FTransform(location));
	building->bDeferBeginPlay = true;
	building->FinishSpawning(FTransform(location));
	return building;
}

TArray<AQPBuildableRailroadTrack*> FRailwayBench::GetTracks() const
{
	TArray<AQPBuildableRailroadTrack*> tracks;
	for (AQPBuildableRailroadTrack* const track : TActorRange<AQPBuildableRailroadTrack>(World))
	{
		if (track->HasActorBegunPlay() && !track->GetIsDismantled())
		{
			tracks.Add(track);
		}
	}
	return tracks;
}

TArray<AQPBuildableRailroadTrack*> FRailwayBench::Lay(const TArray<FVector>& points) const
{
	TArray<AQPBuildableRailroadTrack*> laid;
	for (int32 index = 1; index < points.Num(); ++index)
	{
		const FVector way = points[index] - points[index - 1];
		laid.Add(LayCurve(points[index - 1], way, points[index], way));
	}
	return laid;
}

AQPBuildableRailroadTrack* FRailwayBench::LayCurve(
	const FVector& begin, const FVector& beginDirection, const FVector& end, const FVector& endDirection) const
{
	const FVector way = end - begin;
	const FVector directions[] = {beginDirection.GetSafeNormal(), endDirection.GetSafeNormal()};
	// With this length of the tangents, the curve becomes an arc.
	const double turn = FMath::Acos(FMath::Clamp(directions[0] | directions[1], -1., 1.));
	const double length = way.Size() * (turn > 0.01 ? 2 * FMath::Tan(turn / 4) / FMath::Sin(turn / 2) : 1);
	AQPBuildableRailroadTrack* const track = Begin<AQPBuildableRailroadTrack>(World, TEXT("Build_Track"), begin);
	*track->GetMutableSplinePointData() = {{FVector::ZeroVector, directions[0] * length, directions[0] * length},
		{way, directions[1] * length, directions[1] * length}};
	for (int32 side = 0; side < 2; ++side)
	{
		const FVector outwards = side == 0 ? -directions[0] : directions[1];
		for (const AQPBuildableRailroadTrack* const other : GetTracks())
		{
			for (int32 otherEnd = 0; otherEnd < 2; ++otherEnd)
			{
				UQPRailroadTrackConnectionComponent* const connection = other->GetConnection(otherEnd);
				if (connection->GetConnectorLocation().Equals(side == 0 ? begin : end, 1) &&
					(connection->GetForwardVector() | outwards) < 0)
				{
					track->GetConnection(side)->AddConnection(connection);
				}
			}
		}
	}
	track->DeferredBeginPlay();
	return track;
}

AQPBuildableRailroadSignal* FRailwayBench::AddSignal(AQPBuildableRailroadTrack* track, int32 end, const TCHAR* type) const
{
	UQPRailroadTrackConnectionComponent* const connection = track->GetConnection(end);
	AQPBuildableRailroadSignal* const signal = Begin<AQPBuildableRailroadSignal>(World, type, connection->GetConnectorLocation());
	signal->AddGuardedConnection(connection);
	signal->DeferredBeginPlay();
	return signal;
}

AQPBuildableRailroadSwitchControl* FRailwayBench::AddLever(AQPBuildableRailroadTrack* track, int32 end) const
{
	UQPRailroadTrackConnectionComponent* const connection = track->GetConnection(end);
	AQPBuildableRailroadSwitchControl* const lever =
		Begin<AQPBuildableRailroadSwitchControl>(World, TEXT("Build_SwitchLever"), connection->GetConnectorLocation());
	lever->SetControlledConnection(connection);
	lever->DeferredBeginPlay();
	return lever;
}

AQPRailroadVehicle* FRailwayBench::AddVehicle(
	TSubclassOf<AQPRailroadVehicle> type, AQPBuildableRailroadTrack* track, float offset, float forward) const
{
	FVector location;
	FVector direction;
	track->GetWorldLocationAndDirectionAtDistance(offset, location, direction);
	const FTransform place((direction * forward).ToOrientationQuat(), location);
	AQPRailroadVehicle* const vehicle = World->SpawnActorDeferred<AQPRailroadVehicle>(type, place);
	vehicle->SetTrackPosition(FRailroadTrackPosition(track, offset, forward));
	vehicle->FinishSpawning(place);
	return vehicle;
}

AQPTrain* FRailwayBench::AddTrain(AQPBuildableRailroadTrack* track, float offset, int32 numCars, bool isShuttle) const
{
	const TSubclassOf<AQPRailroadVehicle> engine = LoadSample<AQPRailroadVehicle>(TEXT("Railways"), TEXT("BP_EngineCar"));
	const TSubclassOf<AQPRailroadVehicle> goods = LoadSample<AQPRailroadVehicle>(TEXT("Railways"), TEXT("BP_GoodsCar"));
	AQPRailroadVehicle* const locomotive = AddVehicle(engine, track, offset);
	AQPRailroadVehicle* last = locomotive;
	for (int32 index = 0; index < numCars + int32(isShuttle); ++index)
	{
		FRailroadTrackPosition position = last->GetTrackPosition();
		float moved = 0;
		AQPRailroadSubsystem::MoveTrackPosition(position, -last->GetLength(), moved);
		AQPRailroadVehicle* const car = index < numCars ? AddVehicle(goods, position.Track.Get(), position.Offset)
														: AddVehicle(engine, position.Track.Get(), position.Offset, -1);
		Subsystem->CoupleTrains(last, car);
		last = car;
	}
	return locomotive->GetTrain();
}

AQPBuildableRailroadStation* FRailwayBench::AddStation(
	const FVector& end, const FVector& direction, int32 numPlatforms, UClass* platformType) const
{
	constexpr double Length = 1600;
	const FVector way = direction.GetSafeNormal() * Length;
	AQPBuildableRailroadStation* station = nullptr;
	AQPBuildableTrainPlatform* last = nullptr;
	for (int32 index = 0; index <= numPlatforms; ++index)
	{
		const FVector exit = end - way * index;
		UClass* const type = index == 0     ? LoadSample<AQPBuildableTrainPlatform>(TEXT("Railways"), TEXT("Build_Station"))
							 : platformType ? platformType
											: AQPBuildableTrainPlatformEmpty::StaticClass();
		const FTransform place(way.ToOrientationQuat(), exit - way / 2);
		AQPBuildableTrainPlatform* const platform = World->SpawnActorDeferred<AQPBuildableTrainPlatform>(type, place);
		platform->bDeferBeginPlay = true;
		platform->FinishSpawning(place);
		platform->AssignRailroadTrack(LayOne(exit - way, exit));
		UQPTrainPlatformConnection* const front = platform->GetPlatformConnections()[1];
		front->SetComponentDirection(1);
		if (last)
		{
			front->SetConnectedTo(last->GetPlatformConnections()[0]);
			last->GetPlatformConnections()[0]->SetConnectedTo(front);
		}
		platform->DeferredBeginPlay();
		last = platform;
		station = station ? station : CastChecked<AQPBuildableRailroadStation>(platform);
	}
	station->GetPowerInfo()->SetBaseProduction(1e6f);
	return station;
}

TArray<AQPBuildableTrainPlatform*> FRailwayBench::GetPlatforms(const AQPBuildableRailroadStation* station)
{
	const uint8 direction = station->GetStationOutputConnection()->GetComponentDirection();
	TArray<AQPBuildableTrainPlatform*> platforms;
	const AQPBuildableTrainPlatform* last = station;
	while (AQPBuildableTrainPlatform* const next = last->GetConnectedPlatformInDirectionOf(direction))
	{
		platforms.Add(next);
		last = next;
	}
	return platforms;
}

bool FRailwayBench::Dock(AQPTrain* train, AQPBuildableRailroadStation* station, const FTrainDockingRuleSet& rules)
{
	// The train arrives at its last stop, and its next stop is already the first one.
	train->NewTimeTable()->SetStops({{station->GetStationIdentifier(), {}}, {station->GetStationIdentifier(), rules}});
	return station->StartDocking(CastChecked<AQPLocomotive>(train->GetFirstVehicle()), 0);
}

void FRailwayBench::Schedule(AQPTrain* train, const TArray<AQPBuildableRailroadStation*>& stations, float secondsAtStations) const
{
	TArray<FTimeTableStop> stops;
	for (const AQPBuildableRailroadStation* const station : stations)
	{
		stops.Add({station->GetStationIdentifier(), {.DockForDuration = secondsAtStations}});
	}
	train->NewTimeTable()->SetStops(stops);
	train->SetSelfDrivingEnabled(true);
}

bool FRailwayBench::RunUntilAllArrive(int32 numStops, float atMost, TFunctionRef<void()> step) const
{
	TArray<AQPTrain*> trains;
	Subsystem->GetAllTrains(trains);
	TArray<int32> remaining;
	TArray<int32> lastStops;
	for (const AQPTrain* const train : trains)
	{
		remaining.Add(numStops);
		lastStops.Add(train->GetTimeTable()->GetCurrentStop());
	}
	const double end = World->GetTimeSeconds() + atMost;
	while (World->GetTimeSeconds() < end)
	{
		step();
		bool isComplete = true;
		for (int32 index = 0; index < trains.Num(); ++index)
		{
			const int32 stop = trains[index]->GetTimeTable()->GetCurrentStop();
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

FString FRailwayBench::Describe() const
{
	TArray<AQPTrain*> trains;
	Subsystem->GetAllTrains(trains);
	FString text;
	for (const AQPTrain* const train : trains)
	{
		const FTrainAtcData& atc = train->GetAtcData();
		text += FString::Printf(TEXT("%s at %s: status %d, state %d, error %d, to stop %d, %.0f cm/s, next stop in %.0f cm\n"),
			*train->GetTrainName().ToString(), *train->GetFirstVehicle()->GetActorLocation().ToString(),
			int32(train->GetTrainStatus()), int32(train->GetSelfDrivingData().State), int32(train->GetSelfDrivingError()),
			train->GetTimeTable()->GetCurrentStop(), train->GetSimulationData().Velocity, atc.NextRestrictiveSignal.Distance);
	}
	return text;
}
