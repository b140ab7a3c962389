#pragma once

#include "Holograms/Logistics/QPPoleHologram.h"
#include "QPSignPoleHologram.generated.h"

/** The preview of a sign's pole. Under a floor it hangs, and grows downwards. */
UCLASS()
class VARNHOLT_API AQPSignPoleHologram : public AQPPoleHologram
{
	GENERATED_BODY()
public:
	AQPSignPoleHologram();

	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	/** 1 for one that stands, -1 for one that hangs. */
	float GetHeightMultiplier() const { return GetActorUpVector().Z < 0 ? -1.f : 1.f; }

protected:
	void ConfigureActor(AQPBuildable* inBuildable) const override;
};
