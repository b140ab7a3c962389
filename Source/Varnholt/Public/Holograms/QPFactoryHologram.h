#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPFactoryHologram.generated.h"

/** The preview of a machine: wherever it is placed, it can line up with others. */
UCLASS()
class VARNHOLT_API AQPFactoryHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
};
