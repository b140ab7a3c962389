// List entries for the windows of truck stations and drone stations.

#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Directions.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Materials/MaterialInterface.h"
#include "Player/QPInputLibrary.h"
#include "SampleListWindow.h"
#include "SampleTransportRequests.h"
#include "SampleTruckWay.h"
#include "Troubles.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "Vehicles/QPDroneSubsystem.h"
#include "Vehicles/QPDroneVehicle.h"

namespace
{
	constexpr float SecondsPerMinute = 60;

	/** Describes where trucks have to stop, because the docking area beside the station is not visible. */
	void TellDock(USampleListWindow* window, const AQPBuildableDockingStation& station)
	{
		constexpr double Meter = 100.;
		const UBoxComponent* const dock = station.FindDockArea();
		if (!dock)
		{
			return;
		}
		const FVector size = dock->GetScaledBoxExtent() * 2. / Meter;
		const FText key = UQPInputLibrary::GetInputActionNameAsText(window->GetOwningPlayer(), TEXT("Truck_OpenRecorder"), false);
		window->Add(FString::Printf(
			TEXT("Trucks have to stop in the dock beside the station. The dock is %.0f m long and %.0f m wide, and its center is "
				 "%s. "
				 "Automatic trucks stop there if their recorded route leads through the dock. If you drive yourself, stop "
				 "there, press %s, and choose Load here or Unload here"),
			FMath::Max(size.X, size.Y), FMath::Min(size.X, size.Y), *TellWay(*window->GetBody(), dock->GetComponentLocation()),
			*key.ToString()));
		const FString obstacle = TellWhatShutsDock(station);
		if (!obstacle.IsEmpty())
		{
			window->Add(obstacle);
		}
	}

	void ListStation(AQPBuildableDockingStation* station, USampleListWindow* window)
	{
		const bool loads = station->GetIsInLoadMode();
		window->Add(loads ? TEXT("Loads trucks") : TEXT("Unloads trucks"),
			{{loads ? TEXT("Unload trucks") : TEXT("Load trucks"),
				[=] { window->Ask<USampleTransportRequests>()->Server_SetLoadMode(station, !loads); }}});
		if (LacksPower(*station))
		{
			window->Add(TEXT("No power: it cannot take items from belts, and cannot load or unload trucks"));
		}
		TellDock(window, *station);
		const int32 numTrucks = station->GetDockingVehicleCount();
		window->Add(numTrucks == 0 ? FString(TEXT("No automatic truck comes here yet"))
								   : FString::Printf(TEXT("%d %s: %.0f items and %.1f fuel per minute"), numTrucks,
										 numTrucks == 1 ? TEXT("automatic truck") : TEXT("automatic trucks"),
										 station->GetItemTransferRate() * SecondsPerMinute,
										 station->GetVehicleFuelConsumptionRate() * SecondsPerMinute));
		const AQPDockingStationInfo* const info = station->GetInfo();
		if (info && info->GetStationStatus() == EDockingStationStatus::DSS_FuelTypeWarning)
		{
			window->Add(TEXT("This fuel is too weak: a full tank is not enough for the route of one of the trucks"));
		}
		ListName(*window, *station);
		UQPInventoryComponent* const pockets = window->GetBody()->GetInventory();
		ListItems(*window, station->GetInventory(), pockets, TEXT("Take"));
		ListItems(*window, station->GetFuelInventory(), pockets, TEXT("Drain"));
		if (!station->GetFuelInventory()->IsEmpty())
		{
			// Explains why a truck may leave without fuel although the station has some
			window->Add(TEXT("Trucks take this fuel only when their tank has no other kind of fuel in it"));
		}
		ListPockets(*window, station->GetInventory(), TEXT("Put"));
		ListPockets(*window, station->GetFuelInventory(), TEXT("Refuel with"));
	}

	const TCHAR* TellStatus(EDroneStatus status)
	{
		const TCHAR* const texts[] = {TEXT("No drone"), TEXT("Its drone is here"), TEXT("Its drone is being loaded"),
			TEXT("Its drone is taking off"), TEXT("Its drone is flying"), TEXT("Its drone is landing"),
			TEXT("Its drone is being unloaded"), TEXT("Its drone does not have enough fuel"),
			TEXT("Its drone cannot unload: there is no room for its items")};
		return texts[uint8(status)];
	}

	void ListTrips(USampleListWindow* window, const AQPDroneStationInfo& info)
	{
		const FQPDroneTripStatistics trips = info.GetDroneTripStatistics();
		if (trips.AverageRoundTripTime > 0)
		{
			window->Add(FString::Printf(
				TEXT("A flight there and back takes %.0f seconds. The drone sends %.0f items per minute, and brings back %.0f"),
				trips.AverageRoundTripTime, trips.AverageOutgoingItemRate, trips.AverageIncomingItemRate));
		}
		for (const FQPDroneFuelInformation& fuel : info.GetDroneFuelInformation())
		{
			window->Add(
				FString::Printf(TEXT("With %s as fuel, a flight there and back takes %.0f seconds and uses %.1f per flight"),
					*GetItemName(fuel.FuelItemDescriptor), fuel.EstimatedRoundTripTime, fuel.SingleTripFuelCost));
		}
	}

