#pragma once

#include "Containers/Map.h"
#include "Inventory/QPInventoryTypes.h"

class UWorld;

/** Statistics about a world's factory. Lists are sorted by amount, highest first. */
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

	/** Sum of the build costs of all existing buildings and vehicles. */
	TArray<FItemAmount> TotalCost;
	/** Contents of all inventories. */
	TArray<FItemAmount> StockInventory;
	int32 NumRemovedFoliage = 0;
};

struct VARNHOLT_API FFactoryStatHelpers
{
	/** Slow, because it visits every building. */
	static void GetFactoryStats(const UWorld* world, FFactoryStats& out_stats);
};
