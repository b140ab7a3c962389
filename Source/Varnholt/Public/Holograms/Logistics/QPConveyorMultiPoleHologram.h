#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPConveyorMultiPoleHologram.generated.h"

/** Adds nothing to its base class. Exists because Blueprint classes of buildings name it as their preview. */
UCLASS()
class VARNHOLT_API AQPConveyorMultiPoleHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
};
