#pragma once

#include "CoreMinimal.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "Templates/SubclassOf.h"
#include "QPTestBlueprintFunctionLibrary.generated.h"

class AQPBuildable;
class UQPBuildableSpawnStrategy;
class UQPBuildableSpawnStrategy_Spline;
class UQPConnectionComponent;

/**
 * Puts factories together without a build gun, for tests and scenes: buildings, what runs between them, and whole grids of them.
 *
 * Server, game thread. What cannot be built is null. A strategy sets a building up before and after it begins to play.
 */
UCLASS()
class VARNHOLT_API UQPTestBlueprintFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static AQPBuildable* SpawnBuildableFromClass(TSubclassOf<AQPBuildable> buildableClass, const FTransform& transform,
		UObject* worldContext, UQPBuildableSpawnStrategy* spawnStrategy = nullptr);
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

	/** For belts, pipes, tracks and power. Takes belts and pipes from what they were joined to. */
	UFUNCTION(BlueprintCallable)
	static void MakeConnectionBetweenComponents(UQPConnectionComponent* connection0, UQPConnectionComponent* connection1);
	/** Half of the room that its collision takes there, without spawning one. */
	UFUNCTION(BlueprintPure)
	static FVector EstimateBuildableBounds(const FTransform& originTransform, TSubclassOf<AQPBuildable> buildableClass);
};
