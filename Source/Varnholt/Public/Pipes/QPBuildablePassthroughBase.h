#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildablePassthroughBase.generated.h"

class AQPBuildableFoundation;
class UQPColoredInstanceMeshProxy;

/**
 * A hole through floors, as deep as the floors are thick. The hologram measures this thickness, and sets it before BeginPlay.
 *
 * The location of the actor is the center of the hole. Its meshes are a cap at each end, and pieces between them.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePassthroughBase : public AQPBuildable
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	void SetSnappedBuildingThickness_BeforeBeginPlay(float thickness) { mSnappedBuildingThickness = thickness; }
	float GetSnappedBuildingThickness() const { return mSnappedBuildingThickness; }
	/** Minimum length of the hole that this building makes through floors, in cm. */
	float GetClearanceMinHeight() const { return mClearanceHeightMin; }
	/** Width and depth of the box with which OverlapCheckFoundations finds floors, in cm. */
	float GetClearanceThickness() const { return mClearanceThickness; }
	float GetCostSegmentLength() const { return mCostSegmentLength; }

	/**
	 * Appends the floors that a passthrough of this thickness would cross. May append a floor twice. Also works on class default objects.
	 */
	void OverlapCheckFoundations(const UWorld* world, const FVector& location, const FQuat& rotation, float thickness,
		TArray<AQPBuildableFoundation*>& out_foundations) const;
	/** Adds the buildings that this building is allowed to overlap. Their clearance is not checked. */
	virtual void GetIgnoredBuildablesForClearance(TArray<AQPBuildable*>& inout_buildables) const;

	// Mesh layout, for holograms

	/** Visits the meshes from the lower cap to the upper one. Also works on class default objects. */
	void ForEachMesh(
		float thickness, TFunctionRef<void(UStaticMesh* mesh, const FVector& location, const FRotator& rotation)> visit) const;
	FRotator GetEndCapRotation() const { return mEndCapRotation; }
	FVector GetEndCapTranslation() const { return mEndCapTranslation; }

protected:
	/** Distance of the end caps from the center of the passthrough, in cm. */
	double GetCapHeight() const { return GetCapHeight(mSnappedBuildingThickness); }
	int32 GetDismantleRefundReturnsMultiplier() const override;

	UPROPERTY(EditDefaultsOnly)
	float mMidMeshLength = 0;
	/** True if a solid box closes the hole, so that players can walk over it. */
	UPROPERTY(EditDefaultsOnly)
	bool mGenerateTunnelCollision = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mCapMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mMidMesh;
	/** Rotation of the upper cap. */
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
	/** The recipe pays for this length of the passthrough, in cm. Longer passthroughs cost a multiple. */
	UPROPERTY(EditDefaultsOnly)
	float mCostSegmentLength = 400;

private:
	static double GetCapHeight(float thickness);
	void CreateTunnelCollision();
	void CreateMeshes();

	UPROPERTY(VisibleInstanceOnly, SaveGame, Replicated)
	float mSnappedBuildingThickness = 0;
	/** Meshes of the passthrough, from the lower cap to the upper one. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPColoredInstanceMeshProxy>> mGeneratedMeshComponents;
};
