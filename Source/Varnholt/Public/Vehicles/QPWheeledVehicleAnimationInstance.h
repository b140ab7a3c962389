#pragma once

#include "VehicleAnimationInstance.h"
#include "QPWheeledVehicleAnimationInstance.generated.h"

/** Base class of truck animations in the content. */
UCLASS()
class VARNHOLT_API UQPWheeledVehicleAnimationInstance : public UVehicleAnimationInstance
{
	GENERATED_BODY()
};
