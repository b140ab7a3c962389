#include "Pipes/QPPipeConnectionFactory.h"

#include "GameFramework/Actor.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Settings/QPFactorySettings.h"
#include "VarnholtLog.h"

void UQPPipeConnectionFactory::BeginPlay()
{
	Super::BeginPlay();
	mFluidIntegrant = this;
	if (!GetOwner()->HasAuthority())
	{
		return;
	}
	if (mFluidBoxVolume < FFluidBox::MINIMUM_VOLUME)
	{
		UE_LOG(LogPipes, Warning,
			TEXT("%s::%s fluid volume (%.2f m3) is below the minimum required volume (%.2f m3) for fluid stability."),
			*GetOwner()->GetName(), *GetName(), mFluidBoxVolume, FFluidBox::MINIMUM_VOLUME);
		mFluidBoxVolume = FFluidBox::MINIMUM_VOLUME;
	}
	mFluidBox.Height = 1.5f;
	mFluidBox.MaxContent = mFluidBoxVolume;
	mFluidBox.Elevation = mFluidBox.LowElevation = mFluidBox.HighElevation = float(GetComponentLocation().Z * 0.01);
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	if (settings && mApplyAdditionalPressure && mPipeConnectionType == EPipeConnectionType::PCT_PRODUCER)
	{
		mFluidBox.AddedPressure = settings->mAddedPipeProductionPressure;
	}
}

void UQPPipeConnectionFactory::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason == EEndPlayReason::Destroyed)
	{
		OnDisconnectedFrom();
	}
	Super::EndPlay(reason);
}

void UQPPipeConnectionFactory::OnDisconnectedFrom()
{
	AQPPipeSubsystem* const pipes = AQPPipeSubsystem::Get(GetWorld());
	if (pipes && GetOwner()->HasAuthority())
	{
		pipes->UnregisterFluidIntegrant(this);
		mFluidBox.Reset();
	}
}
