// State texts of vehicles, for their driver.

#include "VehicleStates.h"
#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Directions.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/PlayerController.h"
#include "InstancedFoliageActor.h"
#include "Inventory/QPInventoryComponent.h"
#include "ListEntries.h"
#include "Player/QPInputLibrary.h"
#include "Railways/QPBuildableRailroadSignal.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPLocomotiveMovementComponent.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Railways/TrainConstants.h"
#include "Recipes/QPRecipe.h"
#include "SamplePipeLayer.h"
#include "SampleTruckWay.h"
#include "ThingNames.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPWheeledVehicle.h"

FHitResult FindObstacle(const AQPWheeledVehicle& truck)
{
	constexpr double Near = 1200.;
	const FVector from = truck.GetActorLocation() + FVector(0, 0, 100);
	FHitResult hit;
	truck.GetWorld()->LineTraceSingleByChannel(hit, from, from + truck.GetActorForwardVector() * Near, ECC_Visibility,
		FCollisionQueryParams(TEXT("Obstacle"), false, &truck));
	return hit;
}

FString TellOfDock(const AQPWheeledVehicle& truck)
{
	constexpr double Near = 5000.;
	const AQPBuildableDockingStation* const station = FindNearestDock(truck.GetWorld(), truck.GetActorLocation(), Near);
	if (station && station->IsInDockArea(truck.GetActorLocation()))
	{
		return FString::Printf(TEXT("in the dock of %s%s"), *GetOwnName(*station),
			station->HasPower() ? TEXT("") : TEXT(", which has no power, so it cannot load, unload or release trucks"));
	}
	return station ? TEXT("dock ") + TellWay(truck, station->GetWorldDockPosition()) : FString();
}

namespace
{
	constexpr double KilometersPerHour = 0.036;

	/** Describes what stands directly in front of the truck. Empty if the way is free. */
	FString TellOfObstacle(const AQPWheeledVehicle& truck)
	{
		const FHitResult hit = FindObstacle(truck);
		if (!hit.bBlockingHit)
		{
			return FString();
		}
		const AActor* const thing = FindThing(hit);
		const FString name = thing ? GetThingName(*thing) : FString();
		const bool isPlant = thing && thing->IsA<AInstancedFoliageActor>();
		return TEXT("; directly ahead: ") + (!name.IsEmpty() ? name
												: isPlant    ? FString(TEXT("a tree"))
															 : FString(TEXT("something")));
	}

	/** Example: "19 Coal, 4 Iron Ore" */
	FString TellGoods(const UQPInventoryComponent& inventory)
	{
		TArray<FInventoryStack> stacks;
		inventory.GetInventoryStacks(stacks);
		TMap<TSubclassOf<UQPItemDescriptor>, int32> counts;
		for (const FInventoryStack& stack : stacks)
		{
			counts.FindOrAdd(stack.Item.GetItemClass()) += stack.NumItems;
		}
		TArray<FItemAmount> goods;
		for (const auto& [item, count] : counts)
		{
			goods.Emplace(item, count);
		}
		return TellItems(goods);
	}

	/** Describes the route that a truck is recording: where it began, and how long vehicles will wait at its last point. */
	FString TellOfLesson(const AQPWheeledVehicle& truck)
	{
		const AQPDrivingTargetList* const route = truck.IsRecording() ? truck.FindTargetList() : nullptr;
		const AQPTargetPoint* const last = route ? route->GetLastTarget() : nullptr;
		const AQPTargetPoint* const first = route ? route->GetFirstTarget() : nullptr;
		// Clients receive the points later than the route.
		return !truck.IsRecording() ? FString()
			   : !first || !last || first == last
				   ? FString(TEXT("; records a route"))
				   : FString::Printf(TEXT("; records a route that began %s%s"), *TellWay(truck, first->GetActorLocation()),
						 last->GetWaitTime() > 0.f ? *FString::Printf(TEXT(", with a stop of %.0f s here"), last->GetWaitTime())
												   : TEXT(""));
	}

	/** Tells a driver who has stopped that the truck will not wait, and how to unload it before. */
	const TCHAR* TellOfAutopilot(const AQPWheeledVehicle& truck)
	{
		constexpr double Slow = 100.;
		if (!truck.IsAutopilotEnabled() || !truck.FindTargetList() || truck.IsRecording() || truck.GetVelocity().Size() > Slow)
		{
			return TEXT("");
		}
		return truck.GetManualDockingState() == EManualDockingState::MDS_CanUnload && !truck.GetStorageInventory()->IsEmpty()
				   ? TEXT("; drives on by itself when you get out. To unload first, choose \"Unload here\" in its menu")
				   : TEXT("; drives on by itself when you get out");
	}

