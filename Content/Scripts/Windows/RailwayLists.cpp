// List entries for the windows of stations, freight platforms, signals and trains.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Directions.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Railways/QPBuildableRailroadSignal.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "SampleListWindow.h"
#include "SampleRailwayRequests.h"
#include "ThingNames.h"
#include "Troubles.h"
#include "VehicleStates.h"

namespace
{
	USampleRailwayRequests* Ask(const USampleListWindow* window)
	{
		return window->Ask<USampleRailwayRequests>();
	}

	/** Renames the station if the name is not empty and not taken, because timetables show stations by name. */
	void NameStation(USampleListWindow* window, AQPBuildableRailroadStation* station, const FString& name)
	{
		if (name.TrimStartAndEnd().IsEmpty())
		{
			window->Tell(TEXT("A station needs a name."));
			return;
		}
		TArray<AQPTrainStationIdentifier*> others;
		AQPRailroadSubsystem::Get(station->GetWorld())->GetAllTrainStations(others);
		const bool isTaken = others.ContainsByPredicate(
			[&](const AQPTrainStationIdentifier* other)
			{
				return other && other != station->GetStationIdentifier() &&
					   other->GetStationName().ToString().Equals(name.TrimStartAndEnd(), ESearchCase::IgnoreCase);
			});
		isTaken ? window->Tell(TEXT("Another station already has this name.")) : Ask(window)->Server_NameStation(station, name);
	}

	void ListStation(AQPBuildableRailroadStation* station, USampleListWindow* window)
	{
		const AQPTrainStationIdentifier* const identifier = station->GetStationIdentifier();
		if (!identifier)
		{
			return;
		}
		const FString name = identifier->GetStationName().ToString();
		window->AddLine(
			TEXT("Name: ") + name, {TEXT("Rename"), name, [=](const FString& line) { NameStation(window, station, line); }});
		window->Add(FString::Printf(TEXT("Trains arrive from this side: %s. Build the platforms for their cars on the same side. "
										 "Without a goods or tank platform, trains do not wait here"),
			*TellArrivals(*window->GetBody(), *station)));
	}

	void ListPlatform(AQPBuildableTrainPlatformCargo* platform, USampleListWindow* window)
	{
		constexpr float SecondsPerMinute = 60.f;
		const bool loads = platform->GetIsInLoadMode();
		const bool isForFluids = platform->GetFreightCargoType() != EFreightCargoType::FCT_Standard;
		FString state = FString::Printf(TEXT("%s trains: %.1f %s per minute"), loads ? TEXT("Loads") : TEXT("Unloads"),
			platform->GetCurrentItemTransferRate() * SecondsPerMinute, isForFluids ? TEXT("m³") : TEXT("items"));
		if (isForFluids)
		{
			state += FString::Printf(TEXT(". Its pipes bring in %.0f m³ and take out %.0f m³ per minute"),
				platform->GetInflowRate() * SecondsPerMinute, platform->GetOutflowRate() * SecondsPerMinute);
		}
		window->Add(state, {{loads ? TEXT("Unload") : TEXT("Load"), [=] { Ask(window)->Server_SetLoads(platform, !loads); }}});
		ListItems(*window, platform->GetInventory(), window->GetBody()->GetInventory(), TEXT("Take"));
		if (!isForFluids)
		{
			ListPockets(*window, platform->GetInventory(), TEXT("Put"));
		}
	}

	/** Returns the error in the tracks behind the signal. If there is none, returns whether the signal is red or green. */
	const TCHAR* TellSignal(const AQPBuildableRailroadSignal& signal)
	{
		switch (signal.GetBlockValidation())
		{
		case ERailroadBlockValidation::RBV_Valid:
			return signal.GetAspect() == ERailroadSignalAspect::RSA_Stop
					   ? TEXT("Red: there is a train on the tracks behind the signal, or no train wants to go there")
					   : TEXT("Green: the tracks behind the signal are free");
		case ERailroadBlockValidation::RBV_NoExitSignals:
			return TEXT("Blocked: add another signal where trains leave the tracks behind this one");
		case ERailroadBlockValidation::RBV_ContainsLoop:
			return TEXT(
				"Blocked: the tracks behind this signal lead back to it without another signal. Tracks that are less than 6 m "
				"apart count as one. If there is a switch nearby, place the signal farther away from it");
		case ERailroadBlockValidation::RBV_ContainsMixedEntrySignals:
			return TEXT("Blocked: a block signal and a path signal lead to the same tracks. Use only one kind");
		case ERailroadBlockValidation::RBV_ContainsStation:
			return TEXT("Blocked: there is a station on the tracks behind this path signal. Use a block signal here");
		default:
			return TEXT("Not connected to a track");
		}
	}

