#pragma once

#include "Recipes/QPRecipeProducerInterface.h"
#include "Machines/QPBuildableFactory.h"
#include "QPBuildableManufacturer.generated.h"

/** Makes the products of one recipe out of its ingredients. */
UCLASS()
class VARNHOLT_API AQPBuildableManufacturer : public AQPBuildableFactory, public IQPRecipeProducerInterface
{
	GENERATED_BODY()
};
