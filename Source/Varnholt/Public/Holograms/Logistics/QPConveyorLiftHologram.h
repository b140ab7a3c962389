#pragma once

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/QPBuildableHologram.h"
#include "QPConveyorLiftHologram.generated.h"

class AQPBuildableConveyorLift;
class AQPBuildablePassthrough;

/**
 * The preview of a lift: first its foot, then the other end, above or below.
 *
 * Either end may be joined to a conveyor or a machine, or go into a hole in the floor. Index 0 is the foot.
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
	/** Into a hole in the floor. */
	bool TrySnapToActor(const FHitResult& hitResult) override;
	/** To a connection, or freely. */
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

protected:
	bool AreMessageMembersSound() const override;
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	void CheckValidPlacement() override;
	void CheckValidFloor() override;
	void CheckBlueprintCommingling() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	/** To the height of the aim, in whole steps. */
	void UpdateTopTransform(const FHitResult& hitResult, const FRotator& rotation);
	void UpdateConnectionDirections();
	/** Whether the lift's end comes out right in front of it. */
	bool CanConnectToConnection(const UQPFactoryConnectionComponent* from, const UQPFactoryConnectionComponent* to) const;
	void UpdateClearance();
	UFUNCTION()
	void OnRep_TopTransform();
	UFUNCTION()
	void OnRep_SnappedPassthroughs() { OnRep_TopTransform(); }
	UFUNCTION()
	void OnRep_ArrowDirection();

	/** Its own. */
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mConnectionComponents[2];
	/** Those of other buildings. */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPFactoryConnectionComponent> mSnappedConnectionComponents[2];
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableConveyorLift> mUpgradedConveyorLift;
	/** Straight above or below the foot. */
	UPROPERTY(ReplicatedUsing = OnRep_TopTransform, CustomSerialization)
	FTransform mTopTransform;
	UPROPERTY(ReplicatedUsing = OnRep_SnappedPassthroughs, CustomSerialization)
	TArray<TObjectPtr<AQPBuildablePassthrough>> mSnappedPassthroughs;
	UPROPERTY(ReplicatedUsing = OnRep_ArrowDirection)
	EFactoryConnectionDirection mArrowDirection = EFactoryConnectionDirection::FCD_ANY;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mArrowComponent;
	/** The mode in which items run down. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeReverse;
	UPROPERTY()
	TArray<TObjectPtr<UStaticMeshComponent>> mMeshComponents;

private:
	static constexpr float HeightStep = 100.f;

	bool IsPlacingTop() const { return mPlacementStep != 0; }
	AQPBuildablePassthrough* GetPassthrough(int32 end) const;
	/** Together they hide that much of the shaft. */
	float GetPassthroughThickness() const;
	/** Null while that end is free or its partner is gone. */
	UQPFactoryConnectionComponent* GetSnappedConnection(int32 end) const;
	void SnapTo(UQPFactoryConnectionComponent* connection, const UQPFactoryConnectionComponent* last);
	bool PlaceFootAtConnection(const FHitResult& hitResult, const UQPFactoryConnectionComponent* last);
	void PlaceTop(const FHitResult& hitResult, const UQPFactoryConnectionComponent* last);
	/** The hole that is aimed at, or whose lift sticks out of it there, on the other side of the floor. */
	static AQPBuildablePassthrough* FindHole(const FHitResult& hitResult);
	void PutFootIntoHole(AQPBuildablePassthrough* hole, const FHitResult& hitResult);
	void PutTopIntoHole(AQPBuildablePassthrough* hole);
	bool CanTakePlaceOf(const AActor* lift) const;
	void TakeShapeOf(const AQPBuildableConveyorLift* lift);
	void TakeConnectionsOf(const AQPBuildableConveyorLift* lift);
	/** Back through the lift that it is joined to there, whose clearance does not count. */
	bool IsInsideJoinedLift(int32 end) const;
	/** Where no belt can be joined: whoever clicks twice without looking up is still aiming at its foot. */
	bool EndsInGround() const;

	FQPClearanceData mLiftClearance;
	float mMeshHeight = 0.f;
	float mMinHeight = 0.f;
	float mMaxHeight = 0.f;
	/** Where the foot's hole leaves room; zero while either side will do. */
	FVector mSnappedPassthroughDirection = FVector::ZeroVector;
	float mFirstStepYaw = 0.f;
	int32 mPlacementStep = 0;
	/** Items come in at the top. */
	bool mIsReversed = false;
};