	/** Changes the stop at `index`. INDEX_NONE stands for a new stop. */
	void ChangeStop(const USampleListWindow* window, int32 index, const FSampleStopChange& change)
	{
		Ask(window)->ChangeStop(window->GetThing<AQPLocomotive>(), index, change);
	}

	FString TellRules(const FTrainDockingRuleSet& rules)
	{
		const FString seconds = FString::Printf(TEXT("%.0f seconds"), rules.DockForDuration);
		return rules.DockingDefinition == ETrainDockingDefinition::TDD_LoadUnloadOnce ? TEXT("for ") + seconds
			   : rules.IsDurationAndRule ? TEXT("until all cars are loaded and unloaded, and at least ") + seconds
										 : TEXT("until all cars are loaded and unloaded, or at most ") + seconds;
	}

	FString TellGoods(const TArray<TSubclassOf<UQPItemDescriptor>>& kinds)
	{
		return kinds.IsEmpty()
				   ? FString(TEXT("everything"))
				   : FString::JoinBy(kinds, TEXT(", "), [](TSubclassOf<UQPItemDescriptor> kind) { return GetItemName(kind); });
	}

	/** Lets the player choose which items are loaded or unloaded at a stop. */
	void ListGoods(
		USampleListWindow* window, int32 index, ESampleStopChange kind, const TArray<TSubclassOf<UQPItemDescriptor>>& goods)
	{
		const FString verb =
			FString::Printf(kind == ESampleStopChange::Load ? TEXT("Load at %d") : TEXT("Unload at %d"), index + 1);
		// Null stands for all items.
		TArray<TSubclassOf<UQPItemDescriptor>> kinds = {nullptr};
		kinds.Append(FindKnownItems(*window, true));
		TArray<FString> names;
		for (const TSubclassOf<UQPItemDescriptor>& item : kinds)
		{
			names.Add(item ? GetItemName(item) : FString(TEXT("everything")));
		}
		const auto isChosen = [=](int32 option) { return goods.Contains(kinds[option]); };
		AddToggles(*window, FString::Printf(TEXT("%s %s"), *verb, *TellGoods(goods)), verb, names, isChosen,
			[=](int32 option) { ChangeStop(window, index, {.Kind = kind, .IsOn = !isChosen(option), .Item = kinds[option]}); });
	}

	void ListRules(USampleListWindow* window, int32 index, const FTrainDockingRuleSet& rules)
	{
		const int32 number = index + 1;
		AddNumber(*window, FString::Printf(TEXT("Seconds at stop %d"), number),
			FString::Printf(TEXT("Set seconds at %d"), number), rules.DockForDuration,
			[=](float seconds)
			{ ChangeStop(window, index, {.Kind = ESampleStopChange::SetSeconds, .Seconds = FMath::Max(seconds, 0.f)}); });
		if (rules.DockingDefinition == ETrainDockingDefinition::TDD_FullyLoadUnload)
		{
			const bool isBoth = rules.IsDurationAndRule;
			const bool ignoresBlocked = rules.IgnoreFullLoadUnloadIfTransferBlockedByFilters;
			window->Add(ignoresBlocked ? TEXT("The train does not wait for items that it may not load or unload here")
									   : TEXT("The train also waits for items that it may not load or unload here"),
				{{FString::Printf(isBoth ? TEXT("Wait for only one at %d") : TEXT("Wait for both at %d"), number),
					 [=] { ChangeStop(window, index, {.Kind = ESampleStopChange::WaitForBoth, .IsOn = !isBoth}); }},
					{FString::Printf(
						 ignoresBlocked ? TEXT("Wait for blocked items at %d") : TEXT("Ignore blocked items at %d"), number),
						[=]
						{ ChangeStop(window, index, {.Kind = ESampleStopChange::IgnoreBlocked, .IsOn = !ignoresBlocked}); }}});
		}
		ListGoods(window, index, ESampleStopChange::Load, rules.LoadFilterDescriptors);
		ListGoods(window, index, ESampleStopChange::Unload, rules.UnloadFilterDescriptors);
	}

