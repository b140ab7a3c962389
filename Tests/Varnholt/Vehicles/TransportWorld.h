#pragma once

#include "Buildables/QPBuildableSubsystem.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "Inventory/QPInventoryComponent.h"
#include "SampleContent.h"
#include "TestWorld.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

#include <gtest/gtest.h>

/** Flat ground with trucks, drones and their stations, and nobody near. Everything has power. */
class FTransportWorldTest : public testing::Test
{
protected:
	FTransportWorldTest()
		: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
	{
		AQPGameState::Find(World)->SetCheatNoPower(true);
	}

	template <typename T>
	T* Build(const TCHAR* type, const FVector& place)
	{
		AQPBuildable* const building =
			AQPBuildableSubsystem::Get(World)->BeginSpawnBuildable(LoadSample<AQPBuildable>(type), FTransform(place));
		building->FinishSpawning(building->GetActorTransform());
		return CastChecked<T>(building);
	}
	static void Fill(UQPInventoryComponent* inventory, const TCHAR* item, int32 number)
	{
		inventory->AddStack(FInventoryStack(number, LoadSample<UQPItemDescriptor>(item)), true);
	}
	static int32 Count(const UQPInventoryComponent* inventory) { return inventory->GetNumItems(nullptr); }

	/** With a route through these places, as if somebody had driven it at 36 km/h. It starts at once. */
	AQPWheeledVehicle* SendTruck(const TArray<FVector>& places)
	{
		AQPWheeledVehicle* const truck = World->SpawnActor<AQPWheeledVehicle>(
			LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), places[0], FRotator::ZeroRotator);
		Fill(truck->GetFuelInventory(), TEXT("Items/Desc_Coal"), 50);
		AQPDrivingTargetList* const route = truck->GetTargetList(true);
		for (int32 index = 0; index < places.Num(); ++index)
		{
			const FVector ahead = places[(index + 1) % places.Num()] - places[(index + places.Num() - 1) % places.Num()];
			FActorSpawnParameters parameters;
			parameters.Owner = route;
			AQPTargetPoint* const point = World->SpawnActor<AQPTargetPoint>(
				LoadSample<AQPTargetPoint>(TEXT("Vehicles/Point_Route")), places[index], ahead.Rotation(), parameters);
			point->SetTargetSpeed(36);
			route->AppendItem(point);
		}
		AQPVehicleSubsystem::Get(World)->UpdateTargetList(route);
		truck->Server_ToggleAutoPilot_Implementation();
		EXPECT_TRUE(truck->SelfDriverEnter(nullptr));
		return truck;
	}
	/** A rectangle with a point on each 10 metres or so. */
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
	/** The length of frames does not matter here. */
	bool StepUntil(TFunctionRef<bool()> isDone, float seconds = 60) { return World.StepUntil(isDone, seconds, 0.05f); }

	FTestWorld World;
};
