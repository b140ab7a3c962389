// What the windows of truck stations and drone ports offer.

#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Materials/MaterialInterface.h"
#include "SampleListWindow.h"
#include "SampleTransportRequests.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "Vehicles/QPDroneSubsystem.h"

namespace
{
	constexpr float SecondsPerMinute = 60;

	void ListStation(USampleListWindow* window)
	{
		AQPBuildableDockingStation* const station = window->GetThing<AQPBuildableDockingStation>();
		if (!station)
		{
			return;
		}
		const bool loads = station->GetIsInLoadMode();
		window->Add(loads ? TEXT("Loads trucks") : TEXT("Unloads trucks"),
			{{loads ? TEXT("Unload trucks") : TEXT("Load trucks"),
				[=] { window->Ask<USampleTransportRequests>()->Server_SetLoadMode(station, !loads); }}});
		window->Add(FString::Printf(TEXT("%.0f items a minute; trucks burn %.1f fuel"),
			station->GetItemTransferRate() * SecondsPerMinute, station->GetVehicleFuelConsumptionRate() * SecondsPerMinute));
		if (!station->HasPower())
		{
			window->Add(TEXT("Has no power"));
		}
		UQPInventoryComponent* const pockets = window->GetBody()->GetInventory();
		ListItems(*window, station->GetInventory(), pockets, TEXT("Take"));
		ListItems(*window, station->GetFuelInventory(), pockets, TEXT("Take fuel:"));
		ListPockets(*window, station->GetInventory(), TEXT("Put"));
		ListPockets(*window, station->GetFuelInventory(), TEXT("Refuel with"));
	}

	const TCHAR* TellStatus(EDroneStatus status)
	{
		const TCHAR* const texts[] = {TEXT("Has no drone"), TEXT("Its drone is here"), TEXT("Its drone is being loaded"),
			TEXT("Its drone takes off"), TEXT("Its drone is under way"), TEXT("Its drone lands"),
			TEXT("Its drone is being unloaded"), TEXT("Its drone has not enough fuel"), TEXT("Its drone cannot unload")};
		return texts[uint8(status)];
	}

	void ListPort(USampleListWindow* window)
	{
		AQPBuildableDroneStation* const port = window->GetThing<AQPBuildableDroneStation>();
		AQPDroneStationInfo* const info = port ? port->GetInfo() : nullptr;
		const AQPDroneSubsystem* const drones = AQPDroneSubsystem::Get(window->GetWorld());
		if (!info || !drones)
		{
			return;
		}
		window->Add(info->GetBuildingTag_Implementation() + TEXT(". ") + TellStatus(info->GetDroneStatus()));
		TArray<FDroneStationData> ports;
		drones->SearchStations(info, nullptr, FString(), false, true, true, false, ports);
		for (const FDroneStationData& data : ports)
		{
			AQPDroneStationInfo* const other = data.Station;
			const FString name = other->GetBuildingTag_Implementation();
			window->Add(FString::Printf(TEXT("%s, %.0f m"), *name, data.Distance),
				{{(data.IsPairedFromOrigin ? TEXT("Part from ") : TEXT("Fly to ")) + name, [=] {
					  window->Ask<USampleTransportRequests>()->Server_PairPort(port, data.IsPairedFromOrigin ? nullptr : other);
				  }}});
		}
		if (!port->HasPower())
		{
			window->Add(TEXT("Has no power"));
		}
		UQPInventoryComponent* const pockets = window->GetBody()->GetInventory();
		ListItems(*window, port->GetInputInventory(), pockets, TEXT("Take back"));
		ListItems(*window, port->GetOutputInventory(), pockets, TEXT("Take"));
		ListItems(*window, port->GetFuelInventory(), pockets, TEXT("Take fuel:"));
		ListPockets(*window, port->GetInputInventory(), TEXT("Send"));
		ListPockets(*window, port->GetFuelInventory(), TEXT("Refuel with"));
	}

	const FScriptBodyRegistration Stations(TEXT("TruckStation.List"), MakeScriptBody(&ListStation));
	const FScriptBodyRegistration Ports(TEXT("Port.List"), MakeScriptBody(&ListPort));

	const FScriptBodyRegistration FindDockArea(TEXT("TruckStation.FindDockArea"),
		MakeScriptBody([](const AQPBuildableDockingStation* self) { return self->FindComponentByClass<UBoxComponent>(); }));
	const FScriptBodyRegistration GetCompassMaterial(TEXT("TruckStation.GetCompassMaterial"),
		MakeScriptBody([](const AQPBuildableDockingStation*) -> UMaterialInterface*
			{ return LoadObject<UMaterialInterface>(nullptr, TEXT("/Game/Interface/Mat_CompassMark.Mat_CompassMark")); }));
	const FScriptBodyRegistration GetPortText(TEXT("Port.GetText"),
		MakeScriptBody([](const AQPBuildableDroneStation* self)
			{ return self->GetInfo() ? FText::AsCultureInvariant(self->GetInfo()->GetBuildingTag_Implementation()) : FText(); }));
}