	void ListStop(USampleListWindow* window, AQPLocomotive* locomotive, const FTimeTableStop& stop, int32 index, bool isNext)
	{
		const bool waits = stop.DockingRuleSet.DockingDefinition == ETrainDockingDefinition::TDD_FullyLoadUnload;
		const int32 number = index + 1;
		TArray<USampleListWindow::FButton> buttons = {
			{FString::Printf(waits ? TEXT("Wait a fixed time at %d") : TEXT("Wait until loaded at %d"), number),
				[=] { ChangeStop(window, index, {.Kind = ESampleStopChange::WaitUntilLoaded, .IsOn = !waits}); }},
			{FString::Printf(TEXT("Remove %d"), number), [=] { ChangeStop(window, index, {.Kind = ESampleStopChange::Remove}); },
				USampleListWindow::EFocus::Closes}};
		if (index > 0)
		{
			buttons.Add({FString::Printf(TEXT("Move up %d"), number),
				[=] { ChangeStop(window, index, {.Kind = ESampleStopChange::MoveUp}); }});
		}
		if (!isNext)
		{
			buttons.Add({FString::Printf(TEXT("Go on to %d"), number),
				[=, id = stop.Id] { Ask(window)->Server_SetNextStop(locomotive, id); }});
		}
		const FString subject = FString::Printf(TEXT("stop %d"), number);
		buttons.Add(window->MakeFold(subject));
		window->Add(FString::Printf(TEXT("%d. %s, %s%s"), number,
						stop.Station ? *stop.Station->GetStationName().ToString() : TEXT("a removed station"),
						*TellRules(stop.DockingRuleSet), isNext ? TEXT(", next") : TEXT("")),
			buttons);
		if (window->IsUnfolded(subject))
		{
			ListRules(window, index, stop.DockingRuleSet);
		}
	}

	/** Lists the stops with their rules, then the stations that can be added. */
	void ListStops(USampleListWindow* window, AQPLocomotive* locomotive, const AQPTrain* train)
	{
		const TArray<FTimeTableStop> stops = Ask(window)->GetStops(*train);
		const AQPRailroadTimeTable* const timeTable = train->GetTimeTable();
		const FGuid next = timeTable ? timeTable->GetStop(timeTable->GetCurrentStop()).Id : FGuid();
		for (int32 index = 0; index < stops.Num(); ++index)
		{
			ListStop(window, locomotive, stops[index], index, stops[index].Id == next);
		}
		if (!stops.IsEmpty())
		{
			window->Add(TEXT("The train waits only where a goods or tank platform is beside its second car or a later one. "
							 "At other stations, it continues at once"));
		}
		TArray<AQPTrainStationIdentifier*> stations;
		if (const AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(window->GetWorld()))
		{
			railways->GetTrainStations(train->GetTrackGraphID(), stations);
		}
		if (stations.IsEmpty())
		{
			window->Add(TEXT("There is no station on this railway"));
		}
		for (AQPTrainStationIdentifier* const station : stations)
		{
			const FString name = station->GetStationName().ToString();
			window->Add(name, {{TEXT("Stop at ") + name, [=] { ChangeStop(window, INDEX_NONE, {.Station = station}); }}});
		}
	}

	/**
	 * Returns the smallest gap between a track of this railway and another one if they lead toward each other, such as "34 m between Track
	 * 3 and Track 5". Clients do not know which tracks belong to this railway, and search all of them.
	 */
	FString TellGap(const AQPLocomotive& engine)
	{
		TArray<const UQPRailroadTrackConnectionComponent*> ends, ownEnds;
		for (const AQPBuildableRailroadTrack* const track : TActorRange<AQPBuildableRailroadTrack>(engine.GetWorld()))
		{
			for (const int32 index : {0, 1})
			{
				const UQPRailroadTrackConnectionComponent* const end = track->GetConnection(index);
				if (end && !end->IsConnected() && IQPDismantleInterface::IsStillThere(track))
				{
					ends.Add(end);
					if (track->GetTrackGraphID() == engine.GetTrackGraphID())
					{
						ownEnds.Add(end);
					}
				}
			}
		}
		constexpr double Meter = 100;
		// Tracks that are farther apart are probably not meant to be connected.
		double smallest = 300 * Meter;
		FString text;
		for (const UQPRailroadTrackConnectionComponent* const from : ownEnds)
		{
			for (const UQPRailroadTrackConnectionComponent* const to : ends)
			{
				const FVector way = to->GetComponentLocation() - from->GetComponentLocation();
				// Tracks that end side by side, as in a station, have no gap between them.
				const double ahead = way.Size() / 4;
				if (way.Size() < smallest && (from->GetForwardVector() | way) > ahead && (to->GetForwardVector() | way) < -ahead)
				{
					smallest = way.Size();
					text = FString::Printf(TEXT("%.0f m between %s and %s"), smallest / Meter, *GetFullName(*from->GetOwner()),
						*GetFullName(*to->GetOwner()));
				}
			}
		}
		return text;
	}

