#pragma once

#include "Machines/QPBuildableManufacturer.h"
#include "Power/QPPowerConnectionComponent.h"
#include "BenchSmelter.generated.h"

/** Smelter with one belt input, one belt output and a power connection. */
UCLASS()
class ABenchSmelter : public AQPBuildableManufacturer
{
	GENERATED_BODY()
public:
	ABenchSmelter(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
};
