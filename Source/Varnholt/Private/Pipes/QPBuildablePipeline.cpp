#include "Pipes/QPBuildablePipeline.h"

#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeSubsystem.h"

AQPBuildablePipeline::AQPBuildablePipeline()
{
	mConnection0 = CreateDefaultSubobject<UQPPipeConnectionComponent>(TEXT("PipelineConnection0"));
	mConnection0->SetupAttachment(RootComponent);
	mConnection1 = CreateDefaultSubobject<UQPPipeConnectionComponent>(TEXT("PipelineConnection1"));
	mConnection1->SetupAttachment(RootComponent);
}

void AQPBuildablePipeline::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	const FVector begin = mConnection0->GetComponentLocation();
	const FVector end = mConnection1->GetComponentLocation();
	mFluidBox.SetUpAsPipe(begin, end, mRadius);
	mFluidBox.FlowLimit = mFlowLimit;
	const float radius = mRadius * 0.01f;
	mFluidBox.MaxContent =
		FMath::Max(float(FVector::Dist(begin, end)) * 0.01f * UE_PI * radius * radius, FFluidBox::MINIMUM_VOLUME);
	if (AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld()))
	{
		pipes->RegisterFluidIntegrant(this);
	}
}

void AQPBuildablePipeline::EndPlay(const EEndPlayReason::Type reason)
{
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	if (pipes && HasAuthority() && reason == EEndPlayReason::Destroyed)
	{
		pipes->UnregisterFluidIntegrant(this);
	}
	Super::EndPlay(reason);
}
