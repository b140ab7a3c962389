#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPPipeReservoirHologram.generated.h"

class AQPBuildablePipeReservoir;

/** Preview of a fluid tank. Stackable tanks can be placed on each other. */
UCLASS()
class VARNHOLT_API AQPPipeReservoirHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	bool CanStack() const;

protected:
	bool StandsOnLegs() const override;

private:
	/** Returns the tank at which the player aims, if the new tank can be stacked on it. Otherwise returns null. */
	AQPBuildablePipeReservoir* FindTankBelow(const FHitResult& hitResult) const;
};
