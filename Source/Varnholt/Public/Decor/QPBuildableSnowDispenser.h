#pragma once

#include "Buildables/QPBuildable.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "QPBuildableSnowDispenser.generated.h"

/** Lets it snow while somebody is near. Content says how. */
UCLASS()
class VARNHOLT_API AQPBuildableSnowDispenser : public AQPBuildable, public IQPSignificanceInterface
{
	GENERATED_BODY()
};
