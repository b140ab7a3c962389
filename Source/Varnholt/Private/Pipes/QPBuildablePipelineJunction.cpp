#include "Pipes/QPBuildablePipelineJunction.h"

#include "Holograms/QPPipelineAttachmentHologram.h"

AQPBuildablePipelineJunction::AQPBuildablePipelineJunction(const FObjectInitializer& initializer) : Super(initializer)
{
	mHologramClass = AQPPipelineJunctionHologram::StaticClass();
}
