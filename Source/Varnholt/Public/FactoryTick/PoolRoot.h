#pragma once

#include "GameFramework/Actor.h"
#include "PoolRoot.generated.h"

class AQPBuildable;

/** Holds the lights and meshes that the buildings of a world share. Made by the background thread, which ends with it. */
UCLASS()
class VARNHOLT_API APoolRoot : public AActor
{
	GENERATED_BODY()
public:
	/** Has whatever is shown for a building brought up to date: see EPoolInstanceFlags. */
	UFUNCTION(BlueprintCallable)
	static void SetFlag(AQPBuildable* Buildable, int32 flag);
	/** The same for a building that may be missing. */
	void UpdateBuildingState(AQPBuildable* buildable, int32 flag);

	void EndPlay(const EEndPlayReason::Type reason) override;

	UPROPERTY(EditAnywhere)
	TArray<TObjectPtr<UObject>> Components;
};
