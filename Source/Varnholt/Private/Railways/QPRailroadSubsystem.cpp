#include "Railways/QPRailroadSubsystem.h"

#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSignalBlock.h"
#include "Railways/QPRailroadTickSettings.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainScheduler.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Saving/SaveCustomVersion.h"

AQPRailroadSubsystem::AQPRailroadSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = true;
	PrimaryActorTick.TickGroup = TG_PrePhysics;
}

AQPRailroadSubsystem* AQPRailroadSubsystem::Get(const UObject* worldContext)
{
	return Get(worldContext ? worldContext->GetWorld() : nullptr);
}

AQPRailroadSubsystem* AQPRailroadSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const gameState = IsValid(world) ? world->GetGameState<AQPGameState>() : nullptr;
	return gameState ? gameState->GetRailroadSubsystem() : nullptr;
}

void AQPRailroadSubsystem::Init()
{
	check(mTrainScheduler == nullptr);
	mTrainScheduler = GetWorld()->SpawnActor<AQPTrainScheduler>();
	InitializeStationNames();
}

void AQPRailroadSubsystem::Serialize(FArchive& archive)
{
	archive.UsingCustomVersion(FSaveCustomVersion::GUID);
	Super::Serialize(archive);
}

void AQPRailroadSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPRailroadSubsystem, mTrainStationIdentifiers);
	DOREPLIFETIME(AQPRailroadSubsystem, mTrains);
}

void AQPRailroadSubsystem::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority() && mTrainScheduler)
	{
		mTrainScheduler->Destroy();
	}
	Super::EndPlay(reason);
}

void AQPRailroadSubsystem::Tick(float dt)
{
	Super::Tick(dt);
	if (HasAuthority())
	{
		TickTrackGraphs(dt);
		TickTrainDriving(dt);
		if (mTrainScheduler)
		{
			mTrainScheduler->TickScheduler();
		}
	}
	if (!mBlockVisualizationRequesters.IsEmpty() || mBlockVisualizationAlways)
	{
		TickBlockVisualization();
	}
	PreTickTrainMovement(dt);
	const FFactorySteps steps = UQPRailroadTickSettings::CutTime(dt);
	for (int32 step = 0; step < steps.Count; ++step)
	{
		TickTrainMovement(steps.GetLength());
	}
	PostTickTrainMovement(steps.Time);
}

bool AQPRailroadSubsystem::MoveTrackPosition(FRailroadTrackPosition& inout_position, float delta, float& out_moved, float endStop)
{
	constexpr float Nothing = 0.0001f;
	constexpr float NoLength = 1e-8f;
	// Reached only with an impossible speed or position from a damaged save.
	constexpr int32 MostTracks = 1000;
	out_moved = 0;
	if (!inout_position.IsValid())
	{
		return false;
	}
	float remaining = delta;
	for (int32 numTracks = 0; FMath::Abs(remaining) > Nothing; ++numTracks)
	{
		AQPBuildableRailroadTrack* const track = inout_position.Track.Get();
		const float length = track->GetLength();
		const float step = remaining * inout_position.Forward;
		const float target = inout_position.Offset + step;
		if (FMath::Abs(length) <= NoLength || step == 0)
		{
			break;
		}
		const bool isTowardsEnd = step > 0;
		const float room = isTowardsEnd ? length - target : target;
		if (room >= endStop)
		{
			inout_position.Offset = target;
			break;
		}

		const UQPRailroadTrackConnectionComponent* const end = track->GetConnection(isTowardsEnd ? 1 : 0);
		const UQPRailroadTrackConnectionComponent* next = end->GetConnection();
		if (!next && !track->HasAuthority())
		{
			next = UQPRailroadTrackConnectionComponent::FindProbableClientConnection(end);
		}
		if (!IsValid(next) || !next->GetTrack() || numTracks == MostTracks)
		{
			// There is no next track, so the position stops at the distance endStop from the end of this track.
			inout_position.Offset = isTowardsEnd ? length - endStop : endStop;
			out_moved = delta - remaining;
			return false;
		}
		if (room >= 0)
		{
			inout_position.Offset = target;
			break;
		}
		const float forward = inout_position.Forward;
		remaining = isTowardsEnd ? (target - length) * forward : target * forward;
		inout_position = next->GetTrackPosition();
		inout_position.Forward *= isTowardsEnd ? forward : -forward;
	}
	out_moved = delta;
	return true;
}

// Trains and stations

void AQPRailroadSubsystem::GetAllTrains(TArray<AQPTrain*>& out_trains) const
{
	out_trains = TArray<AQPTrain*>(mTrains);
}

void AQPRailroadSubsystem::GetTrains(int32 trackID, TArray<AQPTrain*>& out_trains) const
{
	for (AQPTrain* const train : mTrains)
	{
		if (trackID != INDEX_NONE && train && train->GetTrackGraphID() == trackID)
		{
			out_trains.Add(train);
		}
	}
}

void AQPRailroadSubsystem::GetAllTrainStations(TArray<AQPTrainStationIdentifier*>& out_stations) const
{
	out_stations = TArray<AQPTrainStationIdentifier*>(mTrainStationIdentifiers);
}

void AQPRailroadSubsystem::GetTrainStations(int32 trackID, TArray<AQPTrainStationIdentifier*>& out_stations) const
{
	for (AQPTrainStationIdentifier* const station : mTrainStationIdentifiers)
	{
		if (trackID != INDEX_NONE && IsValid(station) && station->GetTrackGraphID() == trackID)
		{
			out_stations.Add(station);
		}
	}
}

void AQPRailroadSubsystem::PurgeInvalidStationsFromTimeTables()
{
	for (const AQPTrain* const train : mTrains)
	{
		if (AQPRailroadTimeTable* const timeTable = train ? train->GetTimeTable() : nullptr)
		{
			timeTable->PurgeInvalidStops();
		}
	}
}
