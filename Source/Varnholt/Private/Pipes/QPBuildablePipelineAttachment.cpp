#include "Pipes/QPBuildablePipelineAttachment.h"

#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeSubsystem.h"
#include "VarnholtLog.h"

AQPBuildablePipelineAttachment::AQPBuildablePipelineAttachment(const FObjectInitializer& initializer)
	: Super(initializer.DoNotCreateDefaultSubobject(InventoryPotentialName))
{
	mFactoryTickFunction.bCanEverTick = false;
	mAddToSignificanceManager = false;
	mHasInventoryPotential = false;
	NetDormancy = DORM_Awake;
}

void AQPBuildablePipelineAttachment::BeginPlay()
{
	GetComponents(mPipeConnections);
	mPipeConnections.Sort(
		[](const TObjectPtr<UQPPipeConnectionComponent>& first, const TObjectPtr<UQPPipeConnectionComponent>& second)
		{ return first->GetName().Compare(second->GetName(), ESearchCase::IgnoreCase) < 0; });
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	check(mPipeConnections.Num() > 0);
	if (mFluidBoxVolume < FFluidBox::MINIMUM_VOLUME)
	{
		UE_LOG(LogPipes, Warning,
			TEXT("%s fluid volume (%.2f m3) is below the minimum required volume (%.2f m3) for fluid stability."), *GetName(),
			mFluidBoxVolume, FFluidBox::MINIMUM_VOLUME);
		mFluidBoxVolume = FFluidBox::MINIMUM_VOLUME;
	}
	mFluidBox.SetUpAsPipe(mPipeConnections[0]->GetComponentLocation(),
		mPipeConnections[FMath::Min(1, mPipeConnections.Num() - 1)]->GetComponentLocation(), mRadius);
	// A junction has the volume of a pipe for each pair of ends.
	mFluidBox.MaxContent = mFluidBoxVolume * FMath::Max(float(mPipeConnections.Num()) * 0.5f, 1.f);
	if (AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld()))
	{
		pipes->RegisterFluidIntegrant(this);
	}
}

void AQPBuildablePipelineAttachment::EndPlay(const EEndPlayReason::Type reason)
{
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	if (pipes && HasAuthority() && reason == EEndPlayReason::Destroyed)
	{
		pipes->UnregisterFluidIntegrant(this);
	}
	Super::EndPlay(reason);
}
