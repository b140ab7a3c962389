#pragma once

#include "Decor/Portals/QPBuildablePortalBase.h"
#include "QPBuildablePortalSatellite.generated.h"

/** The far end. It needs power, as much as the main portal while that one heats up, and no fuel. */
UCLASS()
class VARNHOLT_API AQPBuildablePortalSatellite : public AQPBuildablePortalBase
{
	GENERATED_BODY()
public:
	EQPPortalLinkCandidateState CanLinkToPortal(const AQPBuildablePortalBase* other) const override;
	bool CanProduce_Implementation() const override;
	/** Of the main portal, 0 to 1; 0 without one. */
	UFUNCTION(BlueprintPure)
	virtual float GetMainPortalHeatUpProgress() const;

protected:
	void Factory_TickProducing(float dt) override;
	void Factory_StopProducing() override;
	float GetProducingPowerConsumptionBase_ForPortal() const override;

private:
	/** As it published it. Null data without one. */
	FQPPortalCachedFactoryTickData GetMainPortalData() const;

	UPROPERTY(SaveGame)
	bool mWasHeatingUpLastTick = false;
};
