#include "Pipes/QPBuildablePipeReservoir.h"

#include "Holograms/Logistics/QPPipeReservoirHologram.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeSubsystem.h"

AQPBuildablePipeReservoir::AQPBuildablePipeReservoir(const FObjectInitializer& initializer) : Super(initializer)
{
	mHologramClass = AQPPipeReservoirHologram::StaticClass();
	PrimaryActorTick.bCanEverTick = PrimaryActorTick.bStartWithTickEnabled = true;
	// A few updates per second are enough, because the gauge moves slowly.
	NetUpdateFrequency = 4;
}

void AQPBuildablePipeReservoir::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildablePipeReservoir, mIndicatorData, FDoRepLifetimeParams{.bIsPushBased = true});
}

void AQPBuildablePipeReservoir::BeginPlay()
{
	GetComponents(mPipeConnections);
	Super::BeginPlay();
	check(mPipeConnections.Num() > 0);
	const UQPPipeConnectionComponent* const other = mPipeConnections[FMath::Min(1, mPipeConnections.Num() - 1)];
	mFluidBox.SetUpAsPipe(mPipeConnections[0]->GetComponentLocation(), other->GetComponentLocation(), 0);
	// Tanks that cannot be stacked have a stacking height of 0, but the simulation divides by the height of the fluid.
	constexpr float UsualHeight = 400;
	mFluidBox.Height = (mStackingHeight > 0 ? mStackingHeight : UsualHeight) * 0.01f;
	mFluidBox.FlowHeight = 1.5f;
	mFluidBox.MaxContent = mStorageCapacity;
	// Very small, so that the tank does not press its fluid into the connected pipes.
	mFluidBox.MaxOverfillPct = 0.01f;
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	if (pipes && HasAuthority() && !GetBlueprintDesigner())
	{
		pipes->RegisterFluidIntegrant(this);
	}
}

void AQPBuildablePipeReservoir::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	if (pipes && HasAuthority() && reason == EEndPlayReason::Destroyed)
	{
		pipes->UnregisterFluidIntegrant(this);
	}
}

TSubclassOf<UQPItemDescriptor> AQPBuildablePipeReservoir::GetFluidDescriptor() const
{
	return mPipeConnections.IsEmpty() ? nullptr : mPipeConnections[0]->GetFluidDescriptor();
}

void AQPBuildablePipeReservoir::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	FQuantizedReservoirIndicatorData shown;
	const float content = mFluidBox.Content / mStorageCapacity;
	const float limit = GetFlowLimit();
	shown.SetContentPct(content);
	shown.SetFlowDrainPct(mFluidBox.FlowDrain / limit);
	// A full tank can only take in as much as flows out.
	shown.SetFlowFillPct((content < 1 ? mFluidBox.FlowFill : mFluidBox.FlowDrain) / limit);
	if (shown != mIndicatorData)
	{
		mIndicatorData = shown;
		MarkChanged(mIndicatorData);
	}
}

void AQPBuildablePipeReservoir::Tick(float dt)
{
	Super::Tick(dt);
	const float share = FMath::Min(dt * 0.5f, 1.f);
	mSmoothedFlowFillPct = FMath::Lerp(mSmoothedFlowFillPct, mIndicatorData.GetFlowFillPct(), share);
	mSmoothedFlowDrainPct = FMath::Lerp(mSmoothedFlowDrainPct, mIndicatorData.GetFlowDrainPct(), share);
	mSmoothedContentPct = FMath::Lerp(mSmoothedContentPct, mIndicatorData.GetContentPct(), share);
}
