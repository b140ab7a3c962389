#pragma once

#include "Decor/Portals/QPBuildablePortalBase.h"
#include "QPBuildablePortalSatellite.generated.h"

/**
 * The far end of a pair of portals. It needs no fuel. While the main portal heats up, the satellite consumes as much power as the main
 * portal.
 */
UCLASS()
class VARNHOLT_API AQPBuildablePortalSatellite : public AQPBuildablePortalBase
{
	GENERATED_BODY()
public:
	EQPPortalLinkCandidateState CanLinkToPortal(const AQPBuildablePortalBase* other) const override;
	bool CanProduce_Implementation() const override;
	/** From 0 to 1. 0 without a main portal. */
	UFUNCTION(BlueprintPure)
	virtual float GetMainPortalHeatUpProgress() const;

protected:
	void Factory_TickProducing(float dt) override;
	void Factory_StopProducing() override;
	float GetProducingPowerConsumptionBase_ForPortal() const override;

private:
	/** Returns the main portal's state from its last factory tick, or default values if there is no main portal. */
	FQPPortalCachedFactoryTickData GetMainPortalData() const;

	UPROPERTY(SaveGame)
	bool mWasHeatingUpLastTick = false;
};
