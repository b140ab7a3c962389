#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableWindTurbine.generated.h"

/** Always gives the same. */
UCLASS()
class VARNHOLT_API AQPBuildableWindTurbine : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
};
