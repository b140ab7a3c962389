#pragma once

#include "GameFramework/Actor.h"
#include "QPSkySphere.generated.h"

/** The sky of a level, which its world settings name. */
UCLASS()
class VARNHOLT_API AQPSkySphere : public AActor
{
	GENERATED_BODY()
public:
	/** For pictures: darkens sun and moon in all worlds, from 0 to 1. */
	UFUNCTION(BlueprintCallable)
	static void SetDirectionalLightIntensityMultiplierOverride(float multiplier);
	UFUNCTION(BlueprintPure)
	static float GetDirectionalLightIntensityMultiplierOverride();
};
