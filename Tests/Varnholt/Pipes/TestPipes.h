#pragma once

#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "TestPipes.generated.h"

/** Straight, from end to end. */
UCLASS()
class ATestPipe : public AQPBuildablePipeline
{
	GENERATED_BODY()
public:
	void SetEnds(const FVector& begin, const FVector& end);
};

UCLASS()
class ATestPump : public AQPBuildablePipelinePump
{
	GENERATED_BODY()
public:
	ATestPump(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponent> Input;
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponent> Output;
};
