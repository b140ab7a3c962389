#pragma once

#include "Holograms/Structures/QPWallHologram.h"
#include "QPFenceHologram.generated.h"

/** Preview of a fence. It is placed like a wall, but also anywhere on a floor, with smaller rotation steps. */
UCLASS()
class VARNHOLT_API AQPFenceHologram : public AQPWallHologram
{
	GENERATED_BODY()
public:
	AQPFenceHologram();
	bool TrySnapToActor(const FHitResult& hitResult) override;
	int32 GetRotationStep() const override
	{
		return mUpgradeTarget ? Super::GetRotationStep() : mSnappedBuilding ? mRotationStep : 0;
	}

protected:
	/** In degrees */
	UPROPERTY(EditDefaultsOnly)
	int32 mRotationStep = 15;
};
