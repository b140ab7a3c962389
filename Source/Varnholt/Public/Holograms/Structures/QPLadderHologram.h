#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPLadderHologram.generated.h"

class UInstancedStaticMeshComponent;

UENUM()
enum class ELadderHologramBuildStep : uint8
{
	LHBS_SnapToActor,
	/** The foot is placed; the player chooses the length. */
	LHBS_AdjustHeight
};

/** Preview of a ladder. First placed on a wall, floor or ladder, and then extended up or down. */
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
	/** Each segment costs the full price. */
	int32 GetBaseCostMultiplier() const override { return FMath::Abs(mTargetSegmentHeight) + 1; }
	void GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const override;

protected:
	bool ScrollPart(int32 degrees) override { return mBuildStep == ELadderHologramBuildStep::LHBS_AdjustHeight; }
	bool AreMessageMembersSound() const override;
	void CheckValidFloor() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	UFUNCTION()
	void OnRep_TargetSegmentHeight();

	/** Fraction of an existing ladder's height. If the player aims above it, the preview snaps on top, otherwise below the ladder. */
	UPROPERTY(EditDefaultsOnly)
	float mLadderBottomSnapThreshold = 0.4f;
	/** Number of segments that are built above the first one. Negative if they are built below it. */
	UPROPERTY(ReplicatedUsing = OnRep_TargetSegmentHeight, CustomSerialization)
	int32 mTargetSegmentHeight = 0;
	UPROPERTY(Replicated)
	ELadderHologramBuildStep mBuildStep = ELadderHologramBuildStep::LHBS_SnapToActor;

private:
	// Snap functions. They return false if the preview cannot snap to the building.

	bool SnapToLadder(const AActor* actor, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	bool SnapToAimedFoundation(
		AQPBuildableFoundation* foundation, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation);
	void UpdateClearance();

	UPROPERTY()
	TObjectPtr<UInstancedStaticMeshComponent> mInstancedMeshComponent;
	FQPClearanceData mLadderClearanceData;
	/** Location of the first segment, which the player places before choosing the height */
	FVector mPlacementPosition = FVector::ZeroVector;
	bool mCanDragDown = true;
	bool mCanDragUp = true;

	// Copied from the class defaults of the ladder

	float mWidth = 0.f;
	float mMeshHeight = 0.f;
	int32 mMaxSegmentCount = 1;
};
