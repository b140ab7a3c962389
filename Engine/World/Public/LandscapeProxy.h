#pragma once

#include "GameFramework/Actor.h"
#include "LandscapeProxy.generated.h"

/** The ground. Code tests for this class to know that it hit it. */
UCLASS(Abstract, NotPlaceable)
class ENGINE_API ALandscapeProxy : public AActor
{
	GENERATED_BODY()
};
