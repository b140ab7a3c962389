#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableFactoryBuilding.generated.h"

/** What the factory's halls are made of. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableFactoryBuilding : public AQPBuildable
{
	GENERATED_BODY()
};
