#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableDockingStation.generated.h"

/** Where trucks are loaded, unloaded and refuelled. */
UCLASS()
class VARNHOLT_API AQPBuildableDockingStation : public AQPBuildableFactory
{
	GENERATED_BODY()
};
