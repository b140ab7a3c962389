// List entries for the windows of trucks: trunk, tank and routes.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "SampleListWindow.h"
#include "SampleTransportRequests.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSavedWheeledVehiclePath.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "VehicleStates.h"

namespace
{
	void ListTrunk(USampleListWindow* window)
	{
		constexpr double Fallen = 0.5;
		if (AQPWheeledVehicle* const truck = window->GetThing<AQPWheeledVehicle>())
		{
			if (truck->GetActorUpVector().Z < Fallen)
			{
				window->Add(TEXT("The vehicle has fallen over"),
					{{TEXT("Turn it over"), [=]
						{
							// The driver's client simulates the truck. Without a driver, the server does.
							truck->GetDriver() == window->GetBody() ? truck->TurnOverVehicle()
																	: window->Ask<USampleTransportRequests>()->Server_TurnOver();
						}}});
			}
			UQPInventoryComponent* const pockets = window->GetBody()->GetInventory();
			if (const FString dock = TellOfDock(*truck); !dock.IsEmpty())
			{
				window->Add(dock.Left(1).ToUpper() + dock.Mid(1));
			}
			TArray<FInventoryStack> goods;
			truck->GetStorageInventory()->GetInventoryStacks(goods);
			window->Add(FString::Printf(
				TEXT("Trunk: %d of %d slots are used"), goods.Num(), truck->GetStorageInventory()->GetSizeLinear()));
			ListItems(*window, truck->GetStorageInventory(), pockets, TEXT("Take"));
			ListPockets(*window, truck->GetStorageInventory(), TEXT("Put"));
			window->Add(truck->GetFuelInventory()->IsEmpty() ? TEXT("Tank: empty. Fill it with wood, coal or another fuel")
															 : TEXT("Tank:"));
			ListItems(*window, truck->GetFuelInventory(), pockets, TEXT("Drain"));
			ListPockets(*window, truck->GetFuelInventory(), TEXT("Refuel with"));
		}
	}

	/** Returns a route name that is not in use. */
	FString FindPathName(const UWorld* world)
	{
		const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(world);
		int32 number = 1;
		while (vehicles && vehicles->IsPathNameTaken(FString::Printf(TEXT("Route %d"), number)))
		{
			++number;
		}
		return FString::Printf(TEXT("Route %d"), number);
	}

	void ListRoutes(USampleListWindow* window)
	{
		AQPWheeledVehicle* const truck = window->GetThing<AQPWheeledVehicle>();
		if (!truck)
		{
			return;
		}
		// Also lists the trunk, so that the driver does not have to get out.
		ListTrunk(window);
		const AQPDrivingTargetList* const route = truck->FindTargetList();
		if (truck->IsRecording())
		{
			window->Add(TEXT("Recording: close this window and drive the route. The recording ends when you are back at its "
							 "start. If you stop "
							 "the recording earlier, you have to start again"),
				{{TEXT("Stop recording"), [=] { truck->Server_ToggleRecording(); }}});
		}
		else
		{
			window->Add(route ? FString::Printf(TEXT("Recorded route: %d points"), route->GetTargetCount())
							  : FString(TEXT("No route is recorded yet")),
				{{TEXT("Record"), [=] { truck->Server_ToggleRecording(); }}});
		}
		TArray<AQPSavedWheeledVehiclePath*> paths;
		truck->FindSavedPaths(FString(), true, paths);
		if (truck->CanSavePath())
		{
			const bool isVisible = truck->GetPathVisibility();
			TArray<USampleListWindow::FButton> buttons = {{TEXT("Delete route"), [=] { truck->Server_ClearRecordedPath(); }},
				{isVisible ? TEXT("Hide route") : TEXT("Show route"), [=] { truck->Server_TogglePathVisibility(); }}};
			// Does not offer to save a route that is saved already, because this would only give it a second name.
			if (!paths.ContainsByPredicate(
					[route](const AQPSavedWheeledVehiclePath* path) { return path->mTargetList == route; }))
			{
				buttons.Insert({TEXT("Save route"), [=] { truck->Server_SavePath(FindPathName(truck->GetWorld())); }}, 0);
			}
			window->Add(TEXT("This route"), buttons);
		}
		const bool isOn = truck->IsAutopilotEnabled();
		window->Add(isOn ? TEXT("Drives by itself when you get out") : TEXT("Waits for you when you get out"),
			{{isOn ? TEXT("Autopilot off") : TEXT("Autopilot on"), [=] { truck->Server_ToggleAutoPilot(); }}});
		if (truck->GetManualDockingState() != EManualDockingState::MDS_NoDocking)
		{
			const bool isLoading = truck->GetManualDockingState() == EManualDockingState::MDS_CanLoad;
			window->Add(TEXT("You are in the dock of a station"),
				{{isLoading ? TEXT("Load here") : TEXT("Unload here"), [=] { truck->Server_DockToRefuelingStation(); }}});
		}
		for (AQPSavedWheeledVehiclePath* const path : paths)
		{
			window->Add(FString::Printf(path->mUserCount == 1 ? TEXT("%s, %d truck") : TEXT("%s, %d trucks"), *path->mPathName,
							path->mUserCount),
				{{TEXT("Load ") + path->mPathName, [=] { truck->Server_LoadPath(path->mTargetList); }},
					{TEXT("Delete ") + path->mPathName, [=] { truck->Server_UnsavePath(path); }}});
		}
	}

	void SetMenuOpen(const USampleListWindow* window, bool isOpen)
	{
		if (AQPWheeledVehicle* const truck = window->GetThing<AQPWheeledVehicle>())
		{
			truck->SetIsMenuOpen(isOpen);
		}
	}

	const FScriptBodyRegistration Trunks(TEXT("Trunk.List"), MakeScriptBody(&ListTrunk));
	const FScriptBodyRegistration Recorders(TEXT("Recorder.List"), MakeScriptBody(&ListRoutes));
	const FScriptBodyRegistration BeginRecorder(
		TEXT("Recorder.Begin"), MakeScriptBody([](USampleListWindow* window) { SetMenuOpen(window, true); }));
	const FScriptBodyRegistration EndRecorder(
		TEXT("Recorder.End"), MakeScriptBody([](USampleListWindow* window) { SetMenuOpen(window, false); }));
}
