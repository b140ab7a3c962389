#pragma once

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/QPBuildableHologram.h"
#include "QPConveyorLiftHologram.generated.h"

class AQPBuildableConveyorLift;
class AQPBuildablePassthrough;

/**
 * Preview of a conveyor lift. The player first places the foot, and then the other end (the top), above or below the foot.
 *
 * Either end can be connected to a conveyor or machine, or go into a passthrough, which is a hole in the floor. In arrays, index 0 is the
 * foot and index 1 the top.
 */
UCLASS()
class VARNHOLT_API AQPConveyorLiftHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPConveyorLiftHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetSupportedBuildModes_Implementation(
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const override;

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TryUpgrade(const FHitResult& hitResult) override;
	/** Snaps to a passthrough (a hole in the floor). */
	bool TrySnapToActor(const FHitResult& hitResult) override;
	/** Snaps to a connection, or places the preview freely. */
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform) override;
	AActor* GetUpgradedActor() const override;
	float GetHologramHoverHeight() const override { return 100.f; }
	int32 GetRotationStep() const override;
	bool CanNudgeHologram() const override;
	int32 GetBaseCostMultiplier() const override;
	void GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const override;
	void PostConstructMessageDeserialization() override;

	FTransform GetTopTransform() const { return mTopTransform; }
	float GetHeight() const { return float(FMath::Abs(mTopTransform.GetTranslation().Z)); }
	/** Returns the connection to which this end of the lift is snapped, or null. */
	UQPFactoryConnectionComponent* GetSnappedConnection(int32 end) const;

protected:
	bool AreMessageMembersSound() const override;
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	void CheckValidPlacement() override;
	void CheckValidFloor() override;
	void CheckBlueprintCommingling() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	/** Moves the top to the height at which the player aims, rounded to a multiple of HeightStep. */
	void UpdateTopTransform(const FHitResult& hitResult, const FRotator& rotation);
	void UpdateConnectionDirections();
	/** Returns true if `from`, an end of the lift, is directly in front of `to`. */
	bool CanConnectToConnection(const UQPFactoryConnectionComponent* from, const UQPFactoryConnectionComponent* to) const;
	void UpdateClearance();
	UFUNCTION()
	void OnRep_TopTransform();
	UFUNCTION()
	void OnRep_SnappedPassthroughs() { OnRep_TopTransform(); }
	UFUNCTION()
	void OnRep_ArrowDirection();

	/** Connections of the preview itself */
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mConnectionComponents[2];
	/** Connections of other buildings to which the ends are snapped */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPFactoryConnectionComponent> mSnappedConnectionComponents[2];
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableConveyorLift> mUpgradedConveyorLift;
	/** Transform of the second end, which can be above or below the first end */
	UPROPERTY(ReplicatedUsing = OnRep_TopTransform, CustomSerialization)
	FTransform mTopTransform;
	UPROPERTY(ReplicatedUsing = OnRep_SnappedPassthroughs, CustomSerialization)
	TArray<TObjectPtr<AQPBuildablePassthrough>> mSnappedPassthroughs;
	UPROPERTY(ReplicatedUsing = OnRep_ArrowDirection)
	EFactoryConnectionDirection mArrowDirection = EFactoryConnectionDirection::FCD_ANY;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mArrowComponent;
	/** Build mode for lifts that carry items down */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeReverse;
	// Not used by this module. For Blueprint classes, which can set and read them
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UStaticMesh> mPassthroughBottomMesh;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UStaticMesh> mPassthroughTopMesh;
	UPROPERTY()
	TArray<TObjectPtr<UStaticMeshComponent>> mMeshComponents;

private:
	static constexpr float HeightStep = 100.f;

	bool IsPlacingTop() const { return mPlacementStep != 0; }
	AQPBuildablePassthrough* GetPassthrough(int32 end) const;
	/** Returns the length of the part of the lift that is hidden inside the passthroughs. */
	float GetPassthroughThickness() const;
	void SnapTo(UQPFactoryConnectionComponent* connection, const UQPFactoryConnectionComponent* last);
	bool PlaceFootAtConnection(const FHitResult& hitResult, const UQPFactoryConnectionComponent* last);
	void PlaceTop(const FHitResult& hitResult, const UQPFactoryConnectionComponent* last);
	/** Returns true if the lift would end in or below the ground. */
	bool IsInGround(const FVector& lowerEnd) const;
	/** Returns the passthrough at which the player aims. If the player aims at a lift, returns the passthrough of that lift. */
	static AQPBuildablePassthrough* FindHole(const FHitResult& hitResult);
	void PutFootIntoHole(AQPBuildablePassthrough* hole, const FHitResult& hitResult);
	void PutTopIntoHole(AQPBuildablePassthrough* hole);
	/** Returns false if the lift is below the hole in which it begins or ends. */
	bool IsAboveHole(const AQPBuildablePassthrough& hole) const;
	/** Returns the connection that is already in the hole, on the side opposite to `direction`. Null if there is none. */
	static UQPFactoryConnectionComponent* GetPartnerInHole(const AQPBuildablePassthrough* hole, const FVector& direction);
	/** Snaps to lines that other players have built to the same supports and holes since this player clicked there. */
	void TakeNewPartners();
	bool CanTakePlaceOf(const AActor* lift) const;
	void TakeShapeOf(const AQPBuildableConveyorLift* lift);
	void TakeConnectionsOf(const AQPBuildableConveyorLift* lift);
	/** Returns true if the preview overlaps the lift to which this end is connected. The general check ignores connected lifts. */
	bool IsInsideJoinedLift(int32 end) const;

	FQPClearanceData mLiftClearance;
	float mMeshHeight = 0.f;
	float mMinHeight = 0.f;
	float mMaxHeight = 0.f;
	/** Direction in which the lift leaves its first passthrough. Zero if there is no passthrough. */
	FVector mSnappedPassthroughDirection = FVector::ZeroVector;
	float mFirstStepYaw = 0.f;
	int32 mPlacementStep = 0;
	/** True if items enter at the top. */
	bool mIsReversed = false;
};
