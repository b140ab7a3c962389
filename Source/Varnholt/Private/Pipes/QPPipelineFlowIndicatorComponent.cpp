#include "Pipes/QPPipelineFlowIndicatorComponent.h"

#include "Pipes/QPBuildablePipeline.h"

void UQPPipelineFlowIndicatorComponent::BeginPlay()
{
	Super::BeginPlay();
	mPipeline = Cast<AQPBuildablePipeline>(GetOuter());
}
