#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPPipeConnectionFactory.h"
#include "BenchPlant.generated.h"

/** Machine with one pipe connection. The benchmark itself adds and removes the fluid. */
UCLASS()
class ABenchPlant : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	ABenchPlant(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPipeConnectionFactory> Port;
};
