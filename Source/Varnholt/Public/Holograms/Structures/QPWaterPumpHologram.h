#pragma once

#include "Holograms/Structures/QPResourceExtractorHologram.h"
#include "QPWaterPumpHologram.generated.h"

class AQPBuildableWaterPump;

/** Preview of a water pump. It floats on the water at which the player looks, if the water is deep enough. */
UCLASS()
class VARNHOLT_API AQPWaterPumpHologram : public AQPResourceExtractorHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void PostHologramPlacement(const FHitResult& hitResult) override;

protected:
	void TrySnapToExtractableResource(const FHitResult& hitResult, FVector& out_location) override;
	void CheckValidPlacement() override;
	void CheckMinimumDepth();

private:
	/** Snaps to the first usable resource in `hits`. Returns false if there is none. */
	bool SnapToFirstResource(const TArray<FHitResult>& hits, FVector& out_location);

	UPROPERTY()
	TObjectPtr<AQPBuildableWaterPump> mDefaultWaterPump;
};
