#pragma once

#include "Blueprints/BlueprintRecord.h"
#include "Containers/Array.h"
#include "Math/Transform.h"

class AQPBuildable;
class AQPBuildableBlueprintDesigner;
class UQPBlueprintDescriptor;
class UWorld;

/**
 * A little of everything in a designer's room: a stocked container whose belt leads to an empty one, two poles with a wire, painted
 * floors.
 */
struct FDrawnFactory
{
	explicit FDrawnFactory(UWorld* world);

	/** As the designer does it. Null when that fails. */
	UQPBlueprintDescriptor* Save(const TCHAR* name) const;

	/** What the places of the drawing are relative to. */
	static const FTransform Origin;
	static constexpr int32 NumScrews = 20;
	static constexpr int32 NumFloors = 4;

	UWorld* const World;
	AQPBuildableBlueprintDesigner* Designer;
	TArray<AQPBuildable*> Buildings;
};

/** What other tests have stored. Before the world begins. */
void DeleteAllBlueprints();
/** Floors, containers, walls and poles in rows, in a room or outside. */
TArray<AQPBuildable*> SpawnPieces(UWorld* world, int32 count, AQPBuildableBlueprintDesigner* designer);
/** Stores so many of them as a blueprint of the server's game. */
UQPBlueprintDescriptor* StorePieces(UWorld* world, const TCHAR* name, int32 count);
/** Only floors. */
UQPBlueprintDescriptor* StoreFloors(UWorld* world, const TCHAR* name, int32 count = 1);
