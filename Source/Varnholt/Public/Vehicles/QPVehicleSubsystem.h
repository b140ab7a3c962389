#pragma once

#include "Framework/QPSubsystem.h"
#include "QPVehicleSubsystem.generated.h"

/** Knows all vehicles of the world and the paths they follow. */
UCLASS()
class VARNHOLT_API AQPVehicleSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
