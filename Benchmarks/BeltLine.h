#pragma once

#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"

/** Spawns a straight belt towards +X with `numItems` items, `distance` cm apart. Connects it to `previous` unless that is null. */
inline AQPBuildableConveyorBelt* AddFullBelt(UWorld* world, UClass* type, const AQPBuildableConveyorBelt* previous,
	const FVector& location, double length, TSubclassOf<UQPItemDescriptor> item, int32 numItems, double distance)
{
	const FTransform place(location);
	auto* const belt = world->SpawnActorDeferred<AQPBuildableConveyorBelt>(type, place);
	const FVector course(length, 0, 0);
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, course, course}, {course, course, course}};
	belt->GetConnection0()->SetDirection(EFactoryConnectionDirection::FCD_INPUT);
	belt->GetConnection1()->SetDirection(EFactoryConnectionDirection::FCD_OUTPUT);
	if (previous)
	{
		previous->GetConnection1()->SetConnection(belt->GetConnection0());
	}
	belt->FinishSpawning(place);
	TArray<FConveyorBeltItem> items;
	for (int32 index = 0; index < numItems; ++index)
	{
		items.Emplace(FInventoryItem(item), float((numItems - index) * distance));
	}
	belt->SetItems(MoveTemp(items));
	return belt;
}
