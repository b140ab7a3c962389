#pragma once

#include "Blueprints/BlueprintRecord.h"
#include "Containers/Array.h"
#include "Math/Transform.h"

class AQPBuildable;
class AQPBuildableBlueprintDesigner;
class UQPBlueprintDescriptor;
class UWorld;

/** A room with a small factory: a filled container whose belt leads to an empty one, two poles with a wire, and painted floors. */
struct FDrawnFactory
{
	/** @param room   class of the room. Null for a room without content, which players cannot use. */
	explicit FDrawnFactory(UWorld* world, UClass* room = nullptr);

	/** Saves the drawing as the room does. Returns null if that fails. */
	UQPBlueprintDescriptor* Save(const TCHAR* name) const;

	/** Origin of the coordinates in the drawing. */
	static const FTransform Origin;
	static constexpr int32 NumScrews = 20;
	static constexpr int32 NumFloors = 4;

	UWorld* const World;
	AQPBuildableBlueprintDesigner* Designer;
	TArray<AQPBuildable*> Buildings;
};

/** Deletes the blueprints that other tests have stored. Has to be called before the world begins to play. */
void DeleteAllBlueprints();
/** Spawns rows of floors, containers, walls and poles, in a room or outside. */
TArray<AQPBuildable*> SpawnPieces(UWorld* world, int32 count, AQPBuildableBlueprintDesigner* designer);
/** Stores `count` of the pieces from SpawnPieces() as a blueprint on the server. */
UQPBlueprintDescriptor* StorePieces(UWorld* world, const TCHAR* name, int32 count);
/** Stores a blueprint of floors. */
UQPBlueprintDescriptor* StoreFloors(UWorld* world, const TCHAR* name, int32 count = 1);
