#pragma once

#include "Holograms/QPFactoryBuildingHologram.h"
#include "QPCornerWallHologram.generated.h"

class AQPBuildableCornerWall;
class AQPBuildableFoundation;
class AQPBuildableRamp;

/** Preview of a corner wall, which joins two walls */
UCLASS()
class VARNHOLT_API AQPCornerWallHologram : public AQPFactoryBuildingHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	bool TrySnapToActor(const FHitResult& hitResult) override;

private:
	struct FPlace
	{
		FVector Location = FVector::ZeroVector;
		FRotator Rotation = FRotator::ZeroRotator;
	};

	// Each of these functions sets mSnappedBuilding if the preview can snap to the building.

	FPlace SnapToRamp(AQPBuildableRamp* ramp, const FHitResult& hitResult);
	FPlace SnapToFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult);
	FPlace SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult);
	FPlace SnapToOtherCorner(AQPBuildableCornerWall* wall, const FHitResult& hitResult);
	FPlace SnapToDesigner(AQPBuildableBlueprintDesigner* designer, const FHitResult& hitResult);
	/** Returns an upright rotation toward `heading`, plus the angle that the player has set by scrolling. */
	FRotator TurnUpright(const FVector& heading) const;

	float mCachedSize = 0.f;
	float mCachedHeight = 0.f;
};