	void ListPort(AQPBuildableDroneStation* port, USampleListWindow* window)
	{
		AQPDroneStationInfo* const info = port->GetInfo();
		const AQPDroneSubsystem* const drones = AQPDroneSubsystem::Get(window->GetWorld());
		if (!info || !drones)
		{
			return;
		}
		const EDroneStatus status = info->GetDroneStatus();
		// Checks the status, because a drone without a destination may still be flying.
		const bool hasNoAim =
			!info->GetPairedStation() && (status == EDroneStatus::EDS_DOCKED || status == EDroneStatus::EDS_LOADING);
		window->Add(hasNoAim ? TEXT("Its drone is here. Choose a port to which it should fly") : TellStatus(status));
		if (port->HasDronesInQueue())
		{
			window->Add(TEXT("Another drone waits above this port, and lands when the drone here has left"));
		}
		const AQPDroneVehicle* const drone = port->GetStationDrone();
		if (drone && info->GetDroneStatus() == EDroneStatus::EDS_DOCKED && !drone->GetStorageInventory()->IsEmpty())
		{
			window->Add(TEXT("The drone still carries its items. It takes them along when you choose the next port"));
		}
		if (drone && port->GetFuelInventory()->IsEmpty())
		{
			const FString fuels = FString::JoinBy(
				drone->GetDroneFuelTypes(), TEXT(" or "), [](const FQPDroneFuelType& fuel) { return GetItemName(fuel.Item); });
			window->Add(FString::Printf(TEXT("This port has no fuel. Its drone needs %s"), *fuels));
		}
		ListName(*window, *port);
		ListTrips(window, *info);
		// Sorts the ports only by distance, so that ports with the same name keep their numbers.
		TArray<FDroneStationData> ports;
		drones->SearchStations(info, nullptr, FString(), false, true, false, false, ports);
		TMap<FString, int32> numOfName;
		for (const FDroneStationData& data : ports)
		{
			AQPDroneStationInfo* const other = data.Station;
			const FString known = other->GetBuildingTag_Implementation();
			const FString name = TellApart(known.IsEmpty() ? port->mDisplayName.ToString() : known, numOfName);
			window->Add(FString::Printf(TEXT("%s, %.0f m"), *name, data.Distance),
				{{(data.IsPairedFromOrigin ? TEXT("Disconnect from ") : TEXT("Fly to ")) + name, [=] {
					  window->Ask<USampleTransportRequests>()->Server_PairPort(port, data.IsPairedFromOrigin ? nullptr : other);
				  }}});
		}
		UQPInventoryComponent* const pockets = window->GetBody()->GetInventory();
		ListItems(*window, port->GetInputInventory(), pockets, TEXT("Take back"));
		ListItems(*window, port->GetOutputInventory(), pockets, TEXT("Take"));
		ListItems(*window, port->GetFuelInventory(), pockets, TEXT("Drain"));
		ListPockets(*window, port->GetInputInventory(), TEXT("Send"));
		ListPockets(*window, port->GetFuelInventory(), TEXT("Refuel with"));
	}

	const FScriptBodyRegistration Stations(TEXT("TruckStation.ListSettings"), MakeScriptBody(&ListStation));
	const FScriptBodyRegistration Ports(TEXT("Port.ListSettings"), MakeScriptBody(&ListPort));

	const FScriptBodyRegistration TellState(TEXT("TruckStation.TellState"),
		MakeScriptBody([](const AQPBuildableDockingStation* self) { return TellWhatShutsDock(*self); }));
	const FScriptBodyRegistration FindDockArea(TEXT("TruckStation.FindDockArea"),
		MakeScriptBody(
			[](const AQPBuildableDockingStation* self)
			{
				TArray<UActorComponent*> areas;
				TMap<USceneComponent*, FQPComponentParentAttachmentInfo> parents;
				// The default object of a class has no components, only templates for them.
				if (self->IsTemplate())
				{
					UQPBlueprintFunctionLibrary::GetAllComponentsInClass(
						self->GetClass(), UBoxComponent::StaticClass(), areas, parents);
				}
				return areas.IsEmpty() ? self->FindComponentByClass<UBoxComponent>() : CastChecked<UBoxComponent>(areas[0]);
			}));
	const FScriptBodyRegistration GetCompassMaterial(TEXT("TruckStation.GetCompassMaterial"),
		MakeScriptBody([](const AQPBuildableDockingStation*) -> UMaterialInterface*
			{ return LoadObject<UMaterialInterface>(nullptr, TEXT("/Game/Interface/Mat_CompassMark.Mat_CompassMark")); }));
	const FScriptBodyRegistration GetPortText(TEXT("Port.GetText"),
		MakeScriptBody([](const AQPBuildableDroneStation* self)
			{ return self->GetInfo() ? FText::AsCultureInvariant(self->GetInfo()->GetBuildingTag_Implementation()) : FText(); }));
}
