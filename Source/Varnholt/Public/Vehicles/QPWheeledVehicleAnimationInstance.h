#pragma once

#include "VehicleAnimationInstance.h"
#include "QPWheeledVehicleAnimationInstance.generated.h"

/** Base class of the trucks' animation Blueprints. */
UCLASS()
class VARNHOLT_API UQPWheeledVehicleAnimationInstance : public UVehicleAnimationInstance
{
	GENERATED_BODY()
};
