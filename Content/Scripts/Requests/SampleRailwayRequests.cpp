#include "SampleRailwayRequests.h"

#include "EngineUtils.h"
#include "Player/QPServerCall.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "SampleTimeTableVersions.h"

QP_SERVER_CALL(USampleRailwayRequests, Server_NameStation);
void USampleRailwayRequests::Server_NameStation_Implementation(AQPBuildableRailroadStation* station, const FString& name)
{
	const FString wanted = TidyName(name);
	if (!HasOpen(station) || wanted.IsEmpty())
	{
		return;
	}
	for (const AQPTrainStationIdentifier* const other : TActorRange<AQPTrainStationIdentifier>(GetWorld()))
	{
		if (other->GetStation() != station && other->GetStationName().ToString().Equals(wanted, ESearchCase::IgnoreCase))
		{
			return;
		}
	}
	station->GetStationIdentifier()->SetStationName(FText::FromString(wanted));
}

QP_SERVER_CALL(USampleRailwayRequests, Server_SetLoads);
void USampleRailwayRequests::Server_SetLoads_Implementation(AQPBuildableTrainPlatformCargo* platform, bool loads)
{
	if (HasOpen(platform))
	{
		platform->SetIsInLoadMode(loads);
	}
}

// Older servers replace the whole timetable with the stops that they receive. So ChangeStops sends two calls of Server_SetStops. They
// contain an additional stop without a station, whose duration tells which servers read the call:
//
//   seen stops, Border, wanted stops     Newer servers. Older ones ignore the call, because the duration is negative.
//   all stops, ForOlderServers           Older servers, which drop the additional stop. Newer ones ignore the call.
//
// Older clients only send all stops, without an additional one.

static constexpr float Border = -1.f;
static constexpr float ForOlderServers = 999999.f;

static FTimeTableStop MakeMark(float duration)
{
	FTimeTableStop mark;
	mark.DockingRuleSet.DockForDuration = duration;
	return mark;
}

static bool IsMark(const FTimeTableStop& stop, float duration)
{
	return !stop.Station && stop.DockingRuleSet.DockForDuration == duration;
}

void USampleRailwayRequests::ChangeStops(AQPLocomotive* locomotive, const TArray<FTimeTableStop>& seen,
	const TArray<FTimeTableStop>& wanted, const TArray<FTimeTableStop>& all)
{
	TArray<FTimeTableStop> stops = seen;
	stops.Add(MakeMark(Border));
	stops.Append(wanted);
	Server_SetStops(locomotive, stops);
	stops = all;
	stops.Add(MakeMark(ForOlderServers));
	Server_SetStops(locomotive, stops);
}

/** FromAfar, because the stations may be out of the player's reach. MaxEntries has to be enough for two timetables. */
QP_SERVER_CALL(USampleRailwayRequests, Server_SetStops).FromAfar().MaxEntries(2 * USampleTimeTableVersions::MaxEntries + 1);
void USampleRailwayRequests::Server_SetStops_Implementation(AQPLocomotive* locomotive, const TArray<FTimeTableStop>& stops)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	if (!train || (!stops.IsEmpty() && IsMark(stops.Last(), ForOlderServers)))
	{
		return;
	}
	const int32 border = stops.IndexOfByPredicate([](const FTimeTableStop& stop) { return IsMark(stop, Border); });
	TArray<FTimeTableStop> seen;
	TArray<FTimeTableStop> wanted;
	for (int32 index = 0; index < stops.Num(); ++index)
	{
		const float duration = stops[index].DockingRuleSet.DockForDuration;
		if (index != border && !(duration >= 0 && duration < 1e6f))
		{
			return;
		}
		// A station may have been dismantled since the client sent the call.
		if (IsValid(stops[index].Station.Get()))
		{
			(index < border ? seen : wanted).Add(stops[index]);
		}
	}
	if (USampleTimeTableVersions::IsTooLong(seen) || USampleTimeTableVersions::IsTooLong(wanted))
	{
		return;
	}
	if (!train->GetTimeTable())
	{
		// If the player saw stops, the train was split, and its timetable stayed with the other part.
		train->NewTimeTable()->SetStops(seen);
	}
	USampleTimeTableVersions& versions = USampleTimeTableVersions::Get(*train->GetTimeTable());
	border == INDEX_NONE ? versions.ChangeUnknown(wanted, this) : versions.Change(seen, wanted);
}

QP_SERVER_CALL(USampleRailwayRequests, Server_SetNextStop);
void USampleRailwayRequests::Server_SetNextStop_Implementation(AQPLocomotive* locomotive, int32 stop)
{
	const AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	if (train && train->HasTimeTable() && train->GetTimeTable()->IsValidStop(stop))
	{
		train->GetTimeTable()->SetCurrentStop(stop);
	}
}

QP_SERVER_CALL(USampleRailwayRequests, Server_SetSelfDriving);
void USampleRailwayRequests::Server_SetSelfDriving_Implementation(AQPLocomotive* locomotive, bool isSelfDriving)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	if (train)
	{
		train->SetSelfDrivingEnabled(isSelfDriving);
	}
}

QP_SERVER_CALL(USampleRailwayRequests, Server_DockAtStation);
void USampleRailwayRequests::Server_DockAtStation_Implementation(AQPLocomotive* locomotive)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	// The train may have moved on since the player saw the button.
	if (train && !train->IsSelfDrivingEnabled() && train->GetDockingState() == ETrainDockingState::TDS_ReadyToDock)
	{
		train->Dock();
	}
}

QP_SERVER_CALL(USampleRailwayRequests, Server_LeaveStation);
void USampleRailwayRequests::Server_LeaveStation_Implementation(AQPLocomotive* locomotive)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	if (train)
	{
		train->CancelDockingSequence();
	}
}

QP_SERVER_CALL(USampleRailwayRequests, Server_NameTrain);
void USampleRailwayRequests::Server_NameTrain_Implementation(AQPLocomotive* locomotive, const FString& name)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	const FString wanted = TidyName(name);
	if (train && !wanted.IsEmpty())
	{
		train->SetTrainName(FText::FromString(wanted));
	}
}
