#pragma once

#include "Machines/QPBuildableManufacturer.h"
#include "Power/QPPowerConnectionComponent.h"
#include "BenchSmelter.generated.h"

/** One belt in, one belt out, and a power line. */
UCLASS()
class ABenchSmelter : public AQPBuildableManufacturer
{
	GENERATED_BODY()
public:
	ABenchSmelter(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
};
