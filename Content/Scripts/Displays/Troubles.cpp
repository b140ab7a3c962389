#include "Troubles.h"

#include "Buildables/QPBuildable.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryTypes.h"
#include "ListEntries.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Progression/QPBuildableResourceSink.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Recipes/QPRecipe.h"
#include "SampleTruckWay.h"
#include "ThingNames.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

const UQPPipeConnectionComponentBase* FindLoosePipe(const UQPPipeConnectionComponent& end)
{
	constexpr float Touching = 10.f;
	// Measures distances from inside the building, because pipes that meet `end` point inwards.
	constexpr double Behind = 5.;
	const FVector place = end.GetConnectorLocation() - end.GetConnectorNormal() * Behind;
	const UQPPipeConnectionComponentBase* const other =
		end.IsConnected() || end.IsSnapOnly()
			? nullptr
			: UQPPipeConnectionComponentBase::FindOverlappingConnection(&end, place, nullptr, Touching);
	return other && !other->IsSnapOnly() && other->GetOwner()->IsA<AQPBuildablePipeline>() ? other : nullptr;
}

bool MakesNoFluid(const AActor& building)
{
	const AQPBuildableManufacturer* const machine = Cast<AQPBuildableManufacturer>(&building);
	const TSubclassOf<UQPRecipe> recipe = machine ? machine->GetCurrentRecipe() : nullptr;
	return recipe && !UQPRecipe::GetProducts(recipe).ContainsByPredicate([](const FItemAmount& product)
						 { return UQPItemDescriptor::GetForm(product.ItemClass) != EResourceForm::RF_SOLID; });
}

void ForEachBeltTo(const AActor& building,
	TFunctionRef<void(const UQPFactoryConnectionComponent& inlet, const UQPFactoryConnectionComponent& end)> visit)
{
	building.ForEachComponent<UQPFactoryConnectionComponent>(false,
		[&visit](const UQPFactoryConnectionComponent* inlet)
		{
			// Searches by location, because the connected component is not replicated to clients.
			constexpr float Touching = 10.f;
			TArray<UQPFactoryConnectionComponent*> ends;
			if (inlet->GetDirection() == EFactoryConnectionDirection::FCD_INPUT)
			{
				UQPFactoryConnectionComponent::FindAllOverlappingConnections(ends, inlet->GetWorld(),
					inlet->GetConnectorLocation(), Touching, inlet->GetConnector(), EFactoryConnectionDirection::FCD_OUTPUT);
			}
			for (const UQPFactoryConnectionComponent* const end : ends)
			{
				if (end->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT &&
					end->GetOwner()->IsA<AQPBuildableConveyorBase>())
				{
					visit(*inlet, *end);
				}
			}
		});
}

/** Returns false if the building never takes such items while it is set up as it is now. */
static bool TakesFromBelts(const AActor& building, TSubclassOf<UQPItemDescriptor> item)
{
	if (const AQPBuildableManufacturer* const maker = Cast<AQPBuildableManufacturer>(&building))
	{
		return !maker->GetCurrentRecipe() ||
			   UQPRecipe::GetIngredients(maker->GetCurrentRecipe())
				   .ContainsByPredicate([item](const FItemAmount& ingredient) { return ingredient.ItemClass == item; });
	}
	if (const AQPBuildableGeneratorFuel* const burner = Cast<AQPBuildableGeneratorFuel>(&building))
	{
		return burner->IsValidFuel(item) || burner->IsValidSupplementalResource(item);
	}
	if (building.IsA<AQPBuildableResourceSink>())
	{
		const AQPResourceSinkSubsystem* const sink = AQPResourceSinkSubsystem::Get(&building);
		return !sink || (sink->GetResourceSinkPointsForItem(item) > 0 && UQPItemDescriptor::CanBeDiscarded(item));
	}
	const AQPGamePhaseManager* const phases =
		building.IsA<AQPBuildableSpaceElevator>() ? AQPGamePhaseManager::Get(&building) : nullptr;
	return !phases || phases->IsLastGamePhaseReached() || phases->ReadyToGoToNextGamePhase() || phases->NeedsItem(item);
}

