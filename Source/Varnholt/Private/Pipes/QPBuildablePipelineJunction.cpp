#include "Pipes/QPBuildablePipelineJunction.h"

#include "Holograms/Logistics/QPPipelineAttachmentHologram.h"

AQPBuildablePipelineJunction::AQPBuildablePipelineJunction(const FObjectInitializer& initializer) : Super(initializer)
{
	mHologramClass = AQPPipelineJunctionHologram::StaticClass();
}
