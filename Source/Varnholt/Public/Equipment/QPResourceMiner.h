#pragma once

#include "Equipment/QPEquipment.h"
#include "QPResourceMiner.generated.h"

/** Mines a node by hand. */
UCLASS()
class VARNHOLT_API AQPResourceMiner : public AQPEquipment
{
	GENERATED_BODY()
};