	void ListTrain(USampleListWindow* window)
	{
		AQPLocomotive* const locomotive = window->GetThing<AQPLocomotive>();
		const AQPTrain* const train = locomotive ? locomotive->GetTrain() : nullptr;
		if (!train || !Ask(window))
		{
			return;
		}
		const bool isSelfDriving = train->IsSelfDrivingEnabled();
		const FString name = train->GetTrainName().ToString();
		const int32 numCars = train->GetConsist().Vehicles.Num();
		window->Add(FString::Printf(numCars == 1 ? TEXT("%s, %d car") : TEXT("%s, %d cars"), *name, numCars),
			{{isSelfDriving ? TEXT("Autopilot off") : TEXT("Autopilot on"),
				[=] { Ask(window)->Server_SetSelfDriving(locomotive, !isSelfDriving); }}});
		window->AddLine(TEXT("Name"), {TEXT("Rename"), name,
										  [=](const FString& line)
										  {
											  line.TrimStartAndEnd().IsEmpty() ? window->Tell(TEXT("A train needs a name."))
																			   : Ask(window)->Server_NameTrain(locomotive, line);
										  }});
		if (train->IsDockingCancelRequested())
		{
			window->Add(TEXT("The train leaves as soon as no container is moving"));
		}
		else if (train->IsDocked())
		{
			// Lets players send the train away, because it may wait for items that never come.
			window->Add(TEXT("The train is being loaded and unloaded at a station"),
				{{TEXT("Leave now"), [=] { Ask(window)->Server_LeaveStation(locomotive); }}});
		}
		else if (!isSelfDriving && train->GetDockingState() == ETrainDockingState::TDS_ReadyToDock)
		{
			window->Add(TEXT("The train has stopped at a station"),
				{{TEXT("Load and unload"), [=] { Ask(window)->Server_DockAtStation(locomotive); }}});
		}
		const FString trouble = TellWhyTrainWaits(*train);
		if (train->GetTrainStatus() == ETrainStatus::TS_Derailed)
		{
			window->Add(TEXT("Derailed. Get out, look at the engine and use it to put the train back on the track"));
		}
		else if (!trouble.IsEmpty())
		{
			window->Add(TEXT("Cannot continue: ") + trouble);
			const FString gap = trouble.Contains(TEXT("a gap")) ? TellGap(*locomotive) : FString();
			if (!gap.IsEmpty())
			{
				window->Add(TEXT("The smallest gap in the tracks is ") + gap);
			}
		}
		else if (!locomotive->HasPower())
		{
			window->Add(TEXT("No power: connect a station of this railway to a power grid that has power and an intact fuse"));
		}
		const FString signal = TellOfRedSignal(*train);
		if (!signal.IsEmpty())
		{
			window->Add(TEXT("The train ") + signal);
		}
		ListStops(window, locomotive, train);
	}

	const FScriptBodyRegistration Stations(TEXT("Station.ListSettings"), MakeScriptBody(&ListStation));
	const FScriptBodyRegistration Platforms(TEXT("Platform.ListSettings"), MakeScriptBody(&ListPlatform));
	const FScriptBodyRegistration Signals(TEXT("Signal.ListSettings"),
		MakeScriptBody(
			[](const AQPBuildableRailroadSignal* signal, USampleListWindow* window)
			{
				window->Add(TellSignal(*signal));
				window->Add(TEXT("For trains that drive ") + TellGuardedWay(*window->GetBody(), *signal));
			}));
	const FScriptBodyRegistration Trains(TEXT("Train.List"), MakeScriptBody(&ListTrain));

	// Icon of the station on the map. The station's name is the text of the icon.
	const FScriptBodyRegistration GetMark(TEXT("Station.GetMark"),
		MakeScriptBody([](const AQPBuildableRailroadStation* self)
			{ return self->GetStationIdentifier() ? self->GetStationIdentifier()->GetStationName() : FText(); }));
	const FScriptBodyRegistration SetMark(TEXT("Station.SetMark"),
		MakeScriptBody(
			[](AQPBuildableRailroadStation* self, const FText& text) { self->GetStationIdentifier()->SetStationName(text); }));
	const FScriptBodyRegistration GetMarkColor(TEXT("Station.GetMarkColor"),
		MakeScriptBody([](const AQPBuildableRailroadStation*) { return FLinearColor(0.9f, 0.6f, 0.1f); }));
}