	/** Example: "34 km/h; 19 Coal in the tank; carries 50 Iron Ore; dock 23 m ahead to the left" */
	FString TellOfTruck(const AQPWheeledVehicle* truck)
	{
		const FString fuel = TellGoods(*truck->GetFuelInventory());
		const FString dock = TellOfDock(*truck);
		const FString goods = TellGoods(*truck->GetStorageInventory());
		return FString::Printf(TEXT("%.0f km/h; %s; carries %s%s%s%s%s"), truck->GetVelocity().Size() * KilometersPerHour,
			!truck->HasFuel() ? TEXT("no fuel: open its menu and add fuel from your inventory")
			: fuel.IsEmpty()  ? TEXT("the fuel is nearly used up")
							  : *(fuel + TEXT(" in the tank")),
			goods.IsEmpty() ? TEXT("nothing") : *goods, TellOfAutopilot(*truck), *TellOfLesson(*truck), *TellOfObstacle(*truck),
			dock.IsEmpty() ? TEXT("") : *(TEXT("; ") + dock));
	}

	/** Says who drives the train from another engine. Empty if nobody does. */
	FString TellOfOtherDriver(const AQPLocomotive& engine)
	{
		const AQPLocomotive* const master = engine.GetTrain()->GetMultipleUnitMaster();
		const FString name = master && master != &engine && master->GetDriver() ? GetThingName(*master->GetDriver()) : FString();
		return name.IsEmpty() ? FString()
							  : FString::Printf(TEXT("; %s drives this train from another engine. To take over, get out and in "
													 "again"),
									*name);
	}

	/** Returns the first track end ahead of the engine for which `isWanted` returns true. Null if there is none within `range` cm. */
	const UQPRailroadTrackConnectionComponent* FindEndAhead(
		const AQPLocomotive& engine, float range, TFunctionRef<bool(const UQPRailroadTrackConnectionComponent& end)> isWanted)
	{
		const FRailroadTrackPosition& position = engine.GetTrackPosition();
		const UQPRailroadTrackConnectionComponent* end = position.GetForwardConnection();
		float distance = position.GetReverseOffset();
		while (end && !isWanted(*end) && distance < range)
		{
			// On clients, the next track may not have arrived yet.
			const UQPRailroadTrackConnectionComponent* const next = end->GetConnection();
			end = next && next->GetTrack() ? next->GetOpposite() : nullptr;
			distance += end ? end->GetTrack()->GetLength() : 0.f;
		}
		return distance < range ? end : nullptr;
	}

	/** Says where the next switch leads. Empty if the driver cannot change a switch from here. */
	FString TellOfSwitch(const AQPLocomotive& engine)
	{
		const auto* const end = FindEndAhead(engine, TrainConstants::SWITCH_INTERACTION_DISTANCE,
			[](const UQPRailroadTrackConnectionComponent& each) { return each.IsFacingSwitch(); });
		return end ? TEXT("; the next switch leads ") + TellSwitchPosition(end->GetSwitchPosition(), end->GetNumSwitchPositions())
				   : FString();
	}

	/** Returns the red signal for trains that leave their track at this end. Null if there is none. */
	const AQPBuildableRailroadSignal* FindRedSignal(const UQPRailroadTrackConnectionComponent& end)
	{
		constexpr double Reach = 100;
		// Clients know only the locations of signals, not the track connections to which the signals belong.
		for (const AQPBuildableRailroadSignal* const signal : TActorRange<AQPBuildableRailroadSignal>(end.GetWorld()))
		{
			if (signal->GetAspect() == ERailroadSignalAspect::RSA_Stop && IQPDismantleInterface::IsStillThere(signal) &&
				FVector::Dist(signal->GetActorLocation(), end.GetComponentLocation()) < Reach &&
				(signal->GetActorForwardVector() | end.GetForwardVector()) > 0)
			{
				return signal;
			}
		}
		return nullptr;
	}

	/** Example: "; drives automatically to Copenhagen" */
	FString TellOfNextStop(const AQPTrain& train)
	{
		const AQPRailroadTimeTable* const timeTable = train.GetTimeTable();
		const AQPTrainStationIdentifier* const station =
			timeTable ? timeTable->GetStop(timeTable->GetCurrentStop()).Station.Get() : nullptr;
		const bool isStuck = train.GetSelfDrivingError() != ESelfDrivingLocomotiveError::SDLE_NoError;
		const FString signal = TellOfRedSignal(train);
		return (isStuck ? TEXT("; cannot continue") : TEXT("; drives automatically")) +
			   (station ? TEXT(" to ") + station->GetStationName().ToString() : FString()) +
			   (signal.IsEmpty() ? signal : TEXT("; ") + signal);
	}

