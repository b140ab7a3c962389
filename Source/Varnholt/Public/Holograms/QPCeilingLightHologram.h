#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPCeilingLightHologram.generated.h"

/** Preview of a lamp that hangs under a floor. */
UCLASS()
class VARNHOLT_API AQPCeilingLightHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPCeilingLightHologram();
	void BeginPlay() override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;

protected:
	/** Requires a ceiling and free space. */
	void CheckValidPlacement() override;
};
