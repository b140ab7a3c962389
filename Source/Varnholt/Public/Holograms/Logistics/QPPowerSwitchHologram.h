#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPPowerSwitchHologram.generated.h"

class AQPBuildableCircuitSwitch;

/** Preview of a power switch. It can replace an existing switch, and then keeps the settings of the existing one. */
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
