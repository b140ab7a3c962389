#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPConveyorMultiPoleHologram.generated.h"

/** Adds nothing to its base class. Exists for Blueprint classes of buildings that name it as their preview. */
UCLASS()
class VARNHOLT_API AQPConveyorMultiPoleHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
};
