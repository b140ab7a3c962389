#pragma once

#include "Holograms/Logistics/QPPassthroughPipeBaseHologram.h"
#include "QPPassthroughPipeHyperHologram.generated.h"

/** Adds nothing to its base class. Exists for Blueprint classes of buildings that name it as their preview. */
UCLASS()
class VARNHOLT_API AQPPassthroughPipeHyperHologram : public AQPPassthroughPipeBaseHologram
{
	GENERATED_BODY()
};
