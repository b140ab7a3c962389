#pragma once

#include "Conveyors/QPBuildableConveyorBase.h"
#include "Templates/Function.h"
#include "QPBuildableConveyorLift.generated.h"

class AQPBuildablePassthrough;

/** A conveyor that moves items straight up or down. One end lies at the actor's origin, the other at the top transform. */
UCLASS()
class VARNHOLT_API AQPBuildableConveyorLift : public AQPBuildableConveyorBase
{
	GENERATED_BODY()
public:
	AQPBuildableConveyorLift();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;
	void Dismantle_Implementation() override;
	/** Moves items and passthroughs (floor holes) to the lift that replaces this one. */
	void Upgrade_Implementation(AActor* newActor) override;
	bool ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const override;

	// Shape. The setters have to be called before BeginPlay.

	/** Transform of the end opposite the origin, relative to the actor. This may be the lower end. */
	const FTransform& GetTopTransform() const { return mTopTransform; }
	void SetTopTransform(const FTransform& transform) { mTopTransform = transform; }
	/** True if items enter at the top transform and leave at the origin. */
	bool GetIsReversed() const { return mIsReversed; }
	void SetIsReversed(bool isReversed) { mIsReversed = isReversed; }
	/** Passthroughs at the two ends: [0] at the origin, [1] at the top. Null where there is none. */
	const TArray<TObjectPtr<AQPBuildablePassthrough>>& GetSnappedPassthroughs() const { return mSnappedPassthroughs; }
	void SetSnappedPassthroughs(AQPBuildablePassthrough* atOrigin, AQPBuildablePassthrough* atTop);
	float GetHeight() const { return float(FMath::Abs(mTopTransform.GetTranslation().Z)); }

	float GetMeshHeight() const { return mMeshHeight; }
	/** Mesh below each item. Used by the legacy renderer only. May be null. */
	UStaticMesh* GetShelfMesh() const { return mShelfMesh; }
	/** Adds the meshes of the shaft to a preview. Reuses the components in inout_pieces, and creates missing ones with `makePiece`. */
	void BuildStaticMeshes(USceneComponent* parent, const FTransform& topTransform, bool isReversed,
		const TArray<TObjectPtr<AQPBuildablePassthrough>>& passthroughs, TArray<TObjectPtr<UStaticMeshComponent>>& inout_pieces,
		TFunctionRef<UStaticMeshComponent*(USceneComponent*)> makePiece) const;
	/** Returns the box that other buildings must not overlap. `height` is negative if the lift goes down. */
	static FBox FitClearance(float height, float meshHeight, const FVector2D& extent, const FVector& offset, bool hasPassthrough0,
		bool hasPassthrough1, bool isTopDown);

	float FindOffsetClosestToLocation(const FVector& location) const override;
	void GetLocationAndDirectionAtOffset(float offset, FVector& out_location, FVector& out_direction) const override;
	bool DoesContainLightweightInstances_Native() const override { return true; }
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;

protected:
	int32 GetDismantleRefundReturnsMultiplier() const override;
	FVector GetLocalLocationAtOffset(float offset) const override;

private:
	/** Gives the lift an ordinary height if its own is impossible. */
	void RemoveEndlessShaft();
	void SetupConnections();
	/** Appends the meshes of the shaft, but not mBellowMesh at its ends. */
	void AddShaft(TArray<FInstanceData>& out_instances, const FTransform& topTransform, bool isReversed,
		const AQPBuildablePassthrough* lower, const AQPBuildablePassthrough* upper) const;
	AQPBuildablePassthrough* GetPassthrough(int32 index) const
	{
		return mSnappedPassthroughs.IsValidIndex(index) ? mSnappedPassthroughs[index].Get() : nullptr;
	}
	UFUNCTION()
	void OnRep_SnappedPassthroughs();

	/** Height of one shaft piece, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mMeshHeight = 200.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mBottomMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mMidMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mHalfMidMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mTopMesh;
	/** Mesh that fills the gap between the lift and a building connected to it. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mBellowMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mShelfMesh;
	/** Not used by this module. Set and read by Blueprint classes. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UStaticMesh> mJointMesh;
	/** True to turn the shaft meshes upside down if the lift moves items down. */
	UPROPERTY(EditDefaultsOnly)
	bool mFlipMeshOnReverse = false;

	UPROPERTY(SaveGame, Replicated)
	FTransform mTopTransform;
	UPROPERTY(SaveGame, Replicated)
	bool mIsReversed = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SnappedPassthroughs)
	TArray<TObjectPtr<AQPBuildablePassthrough>> mSnappedPassthroughs;
	/** Space between the lift and the machines at its ends, in cm. Filled by mBellowMesh. 0 without a machine. */
	UPROPERTY(Replicated)
	TArray<float> mOpposingConnectionClearance = {0.f, 0.f};

	// Relative to the actor
	FVector mItemPathStart = FVector::ZeroVector;
	FVector mItemPathDirection = FVector::ZeroVector;
};
