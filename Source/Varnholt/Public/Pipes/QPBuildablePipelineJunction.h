#pragma once

#include "Pipes/QPBuildablePipelineAttachment.h"
#include "QPBuildablePipelineJunction.generated.h"

/** Where more than two pipes meet. */
UCLASS()
class VARNHOLT_API AQPBuildablePipelineJunction : public AQPBuildablePipelineAttachment
{
	GENERATED_BODY()
public:
	AQPBuildablePipelineJunction(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
