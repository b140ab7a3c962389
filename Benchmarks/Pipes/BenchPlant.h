#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPPipeConnectionFactory.h"
#include "BenchPlant.generated.h"

/** A port, whose work the benchmark does. */
UCLASS()
class ABenchPlant : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	ABenchPlant(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPipeConnectionFactory> Port;
};
