#pragma once

#include "Holograms/Structures/QPPassthroughHologram.h"
#include "QPPassthroughPipeBaseHologram.generated.h"

/** Preview of a hole for travel tubes. It has its own connections, one at each side of the floor. */
UCLASS()
class VARNHOLT_API AQPPassthroughPipeBaseHologram : public AQPPassthroughHologram
{
	GENERATED_BODY()
public:
	AQPPassthroughPipeBaseHologram() { mMaxPassthroughLength = 10000.f; }

protected:
	void RebuildMeshesAndUpdateClearance() override;
};
