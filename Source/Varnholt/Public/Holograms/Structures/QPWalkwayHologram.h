#pragma once

#include "Holograms/QPFactoryBuildingHologram.h"
#include "QPWalkwayHologram.generated.h"

class AQPBuildableFoundation;
class AQPBuildableRamp;

/** Preview of a walkway. It starts at the edge of a floor or at a wall, or continues another walkway. */
UCLASS()
class VARNHOLT_API AQPWalkwayHologram : public AQPFactoryBuildingHologram
{
	GENERATED_BODY()
public:
	AQPWalkwayHologram();

	void BeginPlay() override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;

protected:
	FVector GetZoopStep(int32 axis) const override;
	void CheckValidPlacement() override;

	UPROPERTY(EditDefaultsOnly)
	bool mOnlyAllowLineZoop = false;

private:
	/** Location of the preview, and the direction from the snapped building to the preview */
	struct FPlace
	{
		FVector Location = FVector::ZeroVector;
		FVector Direction = FVector::ZeroVector;
	};

	FPlace SnapToRamp(const AQPBuildableRamp* ramp, const FHitResult& hitResult) const;
	FPlace SnapToFoundation(const AQPBuildableFoundation* foundation, const FHitResult& hitResult) const;
	FPlace SnapToAimedWall(const AQPBuildableWall* wall, const FHitResult& hitResult) const;
	FPlace SnapToDesigner(const AQPBuildableBlueprintDesigner* designer, const FHitResult& hitResult) const;
	/** Returns the location of a walkway outside the building's edge, in the building's space. Snaps to steps of half a walkway. */
	FVector GoOffEdge(const FVector& hit, const FVector& outwards, double halfSize) const;

	/** Length of the walkway, which is also its width. */
	float mCachedSize = 0.f;
	/** Difference in height between the two ends */
	float mCachedElevation = 0.f;
};
