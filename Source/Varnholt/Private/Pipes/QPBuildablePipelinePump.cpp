#include "Pipes/QPBuildablePipelinePump.h"

#include "Holograms/Logistics/QPPipelinePumpHologram.h"
#include "Machines/QPProductionStatus.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponent.h"

AQPBuildablePipelinePump::AQPBuildablePipelinePump(const FObjectInitializer& initializer) : Super(initializer)
{
	mHologramClass = AQPPipelinePumpHologram::StaticClass();
	mFactoryTickFunction.bCanEverTick = true;
	PrimaryActorTick.bCanEverTick = PrimaryActorTick.bStartWithTickEnabled = true;
}

void AQPBuildablePipelinePump::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePipelinePump, mDefaultFlowLimit);
	DOREPLIFETIME(AQPBuildablePipelinePump, mUserFlowLimit);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildablePipelinePump, mIndicatorData, FDoRepLifetimeParams{.bIsPushBased = true});
}

void AQPBuildablePipelinePump::BeginPlay()
{
	Super::BeginPlay();
	mFluidBox.AddedPressure = mMaxPressure;
	mFluidBox.AddedPressureScale = 0;
	mFluidBox.FlowLimit = GetFlowLimit();
	// On clients, the fluid may have been replicated before BeginPlay.
	OnFluidDescriptorSet();
}

void AQPBuildablePipelinePump::OnBuildEffectFinished()
{
	Super::OnBuildEffectFinished();
	BuildEffectFinishedEvent();
}

void AQPBuildablePipelinePump::OnFluidDescriptorSet()
{
	check(mPipeConnections.IsValidIndex(0));
	const TSubclassOf<UQPItemDescriptor> fluid = mPipeConnections[0]->GetFluidDescriptor();
	if (Exchange(mCachedFluidDescriptor, fluid) != fluid)
	{
		FluidDescriptorSetNotify(fluid);
	}
}

EProductionStatus AQPBuildablePipelinePump::GetProductionIndicatorStatus() const
{
	return IsProducing() && mIndicatorFlowPct > mMinimumFlowPercentForStandby ? EProductionStatus::IS_PRODUCING
		   : HasPower() || !RunsOnPower()                                     ? EProductionStatus::IS_STANDBY
																			  : EProductionStatus::IS_ERROR;
}

// Factory tick, on worker threads

void AQPBuildablePipelinePump::Factory_Tick(float dt)
{
	mHasPumped = false;
	Super::Factory_Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	UpdateDefaultFlowLimit();
	mFluidBox.AddedPressureScale = mHasPumped ? 1.f : 0.f;
	FQuantizedPumpIndicatorData shown;
	if (HasPower() || !RunsOnPower())
	{
		shown.SetFlowPct(mFluidBox.FlowDrain / mDefaultFlowLimit);
		shown.SetPressurePct(mFluidBox.AddedPressure > 0 ? mFluidBox.ColumnHeight / mFluidBox.AddedPressure : 1);
	}
	if (shown != mIndicatorData)
	{
		mIndicatorData = shown;
		MarkChanged(mIndicatorData);
	}
}

void AQPBuildablePipelinePump::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	mHasPumped = true;
}

void AQPBuildablePipelinePump::UpdateDefaultFlowLimit()
{
	// Ignores connected pumps and valves. Otherwise, two closed valves would keep each other's limit at 0.
	float limit = FFluidBox::DEFAULT_FLOW_LIMIT;
	for (const UQPPipeConnectionComponent* const connection : mPipeConnections)
	{
		const UQPPipeConnectionComponent* const other = connection->GetPipeConnection();
		if (other && other->HasFluidIntegrant() && !other->GetOwner()->IsA<AQPBuildablePipelinePump>())
		{
			limit = FMath::Min(limit, other->GetFluidIntegrant()->GetFluidBox()->FlowLimit);
		}
	}
	mDefaultFlowLimit = limit;
	mUserFlowLimit = FMath::Min(mUserFlowLimit, limit);
	mFluidBox.FlowLimit = GetFlowLimit();
}

void AQPBuildablePipelinePump::SetUserFlowLimit(float rate)
{
	mUserFlowLimit = FMath::Min(mDefaultFlowLimit, rate);
	MarkChanged(mUserFlowLimit);
	mFluidBox.FlowLimit = GetFlowLimit();
}

void AQPBuildablePipelinePump::SetMaxHeadLift(float designHeadLift, float maxHeadLift)
{
	mDesignPressure = designHeadLift;
	mMaxPressure = maxHeadLift;
	mFluidBox.AddedPressure = maxHeadLift;
}

void AQPBuildablePipelinePump::Tick(float dt)
{
	Super::Tick(dt);
	const float share = FMath::Min(dt * 0.5f, 1.f);
	mIndicatorFlowPct = FMath::Lerp(mIndicatorFlowPct, mIndicatorData.GetFlowPct(), share);
	mIndicatorHeadLiftPct = FMath::Lerp(mIndicatorHeadLiftPct, mIndicatorData.GetPressurePct(), share);
	if (mPlayPumpEngineComponent && mPlayPipePistonsComponent && mPlayHeadLiftComponent)
	{
		UpdateSounds(dt);
	}
}
