#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPPowerTowerHologram.generated.h"

/** Preview of a power tower, which carries wires over long distances */
UCLASS()
class VARNHOLT_API AQPPowerTowerHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
};
