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

/** Stations, too. Each stop may list what it loads and unloads. */
QP_SERVER_CALL(USampleRailwayRequests, Server_SetStops).FromAfar().MaxEntries(2000);
void USampleRailwayRequests::Server_SetStops_Implementation(AQPLocomotive* locomotive, const TArray<FTimeTableStop>& stops)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	const bool areSound = !stops.ContainsByPredicate(
		[](const FTimeTableStop& stop)
		{
			return !IsValid(stop.Station.Get()) ||
				   !(stop.DockingRuleSet.DockForDuration >= 0 && stop.DockingRuleSet.DockForDuration < 1e6f);
		});
	if (train && areSound)
	{
		(train->HasTimeTable() ? train->GetTimeTable() : train->NewTimeTable())->SetStops(stops);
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
	// It may have rolled on since the player saw the button.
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
