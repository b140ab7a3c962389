#pragma once

#include "GameFramework/Actor.h"
#include "QPHologram.generated.h"

/** The preview of something that a player is about to build. */
UCLASS()
class VARNHOLT_API AQPHologram : public AActor
{
	GENERATED_BODY()
};
