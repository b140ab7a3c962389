#pragma once

#include "GameFramework/Actor.h"
#include "QPProximitySubsystem.generated.h"

/** Tells whether a place is near a base. Made on first use, on each machine for itself. */
UCLASS()
class VARNHOLT_API AQPProximitySubsystem : public AActor
{
	GENERATED_BODY()
};
