#pragma once

#include "Pipes/QPBuildablePipelineAttachment.h"
#include "QPBuildablePipelineJunction.generated.h"

/** Connects more than two pipes. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePipelineJunction : public AQPBuildablePipelineAttachment
{
	GENERATED_BODY()
public:
	AQPBuildablePipelineJunction(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
