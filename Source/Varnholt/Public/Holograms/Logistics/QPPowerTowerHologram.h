#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPPowerTowerHologram.generated.h"

/** The preview of a tower that carries wires over long distances. */
UCLASS()
class VARNHOLT_API AQPPowerTowerHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
};
