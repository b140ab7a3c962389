#pragma once

#include "Framework/QPSubsystem.h"
#include "QPConveyorChainSubsystem.generated.h"

/** Joins belts that follow one another into chains. */
UCLASS()
class VARNHOLT_API AQPConveyorChainSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