	/** Example: "; stopped at Copenhagen" */
	FString TellOfStation(const AQPTrain& train)
	{
		const AQPBuildableRailroadStation* const station = train.GetDockedAtStation();
		const FString name = station ? GetOwnName(*station) : FString();
		return TEXT("; stopped at ") + (name.IsEmpty() ? FString(TEXT("a station")) : name);
	}

	/** Example: "34 km/h; has no power" */
	FString TellOfTrain(const AQPLocomotive* engine)
	{
		const AQPTrain* const train = engine->GetTrain();
		return FString::Printf(TEXT("%.0f km/h%s"),
			FMath::Abs(engine->GetLocomotiveMovementComponent()->GetForwardSpeed()) * KilometersPerHour,
			!train                ? TEXT("")
			: train->IsDerailed() ? TEXT("; derailed: get out, look at the engine and use it to put the train back on the track")
			: !engine->HasPower() ? TEXT("; has no power")
			: train->IsDocked()   ? *TellOfStation(*train)
			: train->IsSelfDrivingEnabled() ? *TellOfNextStop(*train)
											: *(TellOfOtherDriver(*engine) + TellOfSwitch(*engine)));
	}

	/** Names the keys, because the driver cannot find them anywhere else. */
	FString TellOfPipeLayer(const ASamplePipeLayer* layer)
	{
		const FString key = UQPInputLibrary::GetInputActionNameAsText(
			layer->GetController<APlayerController>(), TEXT("PlayerActions_PrimaryFire"), false)
								.ToString();
		return layer->IsReadyToBuild() ? key + TEXT(" lays a pipe to the place where you look")
									   : FString::Printf(TEXT("%s begins a %s, the mouse wheel chooses another kind"), *key,
											 *UQPRecipe::GetRecipeName(layer->GetPipeRecipe()).ToString());
	}

	const FScriptBodyRegistration Truck(TEXT("Truck.TellState"), MakeScriptBody(&TellOfTruck));
	const FScriptBodyRegistration Train(TEXT("Train.TellState"), MakeScriptBody(&TellOfTrain));
	const FScriptBodyRegistration PipeLayer(TEXT("PipeLayer.TellState"), MakeScriptBody(&TellOfPipeLayer));
}

FString TellOfRedSignal(const AQPTrain& train)
{
	// Trains stop about SIGNAL_STOP_OFFSET before a signal.
	constexpr float Nearby = TrainConstants::SIGNAL_STOP_OFFSET + TrainConstants::CATCH_DISTANCE;
	const AQPLocomotive* const engine = train.GetMultipleUnitMaster();
	// A train that cannot reach its next stop does not wait for a signal.
	const bool isStuck = train.GetSelfDrivingError() != ESelfDrivingLocomotiveError::SDLE_NoError &&
						 train.GetSelfDrivingError() != ESelfDrivingLocomotiveError::SDLE_LongWaitAtSignal;
	const bool isWaiting = engine && !isStuck && train.IsSelfDrivingEnabled() && !train.IsDocked() &&
						   FMath::Abs(engine->GetLocomotiveMovementComponent()->GetForwardSpeed()) < TrainConstants::KMH;
	const auto* const end =
		isWaiting ? FindEndAhead(*engine, Nearby, [](const auto& each) { return FindRedSignal(each) != nullptr; }) : nullptr;
	if (!end)
	{
		return FString();
	}
	if (FindRedSignal(*end)->GetBlockValidation() != ERailroadBlockValidation::RBV_Valid)
	{
		return TEXT("waits at a blocked signal, whose window tells why");
	}
	const UQPRailroadTrackConnectionComponent* const next = end->GetConnection();
	const int32 block = next && next->GetTrack() ? next->GetTrack()->GetSignalBlockID() : INDEX_NONE;
	for (const AQPRailroadVehicle* const car : TActorRange<AQPRailroadVehicle>(train.GetWorld()))
	{
		const AQPTrain* const other = car->GetTrain() != &train ? car->GetTrain() : nullptr;
		const AQPBuildableRailroadTrack* const track = car->GetTrackPosition().Track.Get();
		if (other && track && block != INDEX_NONE && track->GetSignalBlockID() == block && !other->GetTrainName().IsEmpty())
		{
			return TEXT("waits at a red signal for ") + other->GetTrainName().ToString();
		}
	}
	return TEXT("waits at a red signal");
}
