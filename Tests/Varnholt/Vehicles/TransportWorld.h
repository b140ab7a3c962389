#pragma once

#include "Buildables/QPBuildableSubsystem.h"
#include "CampBuilder.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "Inventory/QPInventoryComponent.h"
#include "SampleContent.h"
#include "TestWorld.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "Vehicles/QPDroneVehicle.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

#include <gtest/gtest.h>

/** Adds trucks, drones and their stations to a world. Buildings there need no power. */
class FTransportYard
{
public:
	explicit FTransportYard(UWorld* world) : World(world) { AQPGameState::Find(World)->SetCheatNoPower(true); }

	template <typename T>
	T* Build(const TCHAR* type, const FVector& place) const
	{
		return CastChecked<T>(
			UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(LoadSample<AQPBuildable>(type), FTransform(place), World));
	}
	AQPBuildableDockingStation* BuildStation(const FVector& place) const
	{
		return Build<AQPBuildableDockingStation>(TEXT("Vehicles/Build_TruckStation"), place);
	}
	AQPBuildableDroneStation* BuildPort(const FVector& place, bool hasDrone = true) const
	{
		AQPBuildableDroneStation* const port = Build<AQPBuildableDroneStation>(TEXT("Vehicles/Build_DronePort"), place);
		if (hasDrone)
		{
			port->SetStationDrone(World->SpawnActor<AQPDroneVehicle>(
				LoadSample<AQPDroneVehicle>(TEXT("Vehicles/Build_Drone")), place, FRotator::ZeroRotator));
		}
		return port;
	}

	AQPWheeledVehicle* BuildTruck(const FVector& place) const
	{
		AQPWheeledVehicle* const truck = World->SpawnActor<AQPWheeledVehicle>(
			LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), place, FRotator::ZeroRotator);
		Fill(truck->GetFuelInventory(), TEXT("Items/Desc_Coal"), 50);
		return truck;
	}
	/** Adds a truck that starts at once. */
	AQPWheeledVehicle* SendTruck(const FVector& place, AQPDrivingTargetList* route) const
	{
		AQPWheeledVehicle* const truck = BuildTruck(place);
		truck->Server_LoadPath_Implementation(route);
		truck->Server_ToggleAutoPilot_Implementation();
		EXPECT_TRUE(truck->SelfDriverEnter(nullptr));
		return truck;
	}
	/** Adds a truck with its own route. */
	AQPWheeledVehicle* SendTruck(const TArray<FVector>& places) const
	{
		return SendTruck(places[0], FCampBuilder(World, FTransform::Identity).LayRoute(places));
	}
	/** Returns a rectangle with a point about every 10 m. */
	static TArray<FVector> MakeLoop(const FVector2D& corner, const FVector2D& size)
	{
		constexpr double Distance = 1000;
		const FVector2D corners[] = {corner, corner + FVector2D(size.X, 0), corner + size, corner + FVector2D(0, size.Y), corner};
		TArray<FVector> places;
		for (int32 side = 0; side < 4; ++side)
		{
			const FVector2D way = corners[side + 1] - corners[side];
			const int32 count = FMath::Max(FMath::RoundToInt(way.Size() / Distance), 1);
			for (int32 step = 0; step < count; ++step)
			{
				places.Add(FVector(corners[side] + way * (double(step) / count), 0));
			}
		}
		return places;
	}

	static void Fill(UQPInventoryComponent* inventory, const TCHAR* item, int32 number)
	{
		inventory->AddStack(FInventoryStack(number, LoadSample<UQPItemDescriptor>(item)), true);
	}

private:
	UWorld* const World;
};

/** Number of items in the inventory. */
inline int32 Count(const UQPInventoryComponent* inventory)
{
	return inventory->GetNumItems(nullptr);
}

/** Flat ground without players. */
class FTransportWorldTest : public testing::Test
{
protected:
	/** Uses long frames, because their length does not matter here. */
	bool StepUntil(TFunctionRef<bool()> isDone, float seconds = 60) { return World.StepUntil(isDone, seconds, 0.05f); }

	FTestWorld World{{.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))}};
	FTransportYard Yard{World};
};
