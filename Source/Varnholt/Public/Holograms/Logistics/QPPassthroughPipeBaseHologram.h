#pragma once

#include "Holograms/Structures/QPPassthroughHologram.h"
#include "QPPassthroughPipeBaseHologram.generated.h"

/** The preview of a hole for tubes. It has ends of its own, one at each face of the floor. */
UCLASS()
class VARNHOLT_API AQPPassthroughPipeBaseHologram : public AQPPassthroughHologram
{
	GENERATED_BODY()
public:
	AQPPassthroughPipeBaseHologram() { mMaxPassthroughLength = 10000.f; }

protected:
	void RebuildMeshesAndUpdateClearance() override;
};
