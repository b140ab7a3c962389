#pragma once

#include "Machines/QPBuildableManufacturer.h"
#include "TestMachines.generated.h"

/** One belt in, one belt out, and a power line. */
UCLASS()
class ATestSmelter : public AQPBuildableManufacturer
{
	GENERATED_BODY()
public:
	ATestSmelter(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> Input;
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> Output;
	UPROPERTY()
	TObjectPtr<class UQPPowerConnectionComponent> Power;
};
