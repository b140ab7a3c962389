#include "Pipes/QPBuildablePipelineFlowIndicator.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Items/QPItemDescriptor.h"
#include "Net/Replication.h"
#include "Pipes/QPBuildablePipeline.h"

/** First custom data value from which the gauge's materials read. They read the content, the flow, and the two colors of the fluid. */
static constexpr int32 FirstShownValue = 12;
static constexpr int32 NumShownValues = 10;

AQPBuildablePipelineFlowIndicator::AQPBuildablePipelineFlowIndicator()
{
	mIndicatorComponent = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(TEXT("Indicator Component"));
	mIndicatorComponent->SetupAttachment(RootComponent);
	mIndicatorComponent->SetCachedMaxDrawDistance(50000);
	mIndicatorComponent->SetNumCustomDataFloats(FirstShownValue + NumShownValues);
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = false;
}

void AQPBuildablePipelineFlowIndicator::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePipelineFlowIndicator, mOwningPipeline);
}

void AQPBuildablePipelineFlowIndicator::BeginPlay()
{
	Super::BeginPlay();
	if (AQPBuildablePipeline* const pipeline = Cast<AQPBuildablePipeline>(GetOwner()))
	{
		SetPipeline(pipeline);
	}
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
}

void AQPBuildablePipelineFlowIndicator::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	Super::EndPlay(reason);
}

void AQPBuildablePipelineFlowIndicator::SetPipeline(AQPBuildablePipeline* pipeline)
{
	SetOwner(pipeline);
	mOwningPipeline = pipeline;
	MarkChanged(mOwningPipeline);
}

void AQPBuildablePipelineFlowIndicator::Tick(float dt)
{
	Super::Tick(dt);
	UpdateVisuals(dt);
}

void AQPBuildablePipelineFlowIndicator::UpdateVisuals(float dt)
{
	constexpr float LeastChange = 0.01f;
	TSubclassOf<UQPItemDescriptor> fluid;
	if (IsValid(mOwningPipeline.Get()))
	{
		mOwningPipeline->SmoothValues(mSmoothedFlow, mSmoothedFill, dt);
		fluid = mOwningPipeline->GetFluidDescriptor();
	}
	else
	{
		mSmoothedFlow = mSmoothedFill = 0;
	}
	const FLinearColor none(0, 0, 0, 0);
	const FLinearColor colors[] = {fluid ? FLinearColor(UQPItemDescriptor::GetFluidColor(fluid)) : none,
		fluid && UQPItemDescriptor::GetForm(fluid) == EResourceForm::RF_GAS ? FLinearColor(UQPItemDescriptor::GetGasColor(fluid))
																			: none};
	const float values[NumShownValues] = {mSmoothedFill, mSmoothedFlow, colors[0].R, colors[0].G, colors[0].B, colors[0].A,
		colors[1].R, colors[1].G, colors[1].B, colors[1].A};
	for (int32 index = 0; index < NumShownValues; ++index)
	{
		if (FMath::Abs(mIndicatorComponent->GetShownValue(FirstShownValue + index) - values[index]) > LeastChange)
		{
			mIndicatorComponent->SetShownValue(FirstShownValue + index, values[index]);
		}
	}
}
