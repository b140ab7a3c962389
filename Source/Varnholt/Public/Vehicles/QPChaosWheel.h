#pragma once

#include "ChaosVehicleWheel.h"
#include "QPChaosWheel.generated.h"

/** Base class of the truck wheels in the content. */
UCLASS()
class VARNHOLT_API UQPChaosWheel : public UChaosVehicleWheel
{
	GENERATED_BODY()
};
