#pragma once

#include "Holograms/Structures/QPResourceExtractorHologram.h"
#include "QPWaterPumpHologram.generated.h"

class AQPBuildableWaterPump;

/** Floats on the water that the player looks at, where it is deep enough. */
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
	/** Takes the first of these that it may draw from, and moves the location there. */
	bool SnapToFirstResource(const TArray<FHitResult>& hits, FVector& out_location);

	UPROPERTY()
	TObjectPtr<AQPBuildableWaterPump> mDefaultWaterPump;
};
