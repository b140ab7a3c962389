#include "Decor/Portals/QPBuildablePortalSatellite.h"

#include "Decor/Portals/QPBuildablePortal.h"

EQPPortalLinkCandidateState AQPBuildablePortalSatellite::CanLinkToPortal(const AQPBuildablePortalBase* other) const
{
	return Cast<AQPBuildablePortal>(other) ? Super::CanLinkToPortal(other) : EQPPortalLinkCandidateState::NotMasterPortal;
}

FQPPortalCachedFactoryTickData AQPBuildablePortalSatellite::GetMainPortalData() const
{
	return mLinkedPortal ? mLinkedPortal->GetCachedFactoryTickData_ThreadSafe() : FQPPortalCachedFactoryTickData();
}

bool AQPBuildablePortalSatellite::CanProduce_Implementation() const
{
	return Super::CanProduce_Implementation() && GetMainPortalData().mCachedIsProducing;
}

void AQPBuildablePortalSatellite::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	const FQPPortalCachedFactoryTickData main = GetMainPortalData();
	if (main.mCachedIsProducing && (!main.mCachedHeatUpComplete || mWasHeatingUpLastTick))
	{
		UpdatePowerTarget();
		mWasHeatingUpLastTick = !main.mCachedHeatUpComplete;
	}
}

void AQPBuildablePortalSatellite::Factory_StopProducing()
{
	Super::Factory_StopProducing();
	mWasHeatingUpLastTick = false;
}

float AQPBuildablePortalSatellite::GetProducingPowerConsumptionBase_ForPortal() const
{
	const FQPPortalCachedFactoryTickData main = GetMainPortalData();
	return main.mCachedIsProducing && !main.mCachedHeatUpComplete ? main.mCachedPowerConsumption
																  : Super::GetProducingPowerConsumptionBase_ForPortal();
}

float AQPBuildablePortalSatellite::GetMainPortalHeatUpProgress() const
{
	const AQPBuildablePortal* const main = Cast<AQPBuildablePortal>(mLinkedPortal.Get());
	return main ? main->GetCurrentHeatUpProgress() : 0.f;
}
