#pragma once

#include "Holograms/QPFactoryBuildingHologram.h"
#include "QPWallHologram.generated.h"

class AQPBuildableCornerWall;
class AQPBuildablePillar;
class AQPBuildableRamp;
enum class EBuildableWallType : uint8;

/**
 * The preview of a wall. It stands on the edges of floors, hangs below them, and goes beside, on top of and below other walls.
 *
 * On the long side of a slope it becomes that variant of the wall whose foot follows the slope. While snapping to guidelines it takes
 * the place of a wall of another class. Copies fill the field between a row along it and a stack.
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
	/** Scrolling also chooses among variants that fit equally well. */
	void ScrollRotate(int32 delta, int32 step) override;
	int32 GetRotationStep() const override;
	AActor* GetUpgradedActor() const override;
	/** It does so only while it snaps to guidelines, and else goes on from the other one. */
	bool CanTakePlaceOf(const AActor* wall) const;

protected:
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	bool AreMessageMembersSound() const override;
	void CheckValidPlacement() override;
	EClearanceOverlapResult TestClearanceOverlap(const FQPClearanceData& ownData, const FQPClearanceData& otherData,
		const AActor* otherActor, const FTransform& place) const override;
	TSubclassOf<UQPConstructDisqualifier> GetConstructDisqualifierFromClearanceOverlap(
		EClearanceOverlapResult overlapResult, const AActor* actor) const override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	FVector GetZoopStep(int32 axis) const override;
	TArray<FVector> GetZoopOffsets() const override;

	/** No field of walls. */
	UPROPERTY(EditDefaultsOnly)
	bool mOnlyAllowLineZoop = false;
	/** How much of another wall's width, at each end, means the place beside it. */
	UPROPERTY(EditDefaultsOnly)
	float mSideSnapFraction = 0.2f;
	/** The wall whose place it takes. */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableWall> mUpgradeTarget;

private:
	/** Where it goes, and on which side of the other building that is. */
	struct FPlace
	{
		FVector Location = FVector::ZeroVector;
		FQuat Rotation = FQuat::Identity;
		FVector Direction = FVector::ZeroVector;
		/** Of the slope that its foot follows. */
		float Elevation = 0.f;
	};

	// Each sets the snapped building, or leaves it out where nothing fits (QPWallHologramSnapping.cpp).

	FPlace SnapToRamp(AQPBuildableRamp* ramp, const FHitResult& hitResult);
	FPlace SnapToFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult);
	FPlace SnapToDesigner(AQPBuildableBlueprintDesigner* designer, const FHitResult& hitResult);
	FPlace SnapBelowPillar(AQPBuildablePillar* pillar, const FHitResult& hitResult);
	FPlace SnapToOtherWall(AQPBuildableWall* wall, const FHitResult& hitResult);
	FPlace SnapToCornerWall(AQPBuildableCornerWall* wall, const FHitResult& hitResult);
	/** Onto the nearest edge of one of a floor's cells. The sizes are those of the floor and of a cell. */
	FPlace ApplyFoundationFloorSnapping(
		const AActor* floor, const FHitResult& hitResult, const FVector& floorSize, const FVector& cellSize) const;

	/** Turned by the player about an axis. */
	FVector TurnByPlayer(const FVector& direction, const FVector& axis) const;
	bool CanReplace(const AActor* actor, TSubclassOf<AActor> buildClass) const;
	/** It leans in below the floor from which it hangs, and there is only ground. */
	bool IsBuriedBelowFloor() const;
	/** It hangs below a wall that stands on that floor, and nobody would find it again. */
	bool VanishesBelowWall(const AQPBuildableFoundation& floor) const;
	/** The same for a low one below another that stands on the ground: whoever clicks twice aims at the first one's foot. */
	bool IsBuriedBelowWall() const;
	/** Nothing of it is seen below that floor, where its upper end is. */
	bool IsHiddenBelow(const AQPBuildableFoundation& floor) const;
	/** All of its width, at that share of its height. */
	bool IsInGround(double share) const;
	/** The one that fits a slope, or -1 for the wall that the player chose. */
	int32 FindVariantForElevation(float elevation) const;
	void SelectVariant(int32 index);
	TSubclassOf<AActor> GetVariant(int32 index) const;
	UFUNCTION()
	void OnRep_VariantIndex();
	void CopySizes();

	/** Among the variants of the wall that the player chose. */
	UPROPERTY(ReplicatedUsing = OnRep_VariantIndex, CustomSerialization)
	int32 mVariantIndex = INDEX_NONE;
	/** What the player chose. */
	UPROPERTY()
	TSubclassOf<AQPBuildable> mOriginalBuildClass;
	/** Of all scrolling. */
	int32 mVariantCycleIndex = 0;
	bool mIsSnapped = false;

	// Of the wall that it builds now.

	float mCachedWidth = 0.f;
	float mCachedHeight = 0.f;
	float mCachedElevation = 0.f;
	float mCachedAngularDepth = 0.f;
	EBuildableWallType mCachedWallType{};
	/** From its foot to that of the next one on top. */
	FVector mLocalSnapOffset = FVector::ZeroVector;
};
