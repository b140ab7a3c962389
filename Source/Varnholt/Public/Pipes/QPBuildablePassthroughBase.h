#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildablePassthroughBase.generated.h"

class AQPBuildableFoundation;
class UQPColoredInstanceMeshProxy;

/**
 * A hole through floors, as deep as they are thick. Whoever places it measures them and says so before it begins to play.
 *
 * Its own place is the middle of the hole. What is seen of it is a cap at each end, and pieces between them.
 */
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
	float GetCostSegmentLength() const { return mCostSegmentLength; }

	/** Appends the floors that a hole of that thickness would go through, some maybe twice. Also of class defaults. */
	void OverlapCheckFoundations(const UWorld* world, const FVector& location, const FQuat& rotation, float thickness,
		TArray<AQPBuildableFoundation*>& out_foundations) const;
	/** Adds those whose room this building may share. */
	virtual void GetIgnoredBuildablesForClearance(TArray<AQPBuildable*>& inout_buildables) const;

	// How its meshes lie, for previews.

	/** From the lower cap to the upper one. Also of class defaults. */
	void ForEachMesh(
		float thickness, TFunctionRef<void(UStaticMesh* mesh, const FVector& location, const FRotator& rotation)> visit) const;
	FRotator GetEndCapRotation() const { return mEndCapRotation; }
	FVector GetEndCapTranslation() const { return mEndCapTranslation; }

protected:
	/** Of a cap from the middle of the hole. */
	double GetCapHeight() const { return GetCapHeight(mSnappedBuildingThickness); }
	int32 GetDismantleRefundReturnsMultiplier() const override;

	UPROPERTY(EditDefaultsOnly)
	float mMidMeshLength = 0;
	/** Something to walk on around the hole. */
	UPROPERTY(EditDefaultsOnly)
	bool mGenerateTunnelCollision = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mCapMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mMidMesh;
	/** Of the upper one. */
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
	static double GetCapHeight(float thickness);
	void CreateTunnelCollision();
	void CreateMeshes();

	UPROPERTY(VisibleInstanceOnly, SaveGame, Replicated)
	float mSnappedBuildingThickness = 0;
	/** From the lower cap to the upper one. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPColoredInstanceMeshProxy>> mGeneratedMeshComponents;
};