TSubclassOf<UQPItemDescriptor> FindBlockingItem(const AActor& building)
{
	TSubclassOf<UQPItemDescriptor> found;
	ForEachBeltTo(building,
		[&](const UQPFactoryConnectionComponent& inlet, const UQPFactoryConnectionComponent& end)
		{
			TArray<FInventoryItem> items;
			if (inlet.IsConnected() && end.Factory_PeekOutput(items) && !TakesFromBelts(building, items[0].GetItemClass()))
			{
				found = items[0].GetItemClass();
			}
		});
	return found;
}

FString TellBlockedBelt(const AActor& building)
{
	const TSubclassOf<UQPItemDescriptor> item = FindBlockingItem(building);
	return item ? GetItemName(item) + TEXT(" blocks its belt") : FString();
}

bool NeedsNoPower(const UObject& thing)
{
	const AQPGameState* const game = AQPGameState::Find(&thing);
	return game && game->GetCheatNoPower();
}

bool LacksPower(const AQPBuildableFactory& machine)
{
	return machine.RunsOnPower() && !machine.HasPower() && !NeedsNoPower(machine);
}

static bool LacksFuel(const AActor& thing)
{
	const AQPBuildableGeneratorFuel* const burner = Cast<AQPBuildableGeneratorFuel>(&thing);
	return burner && !burner->HasFuel();
}

FString TellLack(const AActor& building)
{
	const AQPBuildableManufacturer* const maker = Cast<AQPBuildableManufacturer>(&building);
	const AQPBuildableGeneratorFuel* const burner = Cast<AQPBuildableGeneratorFuel>(&building);
	const bool isDry = burner && burner->GetRequiresSupplementalResource() && !burner->HasSupplementalResource();
	return maker && !maker->GetCurrentRecipe() ? FString(TEXT("no product chosen"))
		   : LacksFuel(building)               ? FString(TEXT("no fuel"))
		   : isDry                             ? TEXT("no ") + GetItemName(burner->GetSupplementalResourceClass())
											   : FString();
}

/** Returns true if the tracks of the train are not connected to those of its next stop. */
static bool IsCutOff(const AQPTrain& train)
{
	const AQPRailroadTimeTable* const timeTable = train.GetTimeTable();
	const auto* const stop = timeTable ? timeTable->GetStop(timeTable->GetCurrentStop()).Station.Get() : nullptr;
	return stop && stop->GetTrackGraphID() != train.GetTrackGraphID();
}

FString TellWhyTrainWaits(const AQPTrain& train)
{
	switch (train.GetSelfDrivingError())
	{
	case ESelfDrivingLocomotiveError::SDLE_NoError:
		return FString();
	case ESelfDrivingLocomotiveError::SDLE_NoPower:
		return TEXT("its track has no power. Connect a station of this railway to a power grid");
	case ESelfDrivingLocomotiveError::SDLE_NoTimeTable:
		return TEXT("it has no stops. Add stops in its window");
	case ESelfDrivingLocomotiveError::SDLE_InvalidNextStop:
		return TEXT("its next stop does not exist any more. Remove it in the window of the train");
	case ESelfDrivingLocomotiveError::SDLE_InvalidLocomotivePlacement:
		return TEXT("no engine can pull it. Place an engine at one end that faces away from the cars");
	case ESelfDrivingLocomotiveError::SDLE_NoPath:
	case ESelfDrivingLocomotiveError::SDLE_StationUnreachable:
		return IsCutOff(train)
				   ? TEXT("it cannot reach its next stop, because the track has a gap")
				   : TEXT("it cannot reach its next stop. If the track should be a ring, look for a gap. If it is no ring, the "
						  "train needs an engine at each end, and both have to face away from the cars. A station can be entered "
						  "only from one side, which its window shows. If the train is already at that stop, press \"Go on to\" "
						  "in its window to send it to another one");
	case ESelfDrivingLocomotiveError::SDLE_StationUnreachableWithSignals:
		return TEXT("a signal on the way to its next stop faces the wrong direction. If trains use a track in both directions, "
					"place a signal for each direction there");
	case ESelfDrivingLocomotiveError::SDLE_LongWaitAtSignal:
		return TEXT("it has been waiting at a red signal for a long time");
	}
	return FString();
}

