#pragma once

#include "Buildables/QPBuildable.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "QPBuildableSnowDispenser.generated.h"

/** Makes snow while a player is near. The Blueprint defines the effect. */
UCLASS()
class VARNHOLT_API AQPBuildableSnowDispenser : public AQPBuildable, public IQPSignificanceInterface
{
	GENERATED_BODY()
};
