#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPPillarHologram.generated.h"

class AQPBuildableRailroadTrack;
class UInstancedStaticMeshComponent;

UENUM()
enum class EPillarHologramBuildStep : uint8
{
	PHBS_Placement,
	/** The first pillar is placed; the player chooses the size of the stack. */
	PHBS_Zoop
};

/** Preview of a pillar on a floor, a wall or another pillar. One build mode builds a stack of pillars. */
UCLASS()
class VARNHOLT_API AQPPillarHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPPillarHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetSupportedBuildModes_Implementation(
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const override;
	void OnBuildModeChanged(TSubclassOf<UQPHologramBuildModeDescriptor> buildMode) override;

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	void AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	bool CanBeZooped() const override { return mMaxZoop > 0; }
	int32 GetBaseCostMultiplier() const override { return FMath::Abs(mCurrentZoop) + 1; }
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;
	void FilterAttachmentPoints(TArray<const FQPAttachmentPoint*>& out_points, const AQPBuildable* pBuildable,
		const FHitResult& hitResult) const override;

protected:
	bool AreMessageMembersSound() const override;
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	bool CanIntersectWithDesigner(const AQPBuildableBlueprintDesigner* designer) const override;
	void CheckValidPlacement() override;
	void CreateAttachmentPointTransform(FTransform& out_transform, const FHitResult& hitResult, AQPBuildable* pBuildable,
		const FQPAttachmentPoint& targetPoint, const FQPAttachmentPoint& ownPoint) override;
	UFUNCTION()
	void OnRep_CurrentZoop();

	/**
	 * The preview snaps only to the top or bottom of another pillar if the player aims farther from its center than this. 0 is the center,
	 * 1 the top or bottom.
	 */
	UPROPERTY(EditDefaultsOnly)
	float mForceVerticalSnapThreshold = 0.5f;
	/** Maximum number of additional pillars in each direction */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxZoop = 0;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeZoop;
	/** Number of additional pillars along the up axis. Negative for the opposite direction. */
	UPROPERTY(ReplicatedUsing = OnRep_CurrentZoop, CustomSerialization)
	int32 mCurrentZoop = 0;
	UPROPERTY(Replicated)
	EPillarHologramBuildStep mBuildStep = EPillarHologramBuildStep::PHBS_Placement;

private:
	bool SnapToAimedFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult);
	void SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult);
	void HangUnderTrack(AQPBuildableRailroadTrack* track, const FHitResult& hitResult);
	void StandOn(const FVector& foot, const FQuat& rotation);
	void SetZoop(int32 zoop);
	/** Returns the offset from the first pillar to the additional pillar with this number. */
	FVector GetZoopOffset(int32 zoop) const { return GetActorUpVector() * (mCachedSize.Z * zoop); }
	/** Calls the function with the number of each additional pillar. The numbers are negative if the stack goes down. */
	template <typename T>
	void ForEachCopy(T&& function) const
	{
		for (int32 copy = 1; copy <= FMath::Abs(mCurrentZoop); ++copy)
		{
			function(copy * FMath::Sign(mCurrentZoop));
		}
	}

	/** Mesh of the first pillar */
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mMeshComponent;
	/** Component that draws the additional pillars */
	UPROPERTY()
	TObjectPtr<UInstancedStaticMeshComponent> mInstancedMeshComponent;
	/** Size of the pillar. The location of a pillar is its center. */
	FVector mCachedSize = FVector::ZeroVector;
	FVector mZoopStartLocation = FVector::ZeroVector;
	// True if additional pillars in this direction would go into the building to which the first pillar is snapped
	bool mBlockZoopDown = false;
	bool mBlockZoopUp = false;
};
