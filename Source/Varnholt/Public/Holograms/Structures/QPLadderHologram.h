#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPLadderHologram.generated.h"

class UInstancedStaticMeshComponent;

UENUM()
enum class ELadderHologramBuildStep : uint8
{
	LHBS_SnapToActor,
	/** Its foot is fixed; the player draws out its length. */
	LHBS_AdjustHeight
};

/** The preview of a ladder: first it goes onto a wall, a floor's side or another ladder, then it grows up or down. */
UCLASS()
class VARNHOLT_API AQPLadderHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPLadderHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	void PostConstructMessageDeserialization() override;
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	/** Each segment costs its price. */
	int32 GetBaseCostMultiplier() const override { return FMath::Abs(mTargetSegmentHeight) + 1; }
	void GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const override;

protected:
	bool ScrollPart(int32 degrees) override { return mBuildStep == ELadderHologramBuildStep::LHBS_AdjustHeight; }
	bool AreMessageMembersSound() const override;
	void CheckValidFloor() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	UFUNCTION()
	void OnRep_TargetSegmentHeight();

	/** The share of another ladder's height above which it goes on top of that, not below. */
	UPROPERTY(EditDefaultsOnly)
	float mLadderBottomSnapThreshold = 0.4f;
	/** Segments beyond the first: above the foot, or below it. */
	UPROPERTY(ReplicatedUsing = OnRep_TargetSegmentHeight, CustomSerialization)
	int32 mTargetSegmentHeight = 0;
	UPROPERTY(Replicated)
	ELadderHologramBuildStep mBuildStep = ELadderHologramBuildStep::LHBS_SnapToActor;

private:
	// False: it does not go there.

	bool SnapToLadder(const AActor* actor, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	bool SnapToAimedFoundation(
		AQPBuildableFoundation* foundation, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	void UpdateClearance();

	UPROPERTY()
	TObjectPtr<UInstancedStaticMeshComponent> mInstancedMeshComponent;
	FQPClearanceData mLadderClearanceData;
	/** Its foot. */
	FVector mPlacementPosition = FVector::ZeroVector;
	bool mCanDragDown = true;
	bool mCanDragUp = true;

	// As the building has them.

	float mWidth = 0.f;
	float mMeshHeight = 0.f;
	int32 mMaxSegmentCount = 1;
};
