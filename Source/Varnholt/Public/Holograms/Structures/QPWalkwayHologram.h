#pragma once

#include "Holograms/QPFactoryBuildingHologram.h"
#include "QPWalkwayHologram.generated.h"

class AQPBuildableFoundation;
class AQPBuildableRamp;

/** The preview of a narrow way: it goes off the edges of floors and off walls, and on from there. */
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
	/** Where it goes, and on which side of the other building that is. */
	struct FPlace
	{
		FVector Location = FVector::ZeroVector;
		FVector Direction = FVector::ZeroVector;
	};

	FPlace SnapToRamp(const AQPBuildableRamp* ramp, const FHitResult& hitResult) const;
	FPlace SnapToFoundation(const AQPBuildableFoundation* foundation, const FHitResult& hitResult) const;
	FPlace SnapToAimedWall(const AQPBuildableWall* wall, const FHitResult& hitResult) const;
	FPlace SnapToDesigner(const AQPBuildableBlueprintDesigner* designer, const FHitResult& hitResult) const;
	/** Out of an edge, as the building sees it: half a walkway beyond, sliding along in steps of half a walkway. */
	FVector GoOffEdge(const FVector& hit, const FVector& outwards, double halfSize) const;

	/** Edge of its square. */
	float mCachedSize = 0.f;
	/** How far each piece rises. */
	float mCachedElevation = 0.f;
};
