#include "FactoryTick/QPFactoryStats.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Components/SplineComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Decor/QPBuildableRoad.h"
#include "EngineUtils.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/Tubes/QPBuildablePipeHyper.h"
#include "Power/QPBuildableWire.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Vehicles/QPVehicle.h"

static float GetSplineLength(const AQPBuildable* buildable)
{
	const USplineComponent* const spline = buildable->FindComponentByClass<USplineComponent>();
	return spline ? spline->GetSplineLength() : 0.f;
}

static void AddLength(const AQPBuildable* buildable, FFactoryStats& out_stats)
{
	if (const AQPBuildableConveyorBelt* const belt = Cast<AQPBuildableConveyorBelt>(buildable))
	{
		out_stats.ConveyorBeltLength += belt->GetLength();
	}
	else if (const AQPBuildableConveyorLift* const lift = Cast<AQPBuildableConveyorLift>(buildable))
	{
		out_stats.ConveyorLiftLength += lift->GetHeight();
	}
	else if (buildable->IsA<AQPBuildablePipeline>())
	{
		out_stats.PipelineLength += GetSplineLength(buildable);
	}
	else if (buildable->IsA<AQPBuildableRailroadTrack>())
	{
		out_stats.RailroadTrackLength += GetSplineLength(buildable);
	}
	else if (buildable->IsA<AQPBuildableRoad>())
	{
		out_stats.RoadLength += GetSplineLength(buildable);
	}
	else if (const AQPBuildableWire* const wire = Cast<AQPBuildableWire>(buildable))
	{
		out_stats.WireLength += wire->GetLength();
	}
	else if (buildable->IsA<AQPBuildablePipeHyper>())
	{
		out_stats.HypertubeLength += GetSplineLength(buildable);
	}
}

void FFactoryStatHelpers::GetFactoryStats(const UWorld* world, FFactoryStats& out_stats)
{
	const AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(world);
	for (const AQPBuildable* const buildable : subsystem ? subsystem->GetAllBuildablesRef() : TArray<TObjectPtr<AQPBuildable>>())
	{
		if (IsValid(buildable))
		{
			++out_stats.NumBuildables;
			++out_stats.BuildableClassCounts.FindOrAdd(buildable->GetClass());
			AddLength(buildable, out_stats);
			buildable->Stat_Cost(out_stats.TotalCost);
			buildable->Stat_StockInventory(out_stats.StockInventory);
		}
	}
	for (const AQPVehicle* const vehicle : TActorRange<AQPVehicle>(world))
	{
		if (!IQPDismantleInterface::IsStillThere(vehicle))
		{
			continue;
		}
		++out_stats.NumVehicles;
		++out_stats.VehicleClassCounts.FindOrAdd(vehicle->GetClass());
		vehicle->Stat_Cost(out_stats.TotalCost);
		vehicle->Stat_StockInventory(out_stats.StockInventory);
	}
	if (const AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(world))
	{
		out_stats.NumRemovedFoliage = foliage->Stat_NumRemovedInstances();
	}

	const auto isMore = [](int32 one, int32 other) { return one > other; };
	out_stats.BuildableClassCounts.ValueSort(isMore);
	out_stats.VehicleClassCounts.ValueSort(isMore);
	for (TArray<FItemAmount>* const items : {&out_stats.TotalCost, &out_stats.StockInventory})
	{
		UQPInventoryLibrary::ConsolidateItemsAmount(*items);
		items->Sort([](const FItemAmount& one, const FItemAmount& other) { return one.Amount > other.Amount; });
	}
}
