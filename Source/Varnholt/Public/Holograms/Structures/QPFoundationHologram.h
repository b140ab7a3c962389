#pragma once

#include "Holograms/QPFactoryBuildingHologram.h"
#include "QPFoundationHologram.generated.h"

class AQPBuildableCornerWall;
class AQPBuildableStair;
class AQPBuildableWalkway;

/**
 * The preview of a floor piece. It lines up with whatever halls are made of: beside it with tops level, above it or below.
 *
 * While snapping to guidelines it keeps to one grid for the whole world, so that floors of different players meet. Rows go along one of
 * its axes, or up and down in a build mode of their own.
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

	/** Makes a row out of the aim. */
	virtual void SetZoopFromHitresult(const FHitResult& hitResult);
	void CreateDefaultFoundationZoop(const FHitResult& hitResult);
	void CreateVerticalFoundationZoop(const FHitResult& hitResult);

	/** Whether it may stand on it, or hang below it for a negative direction. */
	bool CanSnapVertically(const AQPBuildableFoundation* foundation, float direction) const;

	/** Degrees, on top of another one while snapping to guidelines. */
	UPROPERTY(EditDefaultsOnly)
	int32 mFineTuneRotationStep = 5;
	/** How far from the middle of another one's side it goes on top, as a share of that one's height. */
	UPROPERTY(EditDefaultsOnly)
	float mSnapVerticalHitZoneRatio = 0.25f;
	/** For slopes: no field of them. */
	UPROPERTY(EditDefaultsOnly)
	bool mOnlyAllowLineZoop = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeVerticalZoop;

	// As the building has them.

	float mWidth = 0.f;
	float mDepth = 0.f;
	float mHeight = 0.f;
	float mElevation = 0.f;
	bool mIsFrame = false;
	FFoundationSideSelectionFlags mDisableSnapOn;
	/** It stands on the snapped building, or hangs below it. */
	bool mIsVerticallySnapped = false;

private:
	/** Where it goes, and on which side of the other building that is. */
	struct FPlace
	{
		FVector Location = FVector::ZeroVector;
		FRotator Rotation = FRotator::ZeroRotator;
		FVector Direction = FVector::ZeroVector;
	};

	// Each sets the snapped building, or leaves it out where nothing fits (QPFoundationHologramSnapping.cpp).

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

	/** Whether the player means above or below it, not beside. */
	bool AimsAbove(const AQPBuildableFoundation* foundation, const FHitResult& hitResult, const FVector& edge) const;
	/** A slope that falls toward the other building begins higher. */
	double GetSlopeRise(const FPlace& place) const;
	/** Its extent along a level direction, turned like that; and the one across. */
	double GetExtentAlong(const FRotator& rotation, const FVector& direction) const;
	double GetExtentAcross(const FRotator& rotation, const FVector& direction) const;
};
