#include "SampleRailwayRequests.h"

#include "Engine/World.h"
#include "EngineUtils.h"
#include "Player/QPServerCall.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"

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

void USampleRailwayRequests::Server_SetLoads_Implementation(AQPBuildableTrainPlatformCargo* platform, bool loads)
{
	if (HasOpen(platform))
	{
		platform->SetIsInLoadMode(loads);
	}
}

static int32 FindStop(const TArray<FTimeTableStop>& stops, const FGuid& id)
{
	return stops.IndexOfByPredicate([&id](const FTimeTableStop& stop) { return stop.Id == id; });
}

void FSampleStopChange::Apply(TArray<FTimeTableStop>& stops) const
{
	const int32 index = FindStop(stops, Id);
	if (index == INDEX_NONE)
	{
		if (Kind == ESampleStopChange::Add)
		{
			stops.Add({Station, {}, Id});
		}
		return;
	}
	FTrainDockingRuleSet& rules = stops[index].DockingRuleSet;
	switch (Kind)
	{
	case ESampleStopChange::Add:
		break;
	case ESampleStopChange::Remove:
		stops.RemoveAt(index);
		break;
	case ESampleStopChange::MoveUp:
		stops.Swap(index, FMath::Max(index - 1, 0));
		break;
	case ESampleStopChange::SetSeconds:
		rules.DockForDuration = Seconds;
		break;
	case ESampleStopChange::WaitUntilLoaded:
		rules.DockingDefinition =
			IsOn ? ETrainDockingDefinition::TDD_FullyLoadUnload : ETrainDockingDefinition::TDD_LoadUnloadOnce;
		rules.IsDurationAndRule = IsOn;
		break;
	case ESampleStopChange::WaitForBoth:
		rules.IsDurationAndRule = IsOn;
		break;
	case ESampleStopChange::IgnoreBlocked:
		rules.IgnoreFullLoadUnloadIfTransferBlockedByFilters = IsOn;
		break;
	case ESampleStopChange::Load:
	case ESampleStopChange::Unload:
		TArray<TSubclassOf<UQPItemDescriptor>>& items =
			Kind == ESampleStopChange::Load ? rules.LoadFilterDescriptors : rules.UnloadFilterDescriptors;
		items.RemoveAll([this](const TSubclassOf<UQPItemDescriptor>& item) { return !Item || item == Item; });
		if (Item && IsOn)
		{
			items.Add(Item);
		}
		break;
	}
}

TArray<FTimeTableStop> USampleRailwayRequests::GetStops(const AQPTrain& train) const
{
	if (mChangedTrain == &train && GetWorld()->GetRealTimeSeconds() < mOwnStopsUntil)
	{
		return mOwnStops;
	}
	return train.GetTimeTable() ? train.GetTimeTable()->GetStops() : TArray<FTimeTableStop>();
}

void USampleRailwayRequests::ChangeStop(AQPLocomotive* locomotive, int32 index, FSampleStopChange change)
{
	// Longer than most round trips
	constexpr double UntilAnswered = 1.5;
	mOwnStops = GetStops(*locomotive->GetTrain());
	mChangedTrain = locomotive->GetTrain();
	change.Id = mOwnStops.IsValidIndex(index) ? mOwnStops[index].Id : FGuid::NewGuid();
	change.Apply(mOwnStops);
	mOwnStopsUntil = GetWorld()->GetRealTimeSeconds() + UntilAnswered;
	Server_ChangeStop(locomotive, change);
}

/** FromAfar, because the station may be out of the player's reach. */
QP_SERVER_CALL(USampleRailwayRequests, Server_ChangeStop).FromAfar();
void USampleRailwayRequests::Server_ChangeStop_Implementation(AQPLocomotive* locomotive, const FSampleStopChange& change)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	const bool hasStation = change.Kind != ESampleStopChange::Add || IsValid(change.Station.Get());
	if (!train || !hasStation || !(change.Seconds >= 0.f && change.Seconds < 1e6f))
	{
		return;
	}
	AQPRailroadTimeTable& timeTable = *train->NewTimeTable();
	const int32 next = timeTable.GetCurrentStop();
	const FGuid nextId = timeTable.GetStop(next).Id;
	TArray<FTimeTableStop> stops = timeTable.GetStops();
	change.Apply(stops);
	// Limits the number of stops and items, because they are replicated and saved.
	constexpr int32 MaxEntries = 2000;
	int32 numEntries = stops.Num();
	for (const FTimeTableStop& stop : stops)
	{
		numEntries += stop.DockingRuleSet.LoadFilterDescriptors.Num() + stop.DockingRuleSet.UnloadFilterDescriptors.Num();
	}
	if (numEntries <= MaxEntries && timeTable.SetStops(stops) && !stops.IsEmpty())
	{
		// If the next stop was removed, the train continues to the one that followed.
		const int32 index = FindStop(stops, nextId);
		timeTable.SetCurrentStop(index == INDEX_NONE ? next % stops.Num() : index);
	}
}

void USampleRailwayRequests::Server_SetNextStop_Implementation(AQPLocomotive* locomotive, const FGuid& id)
{
	const AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	AQPRailroadTimeTable* const timeTable = train ? train->GetTimeTable() : nullptr;
	const int32 index = timeTable ? FindStop(timeTable->GetStops(), id) : INDEX_NONE;
	if (timeTable && timeTable->IsValidStop(index))
	{
		timeTable->SetCurrentStop(index);
	}
}

void USampleRailwayRequests::Server_SetSelfDriving_Implementation(AQPLocomotive* locomotive, bool isSelfDriving)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	if (train)
	{
		train->SetSelfDrivingEnabled(isSelfDriving);
	}
}

void USampleRailwayRequests::Server_DockAtStation_Implementation(AQPLocomotive* locomotive)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	// The train may have moved on since the player saw the button.
	if (train && !train->IsSelfDrivingEnabled() && train->GetDockingState() == ETrainDockingState::TDS_ReadyToDock)
	{
		train->Dock();
	}
}

void USampleRailwayRequests::Server_LeaveStation_Implementation(AQPLocomotive* locomotive)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	if (train)
	{
		train->CancelDockingSequence();
	}
}

void USampleRailwayRequests::Server_NameTrain_Implementation(AQPLocomotive* locomotive, const FString& name)
{
	AQPTrain* const train = HasOpen(locomotive) ? locomotive->GetTrain() : nullptr;
	const FString wanted = TidyName(name);
	if (train && !wanted.IsEmpty())
	{
		train->SetTrainName(FText::FromString(wanted));
	}
}
