#pragma once

#include "GameFramework/Actor.h"
#include "QPPlanet.generated.h"

/** An object that moves across the sky. Blueprints define its movement. */
UCLASS()
class VARNHOLT_API AQPPlanet : public AActor
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintImplementableEvent)
	void EnableMovement(bool enabled);
	UFUNCTION(BlueprintImplementableEvent)
	void SetMovementMultiplier(float multiplier);
	/** Moves the object to a position on its path. `pct` is from 0 to 1. */
	UFUNCTION(BlueprintImplementableEvent)
	void SetPosition(float pct);
	UFUNCTION(BlueprintCallable, BlueprintImplementableEvent)
	void UpdatePreview();
};
