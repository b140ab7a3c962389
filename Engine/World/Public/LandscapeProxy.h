#pragma once

#include "GameFramework/Actor.h"
#include "LandscapeProxy.generated.h"

/** Base class of the terrain. Used to test whether a hit object is terrain. */
UCLASS(Abstract, NotPlaceable)
class ENGINE_API ALandscapeProxy : public AActor
{
	GENERATED_BODY()
};
