#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildablePowerTower.generated.h"

/** Carries wires over long distances. */
UCLASS()
class VARNHOLT_API AQPBuildablePowerTower : public AQPBuildable
{
	GENERATED_BODY()
};
