#pragma once

#include "Holograms/QPFactoryBuildingHologram.h"
#include "QPWallHologram.generated.h"

class AQPBuildableCornerWall;
class AQPBuildablePillar;
class AQPBuildableRamp;
enum class EBuildableWallType : uint8;

/**
 * Preview of a wall. It is placed on the edges of floors or below them, and beside, above or below other walls.
 *
 * On the long side of a ramp, it changes to the variant whose lower edge follows the slope. While it snaps to guidelines, it replaces walls
 * of another class. A row and a stack together fill a whole area.
 */
UCLASS()
class VARNHOLT_API AQPWallHologram : public AQPFactoryBuildingHologram
{
	GENERATED_BODY()
public:
	AQPWallHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	bool TryUpgrade(const FHitResult& hitResult) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	/** Scrolling also selects another variant of the wall, if several variants fit equally well. */
	void ScrollRotate(int32 delta, int32 step) override;
	int32 GetRotationStep() const override;
	AActor* GetUpgradedActor() const override;
	/** Returns true if the preview has the right shape to replace `wall`. */
	bool CanTakePlaceOf(const AActor* wall) const;

protected:
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	bool AreMessageMembersSound() const override;
	void CheckValidPlacement() override;
	EClearanceOverlapResult TestClearanceOverlap(const FQPClearanceData& ownData, const FQPClearanceData& otherData,
		const AActor* otherActor, const FTransform& place) const override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	FVector GetZoopStep(int32 axis) const override;
	TArray<FVector> GetZoopOffsets() const override;

	/** True if players can build only a row or a stack of walls, not a whole area. */
	UPROPERTY(EditDefaultsOnly)
	bool mOnlyAllowLineZoop = false;
	/** Width of the zones at both sides of a wall, as a fraction of its width. Aiming there snaps the preview beside the wall. */
	UPROPERTY(EditDefaultsOnly)
	float mSideSnapFraction = 0.2f;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableWall> mUpgradeTarget;

private:
	/** Transform of the preview, and the direction from the snapped building to the preview */
	struct FPlace
	{
		FVector Location = FVector::ZeroVector;
		FQuat Rotation = FQuat::Identity;
		FVector Direction = FVector::ZeroVector;
		/** Height difference between the two ends of the wall's lower edge, which follows a ramp */
		float Elevation = 0.f;
	};

	// Each of these functions sets mSnappedBuilding if the preview can snap to the building (QPWallHologramSnapping.cpp).

	FPlace SnapToRamp(AQPBuildableRamp* ramp, const FHitResult& hitResult);
	FPlace SnapToFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult);
	FPlace SnapToDesigner(AQPBuildableBlueprintDesigner* designer, const FHitResult& hitResult);
	FPlace SnapBelowPillar(AQPBuildablePillar* pillar, const FHitResult& hitResult);
	FPlace SnapToOtherWall(AQPBuildableWall* wall, const FHitResult& hitResult);
	FPlace SnapToCornerWall(AQPBuildableCornerWall* wall, const FHitResult& hitResult);
	/** Places the wall on the nearest cell edge of the floor. floorSize is the size of the floor, cellSize that of one cell. */
	FPlace ApplyFoundationFloorSnapping(
		const AActor* floor, const FHitResult& hitResult, const FVector& floorSize, const FVector& cellSize) const;

	/** Rotates `direction` around `axis` by the angle that the player has chosen by scrolling. */
	FVector TurnByPlayer(const FVector& direction, const FVector& axis) const;
	bool CanReplace(const AActor* actor, TSubclassOf<AActor> buildClass) const;
	/** Returns true if players could not see the wall, because it is in the ground or inside a floor. */
	bool IsWallBuried() const;
	/** Returns the index of the wall variant whose lower edge rises by `elevation`, or -1 if there is none. */
	int32 FindVariantForElevation(float elevation) const;
	void SelectVariant(int32 index);
	TSubclassOf<AActor> GetVariant(int32 index) const;
	UFUNCTION()
	void OnRep_VariantIndex();
	void CopySizes();

	/** Index of the current wall variant (see GetVariant). -1 if the preview uses mOriginalBuildClass. */
	UPROPERTY(ReplicatedUsing = OnRep_VariantIndex, CustomSerialization)
	int32 mVariantIndex = INDEX_NONE;
	/** Wall that the player selected */
	UPROPERTY()
	TSubclassOf<AQPBuildable> mOriginalBuildClass;
	/** Sum of all scrolling. Determines which variant is selected if several variants fit equally well. */
	int32 mVariantCycleIndex = 0;
	bool mIsSnapped = false;

	// Copied from the default object of the wall class that the preview currently uses

	float mCachedWidth = 0.f;
	float mCachedHeight = 0.f;
	float mCachedElevation = 0.f;
	float mCachedAngularDepth = 0.f;
	EBuildableWallType mCachedWallType{};
	/** Offset from the foot of the wall to the foot of a wall that stands on top of it */
	FVector mLocalSnapOffset = FVector::ZeroVector;
};
