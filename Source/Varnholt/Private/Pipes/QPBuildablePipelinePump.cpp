#include "Pipes/QPBuildablePipelinePump.h"

#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponent.h"

AQPBuildablePipelinePump::AQPBuildablePipelinePump(const FObjectInitializer& initializer) : Super(initializer)
{
	mFactoryTickFunction.bCanEverTick = true;
}

void AQPBuildablePipelinePump::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePipelinePump, mDefaultFlowLimit);
	DOREPLIFETIME(AQPBuildablePipelinePump, mUserFlowLimit);
}

void AQPBuildablePipelinePump::BeginPlay()
{
	Super::BeginPlay();
	mFluidBox.AddedPressure = mMaxPressure;
	mFluidBox.AddedPressureScale = 0;
	mFluidBox.FlowLimit = GetFlowLimit();
}

void AQPBuildablePipelinePump::Factory_Tick(float dt)
{
	mHasPumped = false;
	Super::Factory_Tick(dt);
	if (HasAuthority())
	{
		UpdateDefaultFlowLimit();
		mFluidBox.AddedPressureScale = mHasPumped ? 1.f : 0.f;
	}
}

void AQPBuildablePipelinePump::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	mHasPumped = true;
}

void AQPBuildablePipelinePump::UpdateDefaultFlowLimit()
{
	// Other pumps and valves do not count: two beside each other would keep each other closed.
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
	mFluidBox.FlowLimit = GetFlowLimit();
}

void AQPBuildablePipelinePump::SetUserFlowLimit(float rate)
{
	mUserFlowLimit = FMath::Min(mDefaultFlowLimit, rate);
	mFluidBox.FlowLimit = GetFlowLimit();
}
