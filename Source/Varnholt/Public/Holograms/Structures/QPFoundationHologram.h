#pragma once

#include "Holograms/QPFactoryBuildingHologram.h"
#include "QPFoundationHologram.generated.h"

class AQPBuildableCornerWall;
class AQPBuildableStair;
class AQPBuildableWalkway;

/**
 * Preview of a foundation. It snaps beside other structures with the tops at the same height, above them or below them.
 *
 * While the player snaps to guidelines, all foundations are placed on one grid for the whole world, so that the floors of different players
 * fit together. Rows of foundations are horizontal; another build mode makes vertical rows.
 */
UCLASS()
class VARNHOLT_API AQPFoundationHologram : public AQPFactoryBuildingHologram
{
	GENERATED_BODY()
public:
	AQPFoundationHologram();

	void BeginPlay() override;
	void GetSupportedBuildModes_Implementation(
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	int32 GetRotationStep() const override;

protected:
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	FVector GetZoopStep(int32 axis) const override;
	bool AreMessageMembersSound() const override;
	EClearanceOverlapResult TestClearanceOverlap(const FQPClearanceData& ownData, const FQPClearanceData& otherData,
		const AActor* otherActor, const FTransform& place) const override;

	/** Extends the row of foundations to the location at which the player aims. */
	virtual void SetZoopFromHitresult(const FHitResult& hitResult);
	void CreateDefaultFoundationZoop(const FHitResult& hitResult);
	void CreateVerticalFoundationZoop(const FHitResult& hitResult);

	/** Returns true if the preview can snap above the foundation, or below it if the direction is negative. */
	bool CanSnapVertically(const AQPBuildableFoundation* foundation, float direction) const;

	/** Rotation step in degrees. Used while the preview is above or below another foundation and mSnapToGuideLines is true. */
	UPROPERTY(EditDefaultsOnly)
	int32 mFineTuneRotationStep = 5;
	/**
	 * Maximum aiming distance from a foundation's middle for snapping beside it, as a fraction of its height. Not used while
	 * mSnapToGuideLines is true.
	 */
	UPROPERTY(EditDefaultsOnly)
	float mSnapVerticalHitZoneRatio = 0.25f;
	/** For ramps: true if players can build a row along the slope or a row sideways, but not both at once. */
	UPROPERTY(EditDefaultsOnly)
	bool mOnlyAllowLineZoop = false;
	/** Has no effect. Exists for Blueprint classes that set it. */
	UPROPERTY(EditDefaultsOnly)
	bool mAllowCornerRotationMode = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeVerticalZoop;

	// Size of the foundation, copied from its class defaults

	float mWidth = 0.f;
	float mDepth = 0.f;
	float mHeight = 0.f;
	float mElevation = 0.f;
	bool mIsFrame = false;
	FFoundationSideSelectionFlags mDisableSnapOn;
	/** True if the preview is snapped above or below mSnappedBuilding. */
	bool mIsVerticallySnapped = false;

private:
	/** Transform of the preview, and the direction from the snapped building to the preview */
	struct FPlace
	{
		FVector Location = FVector::ZeroVector;
		FRotator Rotation = FRotator::ZeroRotator;
		FVector Direction = FVector::ZeroVector;
	};

	// Snapping (QPFoundationHologramSnapping.cpp). The functions that are not const also set mSnappedBuilding if the preview can snap to
	// the building.

	FPlace SnapToFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult, bool isNearby);
	FPlace SnapAbove(const AQPBuildableFoundation* foundation, const FHitResult& hitResult, double upwards) const;
	FPlace SnapBeside(
		const AQPBuildableFoundation* foundation, const FHitResult& hitResult, const FVector& edge, bool isNearby) const;
	FPlace SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult);
	FPlace SnapToWalkway(AQPBuildableWalkway* walkway, const FHitResult& hitResult);
	FPlace SnapToNearestPoint(AQPBuildable* building, const FHitResult& hitResult);
	FPlace SnapToStair(AQPBuildableStair* stair, const FHitResult& hitResult);
	FPlace SnapToCornerWall(AQPBuildableCornerWall* wall, const FHitResult& hitResult);
	FPlace SnapToDesigner(AQPBuildableBlueprintDesigner* designer, const FHitResult& hitResult);
	AQPBuildableFoundation* FindNearbyFoundation(const FVector& location) const;

	/** Returns false if the preview should snap beside the foundation instead of above or below it. */
	bool AimsAbove(const AQPBuildableFoundation* foundation, const FHitResult& hitResult, const FVector& edge) const;
	/** Returns how far a ramp has to be raised if its low end touches the neighbor, so that the tops meet. Otherwise 0. */
	double GetSlopeRise(const FPlace& place) const;
	/** Return the size that a preview with this rotation has along a horizontal direction, and perpendicular to this direction. */
	double GetExtentAlong(const FRotator& rotation, const FVector& direction) const;
	double GetExtentAcross(const FRotator& rotation, const FVector& direction) const;
};
