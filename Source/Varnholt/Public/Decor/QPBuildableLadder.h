#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableLadder.generated.h"

class UQPColoredInstanceMeshProxy;
class UQPLadderComponent;

/** A stack of equal segments. Players choose the number when they build it, and can climb on both sides. */
UCLASS()
class VARNHOLT_API AQPBuildableLadder : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableLadder();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;

	/** Sets the number of segments, clamped to the valid range. `force` also updates an unchanged ladder. Server only, before BeginPlay. */
	void SetNumSegments(int32 count, bool force);
	UFUNCTION(BlueprintPure)
	int32 GetLadderNumSegments() const { return mNumSegments; }
	UFUNCTION(BlueprintPure)
	int32 GetMaxLadderSegmentCount() const { return mMaxSegmentCount; }
	UFUNCTION(BlueprintPure)
	float GetLadderHeight() const { return float(mNumSegments) * mMeshHeight; }
	/** Height of one segment. */
	UFUNCTION(BlueprintPure)
	float GetLadderMeshHeight() const { return mMeshHeight; }
	UFUNCTION(BlueprintPure)
	float GetLadderWidth() const { return mWidth; }
	UStaticMesh* GetLadderSegmentMesh() const { return mLadderSegmentMesh; }
	/** Transform of a segment's mesh, relative to the ladder. */
	FTransform GetSegmentTransform(int32 index) const;

protected:
	int32 GetDismantleRefundReturnsMultiplier() const override { return FMath::Max(mNumSegments, 1); }
	UFUNCTION()
	void OnRep_NumSegments();

	UPROPERTY(EditDefaultsOnly)
	float mWidth = 0;
	UPROPERTY(EditDefaultsOnly)
	float mMeshHeight = 0;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mLadderSegmentMesh;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxSegmentCount = 1;
	UPROPERTY(EditAnywhere, SaveGame, ReplicatedUsing = OnRep_NumSegments)
	int32 mNumSegments = 0;

private:
	void UpdateMeshes();

	UPROPERTY(VisibleAnywhere)
	TArray<TObjectPtr<UQPColoredInstanceMeshProxy>> mLadderMeshes;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPLadderComponent> mFrontLadderComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPLadderComponent> mBackLadderComponent;
	FQPClearanceData mLadderClearanceData;
};
