#pragma once

#include "VehicleAnimationInstance.h"
#include "QPWheeledVehicleAnimationInstance.generated.h"

/** What the animations of trucks in the content derive from. */
UCLASS()
class VARNHOLT_API UQPWheeledVehicleAnimationInstance : public UVehicleAnimationInstance
{
	GENERATED_BODY()
};
