#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableRailroadTrack.generated.h"

/** For trains. */
UCLASS()
class VARNHOLT_API AQPBuildableRailroadTrack : public AQPBuildable
{
	GENERATED_BODY()
public:
	bool ShouldBlockGuidelinePathForHologram(const AQPHologram* hologram) const override { return false; }
};
