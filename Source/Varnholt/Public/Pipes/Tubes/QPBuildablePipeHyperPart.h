#pragma once

#include "Pipes/QPBuildablePipePart.h"
#include "Pipes/Tubes/QPPipeHyperInterface.h"
#include "QPBuildablePipeHyperPart.generated.h"

/** A piece at the end of a tube. */
UCLASS()
class VARNHOLT_API AQPBuildablePipeHyperPart : public AQPBuildablePipePart, public IQPPipeHyperAttachmentSnapTargetInterface
{
	GENERATED_BODY()
};
