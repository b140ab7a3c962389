// What the windows of stations, freight platforms and trains offer.

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Character/QPCharacterPlayer.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Player/QPPlayerController.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "SampleContent.h"
#include "SampleListWindow.h"
#include "SampleRailwayRequests.h"

namespace
{
	USampleRailwayRequests* Ask(const USampleListWindow* window)
	{
		return window->Ask<USampleRailwayRequests>();
	}

	void ListStation(USampleListWindow* window)
	{
		AQPBuildableRailroadStation* const station = window->GetThing<AQPBuildableRailroadStation>();
		const AQPTrainStationIdentifier* const identifier = station ? station->GetStationIdentifier() : nullptr;
		if (!identifier)
		{
			return;
		}
		window->Add(identifier->GetStationName().ToString(),
			{{TEXT("Rename"), [=]
				{
					window->GetBody()->GetQPPlayerController()->GetHUD<AQPHUD>()->OpenInteractUI(
						LoadSample<UQPInteractWidget>(TEXT("Interface/Window_StationName")), station);
				}}});
		window->Add(station->HasPower() ? TEXT("Has power") : TEXT("Has no power: join a station of this railway to a grid"));
	}

	void ListPlatform(USampleListWindow* window)
	{
		AQPBuildableTrainPlatformCargo* const platform = window->GetThing<AQPBuildableTrainPlatformCargo>();
		if (!platform)
		{
			return;
		}
		const bool loads = platform->GetIsInLoadMode();
		window->Add(loads ? TEXT("Loads trains") : TEXT("Unloads trains"),
			{{loads ? TEXT("Unload") : TEXT("Load"), [=] { Ask(window)->Server_SetLoads(platform, !loads); }}});
		if (!platform->HasPower())
		{
			window->Add(TEXT("Has no power"));
		}
		ListItems(*window, platform->GetInventory(), window->GetBody()->GetInventory(), TEXT("Take"));
		if (platform->GetFreightCargoType() == EFreightCargoType::FCT_Standard)
		{
			ListPockets(*window, platform->GetInventory(), TEXT("Put"));
		}
	}

	/** Each stop with what the train waits for there, then all stations that it could stop at as well. */
	void ListStops(USampleListWindow* window, AQPLocomotive* locomotive, const AQPTrain* train)
	{
		const TArray<FTimeTableStop> stops = train->GetTimeTable() ? train->GetTimeTable()->GetStops() : TArray<FTimeTableStop>();
		const auto set = [=](const TArray<FTimeTableStop>& changed) { Ask(window)->Server_SetStops(locomotive, changed); };
		for (int32 index = 0; index < stops.Num(); ++index)
		{
			const FTimeTableStop& stop = stops[index];
			const bool waits = stop.DockingRuleSet.DockingDefinition == ETrainDockingDefinition::TDD_FullyLoadUnload;
			const bool isNext = train->GetTimeTable()->GetCurrentStop() == index;
			const int32 number = index + 1;
			window->Add(
				FString::Printf(TEXT("%d. %s, %s%s"), number,
					stop.Station ? *stop.Station->GetStationName().ToString() : TEXT("a station that is gone"),
					waits ? TEXT("until all is loaded or unloaded") : TEXT("for a moment"), isNext ? TEXT(", next") : TEXT("")),
				{{FString::Printf(waits ? TEXT("Hurry at %d") : TEXT("Wait at %d"), number),
					 [=]
					 {
						 TArray<FTimeTableStop> changed = stops;
						 changed[index].DockingRuleSet.DockingDefinition =
							 waits ? ETrainDockingDefinition::TDD_LoadUnloadOnce : ETrainDockingDefinition::TDD_FullyLoadUnload;
						 changed[index].DockingRuleSet.IsDurationAndRule = !waits;
						 set(changed);
					 }},
					{FString::Printf(TEXT("Drop %d"), number), [=]
						{
							TArray<FTimeTableStop> changed = stops;
							changed.RemoveAt(index);
							set(changed);
						}}});
		}
		TArray<AQPTrainStationIdentifier*> stations;
		if (const AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(window->GetWorld()))
		{
			railways->GetTrainStations(train->GetTrackGraphID(), stations);
		}
		for (AQPTrainStationIdentifier* const station : stations)
		{
			const FString name = station->GetStationName().ToString();
			window->Add(name, {{TEXT("Stop at ") + name, [=]
								  {
									  TArray<FTimeTableStop> changed = stops;
									  changed.AddDefaulted_GetRef().Station = station;
									  set(changed);
								  }}});
		}
	}

