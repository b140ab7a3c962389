#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPFactoryHologram.generated.h"

/** Preview of a machine. It also snaps to guidelines. */
UCLASS()
class VARNHOLT_API AQPFactoryHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
};
