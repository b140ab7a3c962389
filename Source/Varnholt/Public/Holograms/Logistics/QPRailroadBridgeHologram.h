#pragma once

#include "Holograms/Logistics/QPSplineHologram.h"
#include "QPRailroadBridgeHologram.generated.h"

/** The preview of a bridge for tracks: straight from one floor to another, with a click on each. */
UCLASS()
class VARNHOLT_API AQPRailroadBridgeHologram : public AQPSplineHologram
{
	GENERATED_BODY()
public:
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	void PostConstructMessageDeserialization() override;

protected:
	bool ScrollPart(int32 degrees) override { return mBridgeBuildStep != 0; }
	void CheckValidPlacement() override;
	void CheckValidFloor() override {}
	void ConfigureActor(AQPBuildable* inBuildable) const override;

private:
	bool IsFloorAt(const FVector& place) const;

	/** Others may stand for them in the next frame. */
	UPROPERTY()
	TObjectPtr<AQPBuildableFoundation> mSnappedFoundation[2];
	int32 mBridgeBuildStep = 0;
};
