#pragma once

#include "GameFramework/Actor.h"
#include "QPPlanet.generated.h"

/** Something that moves over the sky. How, is content's. */
UCLASS()
class VARNHOLT_API AQPPlanet : public AActor
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintImplementableEvent)
	void EnableMovement(bool enabled);
	UFUNCTION(BlueprintImplementableEvent)
	void SetMovementMultiplier(float multiplier);
	/** Along its way, from 0 to 1. */
	UFUNCTION(BlueprintImplementableEvent)
	void SetPosition(float pct);
	UFUNCTION(BlueprintCallable, BlueprintImplementableEvent)
	void UpdatePreview();
};
