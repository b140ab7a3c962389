#pragma once

#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "FactoryCamp.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Machines/QPBuildableResourceExtractor.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "Storage/QPBuildableStorage.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPWheeledVehicle.h"

/** Builds what players find in a new game, and what gameplay tests need. Locations and yaw are relative to the camp. */
class FCampBuilder
{
public:
	explicit FCampBuilder(const AActor& camp) : FCampBuilder(camp.GetWorld(), camp.GetActorTransform()) {}
	FCampBuilder(UWorld* world, const FTransform& camp) : World(world), Camp(camp) {}

	/** `prepare` is called before the building begins play. */
	template <typename T>
	T* Build(
		const TCHAR* folder, const TCHAR* name, const FVector& place, double yaw = 0,
		TFunctionRef<void(T*)> prepare = [](T*) {}) const
	{
		USampleSpawnStrategy* const strategy = NewObject<USampleSpawnStrategy>();
		strategy->Prepare = [prepare](AQPBuildable* building) { prepare(Cast<T>(building)); };
		return Cast<T>(UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(
			LoadSample<AQPBuildable>(folder, name), FTransform(FRotator(0, yaw, 0), place) * Camp, World, strategy));
	}
	/** Builds an extractor on the resource at that location. */
	template <typename T = AQPBuildableResourceExtractor>
	T* BuildOn(const TCHAR* name, const FVector& place, double yaw = 0, const TCHAR* folder = TEXT("Machines")) const
	{
		return Build<T>(folder, name, place, yaw,
			[&](T* building) { building->SetExtractableResource(FindResource(building->GetActorLocation())); });
	}
	AQPBuildableManufacturer* BuildMaker(const TCHAR* name, const TCHAR* recipe, const FVector& place, double yaw = 0) const
	{
		AQPBuildableManufacturer* const maker = Build<AQPBuildableManufacturer>(TEXT("Machines"), name, place, yaw);
		if (recipe)
		{
			maker->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes"), recipe));
		}
		return maker;
	}
	AQPBuildableStorage* BuildContainer(const FVector& place, double yaw = 0) const
	{
		return Build<AQPBuildableStorage>(TEXT("Machines"), TEXT("Build_SmallContainer"), place, yaw);
	}

	/** Builds a belt from the first free output of `from` to the first free input of `to`. */
	void AddBelt(const AActor* from, const AActor* to) const
	{
		UQPFactoryConnectionComponent* const output = FindPort<UQPFactoryConnectionComponent>(
			from, [](const auto* port) { return port->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT; });
		UQPFactoryConnectionComponent* const input = FindPort<UQPFactoryConnectionComponent>(
			to, [](const auto* port) { return port->GetDirection() == EFactoryConnectionDirection::FCD_INPUT; });
		UQPTestBlueprintFunctionLibrary::SpawnSplineBuildable(
			LoadSample<AQPBuildable>(TEXT("Conveyors/Build_SlowBelt")), output, input, NewObject<USampleStraightLine>());
	}
	void AddPipe(const AActor* from, const AActor* to) const
	{
		UQPPipeConnectionComponent* const output = FindPort<UQPPipeConnectionComponent>(
			from, [](const auto* port) { return port->GetPipeConnectionType() != EPipeConnectionType::PCT_CONSUMER; });
		UQPPipeConnectionComponent* const input = FindPort<UQPPipeConnectionComponent>(
			to, [](const auto* port) { return port->GetPipeConnectionType() != EPipeConnectionType::PCT_PRODUCER; });
		UQPTestBlueprintFunctionLibrary::SpawnSplineBuildable(
			LoadSample<AQPBuildable>(TEXT("Pipes/Build_Pipe")), output, input, NewObject<USampleStraightLine>());
	}
	void AddWires(const AActor* pole, std::initializer_list<const AActor*> buildings) const
	{
		const auto hasRoom = [](const UQPPowerConnectionComponent* port) { return port->GetNumFreeConnections() > 0; };
		for (const AActor* const building : buildings)
		{
			Build<AQPBuildableWire>(TEXT("Power"), TEXT("Build_PowerLine"), FVector::ZeroVector)
				->Connect(FindPort<UQPPowerConnectionComponent>(pole, hasRoom),
					FindPort<UQPPowerConnectionComponent>(building, hasRoom));
		}
	}

	/** Creates a closed route for trucks through the locations, with a target speed of 36 km/h. */
	AQPDrivingTargetList* LayRoute(const TArray<FVector>& places) const
	{
		AQPDrivingTargetList* const route = World->SpawnActor<AQPDrivingTargetList>();
		route->SetVehicleType(LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")));
		for (int32 index = 0; index < places.Num(); ++index)
		{
			const FVector ahead = places[(index + 1) % places.Num()] - places[(index + places.Num() - 1) % places.Num()];
			FActorSpawnParameters parameters;
			parameters.Owner = route;
			AQPTargetPoint* const point =
				World->SpawnActor<AQPTargetPoint>(LoadSample<AQPTargetPoint>(TEXT("Vehicles/Point_Route")),
					Camp.TransformPosition(places[index]), Camp.TransformVector(ahead).Rotation(), parameters);
			point->SetTargetSpeed(36);
			route->AppendItem(point);
		}
		return route;
	}

	static void Fill(UQPInventoryComponent* inventory, const TCHAR* item, int32 num)
	{
		inventory->AddStack(FInventoryStack(num, LoadSample<UQPItemDescriptor>(TEXT("Items"), item)));
	}

	/** Builds a container with materials. Next to it, builds a generator and a power pole. */
	void BuildYard(const FVector& place) const
	{
		UQPInventoryComponent* const supplies = BuildContainer(place + FVector(-1500, -1000, 0))->GetStorageInventory();
		Fill(supplies, TEXT("Desc_PlateFrame"), 10);
		Fill(supplies, TEXT("Desc_IronPlate"), 100);
		Fill(supplies, TEXT("Desc_IronScrew"), 100);
		Fill(supplies, TEXT("Desc_IronOre"), 100);
		Fill(supplies, TEXT("Desc_DryWood"), 50);
		auto* const burner =
			Build<AQPBuildableGeneratorFuel>(TEXT("Power"), TEXT("Build_WoodBurner"), place + FVector(-1500, 1800, 0));
		Fill(burner->GetFuelInventory(), TEXT("Desc_Coal"), 100);
		AddWires(Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), place + FVector(0, 1800, 0)), {burner});
	}

private:
	template <typename T>
	static T* FindPort(const AActor* building, TFunctionRef<bool(const T*)> isRight)
	{
		TArray<T*> ports;
		building->GetComponents(ports);
		T** const found = ports.FindByPredicate(
			[&](const T* port)
			{
				if constexpr (!std::is_same_v<T, UQPPowerConnectionComponent>)
				{
					return !port->IsConnected() && isRight(port);
				}
				return isRight(port);
			});
		checkf(found, TEXT("%s has no free %s"), *building->GetName(), *T::StaticClass()->GetName());
		return *found;
	}
	TScriptInterface<IQPExtractableResourceInterface> FindResource(const FVector& location) const
	{
		constexpr double near = 300;
		for (AActor* const actor : TActorRange<AActor>(World))
		{
			if (actor->Implements<UQPExtractableResourceInterface>() &&
				FVector::Dist2D(actor->GetActorLocation(), location) < near)
			{
				return actor;
			}
		}
		checkf(false, TEXT("There is no resource at %s"), *location.ToString());
		return nullptr;
	}

	UWorld* const World;
	const FTransform Camp;
};
