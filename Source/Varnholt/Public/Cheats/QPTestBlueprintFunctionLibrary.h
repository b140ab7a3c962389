#pragma once

#include "CoreMinimal.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "Templates/SubclassOf.h"
#include "QPTestBlueprintFunctionLibrary.generated.h"

class AQPBuildable;
class UQPBlueprintDescriptor;
class UQPBuildableSpawnStrategy;
class UQPBuildableSpawnStrategy_Spline;
class UQPConnectionComponent;

/**
 * Spawns buildings, connections between them, blueprints and whole grids without a build gun, for tests and scenes.
 *
 * Server and game thread only. Functions return null if a building cannot be spawned. A spawn strategy sets up a building before and after
 * its BeginPlay. If several strategies are passed, the first compatible one is used. Buildings that a gameplay test spawns in one of its
 * events are removed together with the test.
 */
UCLASS()
class VARNHOLT_API UQPTestBlueprintFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static AQPBuildable* SpawnBuildableFromClass(TSubclassOf<AQPBuildable> buildableClass, const FTransform& transform,
		UObject* worldContext, UQPBuildableSpawnStrategy* spawnStrategy = nullptr);
	/** Spawns a stored blueprint, and appends its buildings to the list. Returns false if there are none. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool SpawnBlueprintFromDescriptor(UQPBlueprintDescriptor* blueprintDescriptor, const FTransform& transform,
		UObject* worldContext, const TArray<UQPBuildableSpawnStrategy*>& spawnStrategies, TArray<AQPBuildable*>& out_buildables);
	/** Spawns a belt, pipe or track between two connections, and connects both ends. */
	UFUNCTION(BlueprintCallable)
	static AQPBuildable* SpawnSplineBuildable(TSubclassOf<AQPBuildable> buildableClass, UQPConnectionComponent* fromConnection,
		UQPConnectionComponent* toConnection, UQPBuildableSpawnStrategy_Spline* customSplineStrategy = nullptr);
	/**
	 * Spawns a grid of buildings around a location, and appends them to the list. Each cell has enough room for the building in any
	 * rotation.
	 * @param spacingX, spacingY   distance between cells; if one of them is below 0, both are half the size of a cell
	 * @return false if the list is empty afterwards
	 */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool SpawnUniformGridOfBuildables(TSubclassOf<AQPBuildable> buildableClass, const FTransform& transform,
		int32 gridSizeX, int32 gridSizeY, UObject* worldContext, TArray<AQPBuildable*>& out_buildables,
		UQPBuildableSpawnStrategy* spawnStrategy = nullptr, float spacingX = -1.f, float spacingY = -1.f);
	/**
	 * Like SpawnUniformGridOfBuildables, but with blueprints. They are not rotated in their cells, so a cell is only as large as the
	 * blueprint.
	 */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool SpawnUniformGridOfBlueprints(UQPBlueprintDescriptor* blueprintDescriptor, const FTransform& transform,
		int32 gridSizeX, int32 gridSizeY, UObject* worldContext, TArray<AQPBuildable*>& out_buildables,
		const TArray<UQPBuildableSpawnStrategy*>& spawnStrategies, float spacingX = -1.f, float spacingY = -1.f);

	/** Connects two belts, pipes, tracks or power connections. Existing connections of belts and pipes are removed first. */
	UFUNCTION(BlueprintCallable)
	static void MakeConnectionBetweenComponents(UQPConnectionComponent* connection0, UQPConnectionComponent* connection1);
	/** Returns half the size of the building's collision at this transform, without spawning the building. */
	UFUNCTION(BlueprintPure)
	static FVector EstimateBuildableBounds(const FTransform& originTransform, TSubclassOf<AQPBuildable> buildableClass);
	/**
	 * Like EstimateBuildableBounds, but for a blueprint. Spawns the buildings of the blueprint in a separate, invisible world to measure
	 * them.
	 */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static FVector DetermineBlueprintBounds(
		const FTransform& originTransform, UQPBlueprintDescriptor* blueprintDescriptor, UObject* worldContext);
};
