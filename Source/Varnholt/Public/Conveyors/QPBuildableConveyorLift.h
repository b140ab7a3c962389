#pragma once

#include "Conveyors/QPBuildableConveyorBase.h"
#include "Templates/Function.h"
#include "QPBuildableConveyorLift.generated.h"

class AQPBuildablePassthrough;

/** A conveyor that goes straight up or down. It starts at the building's origin, or ends there. */
UCLASS()
class VARNHOLT_API AQPBuildableConveyorLift : public AQPBuildableConveyorBase
{
	GENERATED_BODY()
public:
	AQPBuildableConveyorLift();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;
	void Dismantle_Implementation() override;
	/** Another lift takes this one's place. Its items and passthroughs go over to that. */
	void Upgrade_Implementation(AActor* newActor) override;
	bool ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const override;

	// Its shape. Set before it begins to play.

	/** The other end, as the origin sees it. */
	const FTransform& GetTopTransform() const { return mTopTransform; }
	void SetTopTransform(const FTransform& transform) { mTopTransform = transform; }
	/** Items come in at the top transform. */
	bool GetIsReversed() const { return mIsReversed; }
	void SetIsReversed(bool isReversed) { mIsReversed = isReversed; }
	/** What the ends go through: that of the origin first. Either may be null. */
	const TArray<TObjectPtr<AQPBuildablePassthrough>>& GetSnappedPassthroughs() const { return mSnappedPassthroughs; }
	void SetSnappedPassthroughs(AQPBuildablePassthrough* atOrigin, AQPBuildablePassthrough* atTop);
	float GetHeight() const { return float(FMath::Abs(mTopTransform.GetTranslation().Z)); }

	float GetMeshHeight() const { return mMeshHeight; }
	/** Stands below each item in the older way of showing them. May be null. */
	UStaticMesh* GetShelfMesh() const { return mShelfMesh; }
	/** Asked of the defaults by previews, which look as the lift will. Keeps the pieces that are there, and makes others as told. */
	void BuildStaticMeshes(USceneComponent* parent, const FTransform& topTransform, bool isReversed,
		const TArray<TObjectPtr<AQPBuildablePassthrough>>& passthroughs, TArray<TObjectPtr<UStaticMeshComponent>>& inout_pieces,
		TFunctionRef<UStaticMeshComponent*(USceneComponent*)> makePiece) const;
	/** The room that a shaft of that height takes. Below 0 it goes down. */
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
	void SetupConnections();
	/** The pieces of the shaft, without the bellows. */
	void AddShaft(TArray<FInstanceData>& out_instances, const FTransform& topTransform, bool isReversed,
		const AQPBuildablePassthrough* lower, const AQPBuildablePassthrough* upper) const;
	AQPBuildablePassthrough* GetPassthrough(int32 index) const
	{
		return mSnappedPassthroughs.IsValidIndex(index) ? mSnappedPassthroughs[index].Get() : nullptr;
	}
	UFUNCTION()
	void OnRep_SnappedPassthroughs();

	/** Of one piece of the shaft. */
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
	/** Fills the gap to what stands further away from an end. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mBellowMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mShelfMesh;
	/** For content to set and to read. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UStaticMesh> mJointMesh;
	/** The shaft has an upper side, which shows where items come from. */
	UPROPERTY(EditDefaultsOnly)
	bool mFlipMeshOnReverse = false;

	UPROPERTY(SaveGame, Replicated)
	FTransform mTopTransform;
	UPROPERTY(SaveGame, Replicated)
	bool mIsReversed = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SnappedPassthroughs)
	TArray<TObjectPtr<AQPBuildablePassthrough>> mSnappedPassthroughs;
	/** How much room the buildings at both ends leave, when they are no conveyors. */
	UPROPERTY(Replicated)
	TArray<float> mOpposingConnectionClearance = {0.f, 0.f};

	// The way of the items, as the lift sees it.
	FVector mItemPathStart = FVector::ZeroVector;
	FVector mItemPathDirection = FVector::ZeroVector;
};
