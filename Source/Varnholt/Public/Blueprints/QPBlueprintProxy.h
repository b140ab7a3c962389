#pragma once

#include "GameFramework/Actor.h"
#include "QPBlueprintProxy.generated.h"

/** Holds together what was placed with one blueprint. */
UCLASS()
class VARNHOLT_API AQPBlueprintProxy : public AActor
{
	GENERATED_BODY()
};
