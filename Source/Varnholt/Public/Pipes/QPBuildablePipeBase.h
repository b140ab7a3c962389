#pragma once

#include "Buildables/QPBuildable.h"
#include "Components/SplineComponent.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "QPBuildablePipeBase.generated.h"

class AQPBuildablePassthrough;
class UMaterialInterface;
class UPhysicalMaterial;
class UQPPipeConnectionComponentBase;

/**
 * A pipe for fluids or a tube for players, along a curve between two ends.
 *
 * Only the points of the curve are saved and sent; every machine makes the rest of them. Pipes are never turned: the points lie along the
 * world's axes.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePipeBase : public AQPBuildable, public IQPSignificanceInterface, public IQPSplineBuildableInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipeBase();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;
	void Dismantle_Implementation() override;
	/** Another pipe takes this one's place, and its holes in floors. */
	void Upgrade_Implementation(AActor* newActor) override;

	/**
	 * Cuts a gap of that length around the offset. Answers the parts before and after it, which begin to play at once; empty, and nothing
	 * is changed, when one of them would have no length. Server.
	 */
	static TArray<AQPBuildablePipeBase*> Splice(AQPBuildablePipeBase* pipe, float offset, float gapLength, AActor* instigator);

	// Its shape.

	/** Which kind of ends it has. */
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UQPPipeConnectionComponentBase> GetConnectionType();
	virtual TSubclassOf<UQPPipeConnectionComponentBase> GetConnectionType_Implementation();
	float GetLength() const { return mLength; }
	int32 GetDismantleRefundReturnsMultiplier() const override
	{
		return mCostMultiplier != INDEX_NONE ? mCostMultiplier : GetCostMultiplierForLength(mLength, GetLengthPerCost());
	}
	float GetLengthPerCost() const { return 2 * mMeshLength; }
	UQPPipeConnectionComponentBase* GetConnection0() const { return mConnection0; }
	UQPPipeConnectionComponentBase* GetConnection1() const { return mConnection1; }
	virtual float FindOffsetClosestToLocation(const FVector& location) const;
	/** In the world. */
	virtual void GetLocationAndDirectionAtOffset(float offset, FVector& out_location, FVector& out_direction) const;

	UQPConnectionComponent* GetSplineConnection0() const override;
	UQPConnectionComponent* GetSplineConnection1() const override;
	USplineComponent* GetSplineComponent() const override { return mSplineComponent; }
	const TArray<FSplinePointData>& GetSplinePointData() const override { return mSplineData; }
	/** For whoever builds it, before it begins to play. */
	TArray<FSplinePointData>* GetMutableSplinePointData() override { return &mSplineData; }
	UStaticMesh* GetSplineMesh() const override { return mMesh; }
	float GetMeshLength() const override { return mMeshLength; }

	/** The holes in floors that its ends lie in; null for free ends. Before it begins to play. */
	void SetSnappedPassthroughs(AQPBuildablePassthrough* atBegin, AQPBuildablePassthrough* atEnd);
	AQPBuildablePassthrough* GetSnappedPassthrough(int32 end) const { return mSnappedPassthroughs[end]; }

	/** Boxes along a curve, as the actor sees them. A distance below 0 means the whole curve. */
	static void CreateClearanceData(const USplineComponent* spline, const TArray<FSplinePointData>& points,
		const FTransform& actorTransform, TArray<FQPClearanceData>& out_data, float maxDistance = -1.f);
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;
	bool DoesContainLightweightInstances_Native() const override { return mMesh != nullptr; }
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;
	bool ShouldBlockGuidelinePathForHologram(const AQPHologram* hologram) const override { return false; }

	// Players near it.

	void GainedSignificance_Implementation() override { mIsSignificant = true; }
	void LostSignificance_Implementation() override { mIsSignificant = false; }
	float GetSignificanceRange() override;
	UFUNCTION(BlueprintPure)
	bool GetIsSignificant() const { return mIsSignificant; }

protected:
	virtual void GenerateCachedClearanceData(TArray<FQPClearanceData>& out_data) const;

	/** One that continues this one's course from the location on, or takes its whole place. It waits for its begin of play. */
	AQPBuildablePipeBase* BeginReplacement(const FVector& location, TArray<FSplinePointData> points) const;
	/** The hole in a floor that the end lies in. */
	void HandOverPassthrough(int32 end, AQPBuildablePipeBase* to);
	static void Join(UQPPipeConnectionComponentBase* end, UQPPipeConnectionComponentBase* partner);
	/** With what stands on it. */
	static void DismantleReplaced(AQPBuildablePipeBase* pipe);
	/** It came out of a blueprint, maybe turned. */
	void UnrotateForBlueprintPlaced();

	/** At the first point. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPPipeConnectionComponentBase> mConnection0;
	/** At the last one. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPPipeConnectionComponentBase> mConnection1;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USplineComponent> mSplineComponent;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mMesh;
	UPROPERTY(EditDefaultsOnly)
	float mMeshLength = 0.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mSplineMeshMaterial;

private:
	friend struct FSplineBuildings;

	/** The curve, its length, and what is up for whoever follows it. */
	void PopulateSplineComponentFromSplinePointsData();
	FVector FindUpVector() const;
	void SetupConnections();
	UFUNCTION()
	void OnRep_SnappedPassthroughs();

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UPhysicalMaterial> PhysicalMaterial;
	UPROPERTY(SaveGame, Replicated)
	TArray<FSplinePointData> mSplineData;
	/** One for each end. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SnappedPassthroughs)
	TArray<TObjectPtr<AQPBuildablePassthrough>> mSnappedPassthroughs;
	/** How often it cost its price, where it came from cutting or joining others; else its length tells. */
	UPROPERTY(SaveGame)
	int32 mCostMultiplier = INDEX_NONE;
	mutable TArray<FQPClearanceData> mCachedClearanceData;
	float mLength = 0.f;
	bool mIsSignificant = false;
};
