#pragma once

#include "WheeledVehiclePawn.h"
#include "QPChaosWheeledVehicle.generated.h"

/** Base class for vehicles of content that need the wheel physics of the trucks, but nothing else of them. */
UCLASS()
class VARNHOLT_API AQPChaosWheeledVehicle : public AWheeledVehiclePawn
{
	GENERATED_BODY()
};
