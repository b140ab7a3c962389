#pragma once

#include "GameFramework/Actor.h"
#include "PoolRoot.generated.h"

class AQPBuildable;

/**
 * Owns the lights and meshes that the buildings of a world share. The background thread spawns this actor, and ends when the actor is
 * destroyed.
 */
UCLASS()
class VARNHOLT_API APoolRoot : public AActor
{
	GENERATED_BODY()
public:
	/** Requests an update of all pooled lights and meshes of a building. `flag` is a value of EPoolInstanceFlags. */
	UFUNCTION(BlueprintCallable)
	static void SetFlag(AQPBuildable* Buildable, int32 flag);
	/** Like SetFlag, but the building may be null. */
	void UpdateBuildingState(AQPBuildable* buildable, int32 flag);

	void EndPlay(const EEndPlayReason::Type reason) override;

	UPROPERTY(EditAnywhere)
	TArray<TObjectPtr<UObject>> Components;
};
