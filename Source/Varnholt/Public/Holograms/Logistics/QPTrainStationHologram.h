#pragma once

#include "Holograms/Logistics/QPTrainPlatformHologram.h"
#include "QPTrainStationHologram.generated.h"

/** The preview of a station, which is placed as all platforms are. */
UCLASS()
class VARNHOLT_API AQPTrainStationHologram : public AQPTrainPlatformHologram
{
	GENERATED_BODY()
};
