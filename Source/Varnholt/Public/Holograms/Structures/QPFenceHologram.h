#pragma once

#include "Holograms/Structures/QPWallHologram.h"
#include "QPFenceHologram.generated.h"

/** A low wall that may also stand anywhere on a floor, turned in small steps. */
UCLASS()
class VARNHOLT_API AQPFenceHologram : public AQPWallHologram
{
	GENERATED_BODY()
public:
	AQPFenceHologram();
	bool TrySnapToActor(const FHitResult& hitResult) override;
	int32 GetRotationStep() const override { return mSnappedBuilding ? mRotationStep : 0; }

protected:
	/** Degrees. */
	UPROPERTY(EditDefaultsOnly)
	int32 mRotationStep = 15;
};
