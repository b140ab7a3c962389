#pragma once

#include "Holograms/Logistics/QPSplineHologram.h"
#include "QPRailroadBridgeHologram.generated.h"

/** Preview of a railroad bridge. It runs straight from one foundation to another; the player clicks on both. */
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

	/** Foundations at the two ends of the bridge. Only compared, never dereferenced, because the actors may be destroyed. */
	UPROPERTY()
	TObjectPtr<AQPBuildableFoundation> mSnappedFoundation[2];
	int32 mBridgeBuildStep = 0;
};
