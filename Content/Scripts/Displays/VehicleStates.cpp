// What vehicles tell their driver.

#include "Buildables/QPBuildableSubsystem.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Directions.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPLocomotiveMovementComponent.h"
#include "Railways/QPTrain.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "ThingNames.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	constexpr double KilometersPerHour = 0.036;

	/** Where trucks are loaded lies beside a station, and nothing marks it. */
	FString TellOfDock(const AQPWheeledVehicle& truck)
	{
		constexpr double Near = 5000.;
		if (truck.GetManualDockingState() != EManualDockingState::MDS_NoDocking)
		{
			return TEXT("; stands in a dock");
		}
		TArray<AQPBuildable*> buildings;
		if (const AQPBuildableSubsystem* const all = AQPBuildableSubsystem::Get(truck.GetWorld()))
		{
			all->GetNearestBuildables(buildings, truck.GetActorLocation(), Near);
		}
		FVector nearest = FVector::ZeroVector;
		double distance = Near;
		for (const AQPBuildable* const building : buildings)
		{
			const AQPBuildableDockingStation* const station = Cast<AQPBuildableDockingStation>(building);
			const FVector dock = station ? station->GetWorldDockPosition() : FVector(UE_BIG_NUMBER);
			if (FVector::Dist(dock, truck.GetActorLocation()) < distance)
			{
				nearest = dock;
				distance = FVector::Dist(dock, truck.GetActorLocation());
			}
		}
		return distance < Near ? TEXT("; dock ") + TellWay(truck, nearest) : FString();
	}

	/** Whoever drives without a picture stands before it, and does not know why. */
	FString TellOfObstacle(const AQPWheeledVehicle& truck)
	{
		constexpr double Near = 1200.;
		const FVector from = truck.GetActorLocation() + FVector(0, 0, 100);
		FHitResult hit;
		const bool isHit = truck.GetWorld()->LineTraceSingleByChannel(hit, from, from + truck.GetActorForwardVector() * Near,
			ECC_Visibility, FCollisionQueryParams(TEXT("Obstacle"), false, &truck));
		const AActor* const thing = isHit ? FindThing(hit) : nullptr;
		const FString name = thing ? GetThingName(*thing) : FString();
		return isHit ? TEXT("; right ahead is ") + (name.IsEmpty() ? FString(TEXT("something")) : name) : FString();
	}

	/** "34 km/h, with 19 Coal; dock 23 m ahead to the left" */
	FString TellOfTruck(const AQPWheeledVehicle* truck)
	{
		TArray<FInventoryStack> fuel;
		truck->GetFuelInventory()->GetInventoryStacks(fuel);
		return FString::Printf(TEXT("%.0f km/h, %s%s%s"), truck->GetVelocity().Size() * KilometersPerHour,
			!truck->HasFuel() ? TEXT("without fuel: its menu takes some out of your pockets")
			: fuel.IsEmpty()
				? TEXT("burns the last of its fuel")
				: *FString::Printf(TEXT("with %s"), *TellItems({FItemAmount(fuel[0].Item.GetItemClass(), fuel[0].NumItems)})),
			truck->IsRecording() ? TEXT("; learns the way") : TEXT(""), *(TellOfObstacle(*truck) + TellOfDock(*truck)));
	}

	/** "34 km/h of 120; has no power" */
	FString TellOfTrain(const AQPLocomotive* engine)
	{
		const AQPTrain* const train = engine->GetTrain();
		return FString::Printf(TEXT("%.0f km/h%s"),
			FMath::Abs(engine->GetLocomotiveMovementComponent()->GetForwardSpeed()) * KilometersPerHour,
			!train                          ? TEXT("")
			: train->IsDerailed()           ? TEXT("; off its track: get out, and use it to put it back")
			: !engine->HasPower()           ? TEXT("; has no power")
			: train->IsDocked()             ? TEXT("; stands at a station")
			: train->IsSelfDrivingEnabled() ? TEXT("; drives itself")
											: TEXT(""));
	}

	const FScriptBodyRegistration Truck(TEXT("Truck.TellState"), MakeScriptBody(&TellOfTruck));
	const FScriptBodyRegistration Train(TEXT("Train.TellState"), MakeScriptBody(&TellOfTrain));
}
