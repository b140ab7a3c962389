#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableWindTurbine.generated.h"

/** Always generates the same amount of power. */
UCLASS()
class VARNHOLT_API AQPBuildableWindTurbine : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
};
