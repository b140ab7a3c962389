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
 * Puts factories together without a build gun, for tests and scenes: buildings, what runs between them, blueprints, and whole grids.
 *
 * Server, game thread. What cannot be built is null. A strategy sets a building up before and after it begins to play; of several, the
 * first that fits the building. What a gameplay test builds in one of its events is taken down with it.
 */
UCLASS()
class VARNHOLT_API UQPTestBlueprintFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static AQPBuildable* SpawnBuildableFromClass(TSubclassOf<AQPBuildable> buildableClass, const FTransform& transform,
		UObject* worldContext, UQPBuildableSpawnStrategy* spawnStrategy = nullptr);
	/** All of a stored blueprint. The buildings are added to the list. False when there are none. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool SpawnBlueprintFromDescriptor(UQPBlueprintDescriptor* blueprintDescriptor, const FTransform& transform,
		UObject* worldContext, const TArray<UQPBuildableSpawnStrategy*>& spawnStrategies, TArray<AQPBuildable*>& out_buildables);
	/** A belt, pipe or track from one end to the other, joined to both. */
	UFUNCTION(BlueprintCallable)
	static AQPBuildable* SpawnSplineBuildable(TSubclassOf<AQPBuildable> buildableClass, UQPConnectionComponent* fromConnection,
		UQPConnectionComponent* toConnection, UQPBuildableSpawnStrategy_Spline* customSplineStrategy = nullptr);
	/**
	 * Around a place, with room for the building however it is turned. The buildings are added to the list.
	 * @param spacingX, spacingY   between two of them; below 0 for both: half of one's room
	 * @return                     false when the list is still empty
	 */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool SpawnUniformGridOfBuildables(TSubclassOf<AQPBuildable> buildableClass, const FTransform& transform,
		int32 gridSizeX, int32 gridSizeY, UObject* worldContext, TArray<AQPBuildable*>& out_buildables,
		UQPBuildableSpawnStrategy* spawnStrategy = nullptr, float spacingX = -1.f, float spacingY = -1.f);
	/** The same with blueprints, which are never turned in their places: each has just the room that it takes. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool SpawnUniformGridOfBlueprints(UQPBlueprintDescriptor* blueprintDescriptor, const FTransform& transform,
		int32 gridSizeX, int32 gridSizeY, UObject* worldContext, TArray<AQPBuildable*>& out_buildables,
		const TArray<UQPBuildableSpawnStrategy*>& spawnStrategies, float spacingX = -1.f, float spacingY = -1.f);

	/** For belts, pipes, tracks and power. Takes belts and pipes from what they were joined to. */
	UFUNCTION(BlueprintCallable)
	static void MakeConnectionBetweenComponents(UQPConnectionComponent* connection0, UQPConnectionComponent* connection1);
	/** Half of the room that its collision takes there, without spawning one. */
	UFUNCTION(BlueprintPure)
	static FVector EstimateBuildableBounds(const FTransform& originTransform, TSubclassOf<AQPBuildable> buildableClass);
	/** The same for a blueprint: builds it out of everybody's sight. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static FVector DetermineBlueprintBounds(
		const FTransform& originTransform, UQPBlueprintDescriptor* blueprintDescriptor, UObject* worldContext);
};
