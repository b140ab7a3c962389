#pragma once

#include "ChaosVehicleWheel.h"
#include "QPChaosWheel.generated.h"

/** What the wheels of trucks in the content derive from. */
UCLASS()
class VARNHOLT_API UQPChaosWheel : public UChaosVehicleWheel
{
	GENERATED_BODY()
};
