#pragma once

#include "ChaosVehicleWheel.h"
#include "QPChaosWheel.generated.h"

/** Base class of the wheels that truck Blueprints use. */
UCLASS()
class VARNHOLT_API UQPChaosWheel : public UChaosVehicleWheel
{
	GENERATED_BODY()
};
