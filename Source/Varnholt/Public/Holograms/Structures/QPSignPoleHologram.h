#pragma once

#include "Holograms/Logistics/QPPoleHologram.h"
#include "QPSignPoleHologram.generated.h"

/** Preview of the pole of a sign. Below a floor, the pole hangs down from it. */
UCLASS()
class VARNHOLT_API AQPSignPoleHologram : public AQPPoleHologram
{
	GENERATED_BODY()
public:
	AQPSignPoleHologram();

	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	/** 1 for a standing pole, -1 for a hanging one */
	float GetHeightMultiplier() const { return GetActorUpVector().Z < 0 ? -1.f : 1.f; }

protected:
	void ConfigureActor(AQPBuildable* inBuildable) const override;
};
