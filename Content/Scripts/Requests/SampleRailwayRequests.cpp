#include "SampleRailwayRequests.h"

#include "EngineUtils.h"
#include "Player/QPServerCall.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"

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

/** Returns the new index of the train's next stop after other stops were removed or moved, so that the train keeps its destination. */
static int32 FindNextStop(const TArray<FTimeTableStop>& before, int32 next, const TArray<FTimeTableStop>& after)
{
	if (!before.IsValidIndex(next))
	{
		return 0;
	}
	const int32 shorter = FMath::Min(before.Num(), after.Num());
	int32 sameAtBegin = 0;
	while (sameAtBegin < shorter && before[sameAtBegin].Station == after[sameAtBegin].Station)
	{
		++sameAtBegin;
	}
	int32 sameAtEnd = 0;
	while (sameAtEnd < shorter - sameAtBegin && before.Last(sameAtEnd).Station == after.Last(sameAtEnd).Station)
	{
		++sameAtEnd;
	}
	if (next < sameAtBegin)
	{
		return next;
	}
	if (next >= before.Num() - sameAtEnd)
	{
		return after.Num() - (before.Num() - next);
	}
	for (int32 index = sameAtBegin; index < after.Num() - sameAtEnd; ++index)
	{
		if (after[index].Station == before[next].Station)
		{
			return index;
		}
	}
	// The next stop itself was removed, so the one after it is next. After the last one follows the first.
	return sameAtBegin < after.Num() ? sameAtBegin : 0;
}

/** FromAfar, because the stations may be out of the player's reach. MaxEntries is high, because each stop may list many items. */
QP_SERVER_CALL(USampleRailwayRequests, Server_SetStops).FromAfar().MaxEntries(2000);
void USampleRailwayRequests::Server_SetStops_Implementation(AQPLocomotive* locomotive, const TArray<FTimeTableStop>& stops)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	const bool areSound = !stops.ContainsByPredicate([](const FTimeTableStop& stop)
		{ return !(stop.DockingRuleSet.DockForDuration >= 0 && stop.DockingRuleSet.DockForDuration < 1e6f); });
	if (train && areSound)
	{
		// A station may have been dismantled since the client sent the call.
		const TArray<FTimeTableStop> known =
			stops.FilterByPredicate([](const FTimeTableStop& stop) { return IsValid(stop.Station.Get()); });
		AQPRailroadTimeTable* const timeTable = train->HasTimeTable() ? train->GetTimeTable() : train->NewTimeTable();
		const int32 next = FindNextStop(timeTable->GetStops(), timeTable->GetCurrentStop(), known);
		if (timeTable->SetStops(known))
		{
			timeTable->SetCurrentStop(next);
		}
	}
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
