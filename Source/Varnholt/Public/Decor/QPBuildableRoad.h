#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableRoad.generated.h"

/** For vehicles. */
UCLASS()
class VARNHOLT_API AQPBuildableRoad : public AQPBuildable
{
	GENERATED_BODY()
};