	void ListTrain(USampleListWindow* window)
	{
		AQPLocomotive* const locomotive = window->GetThing<AQPLocomotive>();
		const AQPTrain* const train = locomotive ? locomotive->GetTrain() : nullptr;
		if (!train)
		{
			return;
		}
		const bool isSelfDriving = train->IsSelfDrivingEnabled();
		window->Add(FString::Printf(TEXT("%s, %d cars"), *train->GetTrainName().ToString(), train->GetConsist().Vehicles.Num()),
			{{isSelfDriving ? TEXT("Stop driving itself") : TEXT("Drive itself"),
				 [=] { Ask(window)->Server_SetSelfDriving(locomotive, !isSelfDriving); }},
				{TEXT("Rename"), [=]
					{
						window->GetOwningPlayer<AQPPlayerController>()->GetHUD<AQPHUD>()->OpenInteractUI(
							LoadSample<UQPInteractWidget>(TEXT("Interface/Window_TrainName")), locomotive);
					}}});
		if (train->IsDocked())
		{
			// It may wait for goods that never come, and until then nobody can drive it or take it down.
			window->Add(
				TEXT("Stands at a station"), {{TEXT("Leave now"), [=] { Ask(window)->Server_LeaveStation(locomotive); }}});
		}
		else if (!isSelfDriving && train->GetDockingState() == ETrainDockingState::TDS_ReadyToDock)
		{
			window->Add(TEXT("Has stopped at a station"),
				{{TEXT("Load and unload"), [=] { Ask(window)->Server_DockAtStation(locomotive); }}});
		}
		if (!locomotive->HasPower())
		{
			window->Add(TEXT("Has no power"));
		}
		if (train->GetSelfDrivingError() != ESelfDrivingLocomotiveError::SDLE_NoError)
		{
			window->Add(TEXT("Does not get on: ") + StaticEnum<ESelfDrivingLocomotiveError>()
														->GetDisplayNameTextByValue(int64(train->GetSelfDrivingError()))
														.ToString());
		}
		ListStops(window, locomotive, train);
	}

	const FScriptBodyRegistration Stations(TEXT("Station.List"), MakeScriptBody(&ListStation));
	const FScriptBodyRegistration Platforms(TEXT("Platform.List"), MakeScriptBody(&ListPlatform));
	const FScriptBodyRegistration Trains(TEXT("Train.List"), MakeScriptBody(&ListTrain));

	// A station's mark on the map is called like the station.
	const FScriptBodyRegistration GetMark(TEXT("Station.GetMark"),
		MakeScriptBody([](const AQPBuildableRailroadStation* self)
			{ return self->GetStationIdentifier() ? self->GetStationIdentifier()->GetStationName() : FText(); }));
	const FScriptBodyRegistration SetMark(TEXT("Station.SetMark"),
		MakeScriptBody(
			[](AQPBuildableRailroadStation* self, const FText& text) { self->GetStationIdentifier()->SetStationName(text); }));
	const FScriptBodyRegistration GetMarkColor(TEXT("Station.GetMarkColor"),
		MakeScriptBody([](const AQPBuildableRailroadStation*) { return FLinearColor(0.9f, 0.6f, 0.1f); }));
}
