#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPPillarHologram.generated.h"

class AQPBuildableRailroadTrack;
class UInstancedStaticMeshComponent;

UENUM()
enum class EPillarHologramBuildStep : uint8
{
	PHBS_Placement,
	/** The first one stands; the player draws out the stack. */
	PHBS_Zoop
};

/** The preview of a pillar: out of the face of a floor or wall, or on from another pillar. In a build mode of its own, a stack. */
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

	/** The share of half another pillar's height beyond which it only goes on top or below. */
	UPROPERTY(EditDefaultsOnly)
	float mForceVerticalSnapThreshold = 0.5f;
	/** Each way. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxZoop = 0;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeZoop;
	/** Further ones along its own up, or down. */
	UPROPERTY(ReplicatedUsing = OnRep_CurrentZoop, CustomSerialization)
	int32 mCurrentZoop = 0;
	UPROPERTY(Replicated)
	EPillarHologramBuildStep mBuildStep = EPillarHologramBuildStep::PHBS_Placement;

private:
	bool SnapToAimedFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult);
	void SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult);
	void HangUnderTrack(AQPBuildableRailroadTrack* track, const FHitResult& hitResult);
	/** Puts its foot there. */
	void StandOn(const FVector& foot, const FQuat& rotation);
	void SetZoop(int32 zoop);
	/** Where nobody would find one again: wholly in the ground, or in a floor. */
	bool IsBuried(const FVector& middle) const;
	/** From the first to a further one. */
	FVector GetZoopOffset(int32 zoop) const { return GetActorUpVector() * (mCachedSize.Z * zoop); }
	/** Calls the function with the number of each further one, from the first on. */
	template <typename T>
	void ForEachCopy(T&& function) const
	{
		for (int32 copy = 1; copy <= FMath::Abs(mCurrentZoop); ++copy)
		{
			function(copy * FMath::Sign(mCurrentZoop));
		}
	}

	/** Its own mesh, and what draws the copies. */
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mMeshComponent;
	UPROPERTY()
	TObjectPtr<UInstancedStaticMeshComponent> mInstancedMeshComponent;
	/** Its place is in the middle. */
	FVector mCachedSize = FVector::ZeroVector;
	FVector mZoopStartLocation = FVector::ZeroVector;
	// No stack goes into what it stands on.
	bool mBlockZoopDown = false;
	bool mBlockZoopUp = false;
};
