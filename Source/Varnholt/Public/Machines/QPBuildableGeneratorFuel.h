#pragma once

#include "Machines/QPBuildableGenerator.h"
#include "QPBuildableGeneratorFuel.generated.h"

/** Burns items or fluids for power. */
UCLASS()
class VARNHOLT_API AQPBuildableGeneratorFuel : public AQPBuildableGenerator
{
	GENERATED_BODY()
};
