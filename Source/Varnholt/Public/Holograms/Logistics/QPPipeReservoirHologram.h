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

private:
	/** Returns null unless both tanks are stackable. */
	AQPBuildablePipeReservoir* FindTankBelow(const FHitResult& hitResult) const;
};
