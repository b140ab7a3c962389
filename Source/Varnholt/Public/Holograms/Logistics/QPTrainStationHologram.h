#pragma once

#include "Holograms/Logistics/QPTrainPlatformHologram.h"
#include "QPTrainStationHologram.generated.h"

/** Preview of a train station, which is placed like any platform */
UCLASS()
class VARNHOLT_API AQPTrainStationHologram : public AQPTrainPlatformHologram
{
	GENERATED_BODY()
};
