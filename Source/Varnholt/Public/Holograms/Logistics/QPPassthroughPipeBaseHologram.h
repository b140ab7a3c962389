#pragma once

#include "Holograms/Structures/QPPassthroughHologram.h"
#include "QPPassthroughPipeBaseHologram.generated.h"

/** Preview of a hole in a floor for travel tubes. The hole has a connection on each side of the floor. */
UCLASS()
class VARNHOLT_API AQPPassthroughPipeBaseHologram : public AQPPassthroughHologram
{
	GENERATED_BODY()
public:
	AQPPassthroughPipeBaseHologram() { mMaxPassthroughLength = 10000.f; }

protected:
	void RebuildMeshesAndUpdateClearance() override;
};
