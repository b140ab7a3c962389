#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPPowerSwitchHologram.generated.h"

class AQPBuildableCircuitSwitch;

/** The preview of a switch. Takes the place of another one with all that players have set there. */
UCLASS()
class VARNHOLT_API AQPPowerSwitchHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPPowerSwitchHologram();

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TryUpgrade(const FHitResult& hitResult) override;
	AActor* GetUpgradedActor() const override;
	void PostConstructMessageDeserialization() override;

protected:
	UPROPERTY(CustomSerialization)
	TObjectPtr<AQPBuildableCircuitSwitch> mUpgradeTarget;

private:
	bool CanTakePlaceOf(const AActor* other) const;
};
