#pragma once

#include "Containers/Map.h"
#include "Inventory/QPInventoryTypes.h"

class UWorld;

/** A census of a world's factory. Lists begin with what there is most of. */
struct VARNHOLT_API FFactoryStats
{
	int32 NumBuildables = 0;
	TMap<UClass*, int32> BuildableClassCounts;
	int32 NumVehicles = 0;
	TMap<UClass*, int32> VehicleClassCounts;

	float ConveyorBeltLength = 0;
	float ConveyorLiftLength = 0;
	float PipelineLength = 0;
	float RailroadTrackLength = 0;
	float RoadLength = 0;
	float WireLength = 0;
	float HypertubeLength = 0;

	/** What all of it cost to build. */
	TArray<FItemAmount> TotalCost;
	/** What lies in all inventories. */
	TArray<FItemAmount> StockInventory;
	/** Plants that are gone. */
	int32 NumRemovedFoliage = 0;
};

struct VARNHOLT_API FFactoryStatHelpers
{
	/** Takes long: it visits every building. */
	static void GetFactoryStats(const UWorld* world, FFactoryStats& out_stats);
};
