#pragma once

#include "GameFramework/Actor.h"
#include "QPBuildEffectActor.generated.h"

/** Lets new buildings appear: all that were placed together share one. */
UCLASS()
class VARNHOLT_API AQPBuildEffectActor : public AActor
{
	GENERATED_BODY()
};
