#include "RailwayBench.h"

#include "EngineUtils.h"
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
		AQPBuildableRailroadTrack* const track = Begin<AQPBuildableRailroadTrack>(World, TEXT("Build_Track"), points[index - 1]);
		*track->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
		for (int32 end = 0; end < 2; ++end)
		{
			const FVector outwards = end == 0 ? -way : way;
			for (const AQPBuildableRailroadTrack* const other : GetTracks())
			{
				for (int32 otherEnd = 0; otherEnd < 2; ++otherEnd)
				{
					UQPRailroadTrackConnectionComponent* const connection = other->GetConnection(otherEnd);
					if (connection->GetConnectorLocation().Equals(points[index - 1 + end], 1) &&
						(connection->GetForwardVector() | outwards) < 0)
					{
						track->GetConnection(end)->AddConnection(connection);
					}
				}
			}
		}
		track->DeferredBeginPlay();
		laid.Add(track);
	}
	return laid;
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
	TSubclassOf<AQPRailroadVehicle> type, AQPBuildableRailroadTrack* track, float offset) const
{
	FVector location;
	FVector direction;
	track->GetWorldLocationAndDirectionAtDistance(offset, location, direction);
	const FTransform place(direction.ToOrientationQuat(), location);
	AQPRailroadVehicle* const vehicle = World->SpawnActorDeferred<AQPRailroadVehicle>(type, place);
	vehicle->SetTrackPosition(FRailroadTrackPosition(track, offset, 1));
	vehicle->FinishSpawning(place);
	return vehicle;
}