static FString TellOfTrain(const AQPTrain& train)
{
	const FString name = train.GetTrainName().IsEmpty() ? FString(TEXT("A train")) : train.GetTrainName().ToString();
	const FString reason = TellWhyTrainWaits(train);
	return train.IsDerailed() ? name + TEXT(" has derailed. Look at its engine and use it to put the train back on the track")
		   : train.IsSelfDrivingEnabled() && !reason.IsEmpty() ? name + TEXT(" cannot continue: ") + reason
															   : FString();
}

/** Example for a ghost truck: "Pipe 2 is in its way. Dismantle it". Empty if nothing is found. */
static FString TellWhatIsInWay(const AQPWheeledVehicleInfo& truck)
{
	// Clients have no actor for a distant truck. The box leaves out the wheels, which touch the ground.
	const FVector wheels(0, 0, truck.GetWheelRadius() / 2);
	const FVector halfSize = truck.GetBoundingBoxExtent() - wheels;
	// The truck may already have passed the obstacle, because news are not checked all the time.
	for (const double ahead : {0., -200., 200., -400., 400., -600., 600., -800.})
	{
		const FVector middle = truck.GetBoundingBoxOffset() + wheels + FVector(ahead, 0, 0);
		const FString obstacle = TellObstacleInBox(
			*truck.GetWorld(), truck.GetActorTransform().TransformPosition(middle), truck.GetActorQuat(), halfSize, TEXT("way"));
		if (!obstacle.IsEmpty())
		{
			return obstacle;
		}
	}
	return FString();
}

static FString TellOfTruck(const AQPWheeledVehicleInfo& truck, const FString& name)
{
	switch (truck.GetVehicleStatus())
	{
	case EVehicleStatus::VS_OutOfFuel:
		return name + TEXT(" has no fuel");
	case EVehicleStatus::VS_Deadlocked:
		return name + TEXT(" is blocked by other trucks");
	default:
		if (!truck.IsGhosting())
		{
			return FString();
		}
		constexpr double Nearby = 2000.;
		const AQPBuildableDockingStation* const station = FindNearestDock(truck.GetWorld(), truck.GetActorLocation(), Nearby);
		const FString shut = station ? TellWhatShutsDock(*station) : FString();
		const FString obstacle = shut.IsEmpty() ? TellWhatIsInWay(truck) : GetFullName(*station) + TEXT(": ") + shut;
		return name + TEXT(" was stuck, and drives through what stands on its recorded route. ") +
			   (obstacle.IsEmpty() ? TEXT("Clear the way") : obstacle) + TEXT(", or record another route");
	}
}

static FString TellOfTower(const AQPBuildableSpaceElevator& tower)
{
	const TSubclassOf<UQPItemDescriptor> item = FindBlockingItem(tower);
	return item ? FString::Printf(TEXT("%s blocks the belt of the %s, which needs no more of it. If the belt should bring other "
									   "items, dismantle it to get the ones on it, and build a separate belt for each kind"),
					  *GetItemName(item), *GetThingName(tower))
				: FString();
}

