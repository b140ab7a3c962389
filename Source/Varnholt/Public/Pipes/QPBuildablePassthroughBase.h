#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildablePassthroughBase.generated.h"

/** A hole through floors, as deep as they are thick. Whoever places it measures them and says so before it begins to play. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePassthroughBase : public AQPBuildable
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	void SetSnappedBuildingThickness_BeforeBeginPlay(float thickness) { mSnappedBuildingThickness = thickness; }
	float GetSnappedBuildingThickness() const { return mSnappedBuildingThickness; }
	/** The thickness when nothing was said. */
	float GetClearanceMinHeight() const { return mClearanceHeightMin; }
	/** Width and depth of the place where floors are looked for. */
	float GetClearanceThickness() const { return mClearanceThickness; }

	// How its meshes lie: a cap at each end, and pieces between them.

	FRotator GetEndCapRotation() const { return mEndCapRotation; }
	FRotator GetMidMeshRotation() const { return mMidMeshRotation; }
	FVector GetEndCapTranslation() const { return mEndCapTranslation; }

protected:
	int32 GetDismantleRefundReturnsMultiplier() const override;

	UPROPERTY(EditDefaultsOnly)
	FRotator mEndCapRotation = FRotator::ZeroRotator;
	UPROPERTY(EditDefaultsOnly)
	FRotator mMidMeshRotation = FRotator::ZeroRotator;
	UPROPERTY(EditDefaultsOnly)
	FVector mEndCapTranslation = FVector::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	float mClearanceHeightMin = 100;
	UPROPERTY(EditDefaultsOnly)
	float mClearanceThickness = 80;
	/** The thickness that its price buys once. */
	UPROPERTY(EditDefaultsOnly)
	float mCostSegmentLength = 400;

private:
	UPROPERTY(VisibleInstanceOnly, SaveGame, Replicated)
	float mSnappedBuildingThickness = 0;
};
