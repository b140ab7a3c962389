#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPPipeReservoirHologram.generated.h"

class AQPBuildablePipeReservoir;

/** The preview of a tank, which goes onto others that stack. */
UCLASS()
class VARNHOLT_API AQPPipeReservoirHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	bool CanStack() const;

private:
	/** Null unless both stack. */
	AQPBuildablePipeReservoir* FindTankBelow(const FHitResult& hitResult) const;
};