/** Describes a blown fuse. Slow, because it visits all generators. */
static FTrouble TellOfFuse(const UWorld& world, const UQPPowerCircuit& grid, const FString& key)
{
	const AQPBuildableGenerator* generator = nullptr;
	int32 numWithoutFuel = 0;
	for (const AQPBuildableGenerator* const each : TActorRange<AQPBuildableGenerator>(&world))
	{
		const UQPPowerConnectionComponent* const socket = each->FindComponentByClass<UQPPowerConnectionComponent>();
		if (socket && socket->GetPowerCircuit() == &grid)
		{
			const bool isToBlame = LacksFuel(*each);
			generator = !generator || (isToBlame && numWithoutFuel == 0) ? each : generator;
			numWithoutFuel += isToBlame;
		}
	}
	FTrouble trouble = {key, FString(), generator};
	const FString name = generator ? GetThingName(*generator) : FString();
	const float wanted = grid.GetMaximumPowerConsumption();
	trouble.Text =
		numWithoutFuel > 0
			? FString::Printf(
				  TEXT("A fuse has blown: the machines need %.0f MW, but %s%s no fuel. Add fuel, then open a machine there and "
					   "press \"Reset fuse\""),
				  wanted, *name,
				  numWithoutFuel > 1 ? *FString::Printf(TEXT(" and %d more have"), numWithoutFuel - 1) : TEXT(" has"))
			: FString::Printf(TEXT("A fuse has blown%s: the machines need %.0f MW, but the generators make only %.0f MW. Build "
								   "more generators "
								   "or disconnect machines. Then open a machine there and press \"Reset fuse\""),
				  generator ? *(TEXT(" at ") + name) : TEXT(""), wanted, grid.GetPowerProductionCapacity());
	return trouble;
}

TArray<FTrouble> FindTroubles(const UWorld& world, const TArray<FTrouble>& known)
{
	TArray<FTrouble> troubles;
	const auto findKnown = [&known](const FString& key)
	{ return known.FindByPredicate([&key](const FTrouble& trouble) { return trouble.Key == key; }); };
	if (const AQPCircuitSubsystem* const power = AQPCircuitSubsystem::Get(&world))
	{
		for (const auto& [id, circuit] : power->GetCircuits())
		{
			const UQPPowerCircuit* const grid = Cast<UQPPowerCircuit>(circuit.Get());
			if (grid && grid->IsFuseTriggered())
			{
				const FString key = FString::Printf(TEXT("Fuse %d"), grid->GetCircuitID());
				const FTrouble* const old = findKnown(key);
				troubles.Add(old ? *old : TellOfFuse(world, *grid, key));
			}
		}
	}
	TArray<UQPActorRepresentation*> marks;
	if (const AQPActorRepresentationManager* const map = AQPActorRepresentationManager::Get(&world))
	{
		map->GetAllActorRepresentations(marks);
	}
	for (const UQPActorRepresentation* const mark : marks)
	{
		const AActor* const thing = mark->GetRealActor();
		const AQPTrain* const train = Cast<AQPTrain>(thing);
		const AQPWheeledVehicleInfo* const truck = Cast<AQPWheeledVehicleInfo>(thing);
		const AQPBuildableSpaceElevator* const tower = Cast<AQPBuildableSpaceElevator>(thing);
		// Keeps the text about a stuck truck, because the truck may already have left the place that the text names.
		const bool isStuck = truck && truck->IsGhosting() && truck->GetVehicleStatus() == EVehicleStatus::VS_Operational;
		const FString stuckKey = isStuck ? TEXT("Stuck ") + truck->GetName() : FString();
		if (const FTrouble* const old = stuckKey.IsEmpty() ? nullptr : findKnown(stuckKey))
		{
			troubles.Add(*old);
			continue;
		}
		const FString trouble = train   ? TellOfTrain(*train)
								: tower ? TellOfTower(*tower)
								: truck ? TellOfTruck(*truck, mark->GetRepresentationText().ToString())
										: FString();
		if (!trouble.IsEmpty())
		{
			troubles.Add(stuckKey.IsEmpty() ? FTrouble{trouble, trouble, nullptr} : FTrouble{stuckKey, trouble, truck, true});
		}
	}
	return troubles;
}
