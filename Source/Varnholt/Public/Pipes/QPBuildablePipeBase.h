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
 * A pipe for fluids or a tube for players, along a spline between two ends.
 *
 * Only the spline points are saved and replicated. The actor itself is never rotated, only its spline points.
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
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;
	void Dismantle_Implementation() override;
	/** Attaches the new pipe to the passthroughs (holes in floors) at the ends of this pipe. */
	void Upgrade_Implementation(AActor* newActor) override;

	/**
	 * Server: cuts a gap around the offset. Returns the two parts. If one would be too short, returns an empty array and changes nothing.
	 */
	static TArray<AQPBuildablePipeBase*> Splice(AQPBuildablePipeBase* pipe, float offset, float gapLength, AActor* instigator);
	/** Minimum length of each part that Splice returns, in cm */
	static constexpr float ShortestSplicedPart = 10.f;

	// Shape of the pipe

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
	/** Returns the location and the direction of the pipe at this distance from its first point, in world space. */
	virtual void GetLocationAndDirectionAtOffset(float offset, FVector& out_location, FVector& out_direction) const;

	UQPConnectionComponent* GetSplineConnection0() const override;
	UQPConnectionComponent* GetSplineConnection1() const override;
	USplineComponent* GetSplineComponent() const override { return mSplineComponent; }
	const TArray<FSplinePointData>& GetSplinePointData() const override { return mSplineData; }
	/** May be changed only before BeginPlay. */
	TArray<FSplinePointData>* GetMutableSplinePointData() override { return &mSplineData; }
	UStaticMesh* GetSplineMesh() const override { return mMesh; }
	/** Null if the mesh keeps its own material. */
	UMaterialInterface* GetSplineMeshMaterial() const { return mSplineMeshMaterial; }
	float GetMeshLength() const override { return mMeshLength; }

	/** Sets the passthroughs (holes in floors) at the two ends, or null. Has to be called before BeginPlay. */
	void SetSnappedPassthroughs(AQPBuildablePassthrough* atBegin, AQPBuildablePassthrough* atEnd);
	AQPBuildablePassthrough* GetSnappedPassthrough(int32 end) const { return mSnappedPassthroughs[end]; }

	/** Creates clearance boxes along a spline, relative to the actor. A maxDistance below 0 means the whole spline. */
	static void CreateClearanceData(const USplineComponent* spline, const TArray<FSplinePointData>& points,
		const FTransform& actorTransform, TArray<FQPClearanceData>& out_data, float maxDistance = -1.f);
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;
	bool DoesContainLightweightInstances_Native() const override { return mMesh != nullptr; }
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;
	bool ShouldBlockGuidelinePathForHologram(const AQPHologram* hologram) const override { return false; }

	// Significance: whether a player is near

	void GainedSignificance_Implementation() override { mIsSignificant = true; }
	void LostSignificance_Implementation() override { mIsSignificant = false; }
	float GetSignificanceRange() override;
	UFUNCTION(BlueprintPure)
	bool GetIsSignificant() const { return mIsSignificant; }

protected:
	virtual void GenerateCachedClearanceData(TArray<FQPClearanceData>& out_data) const;

	/** Spawns a pipe that replaces this pipe or a section of it. The caller has to call DeferredBeginPlay. */
	AQPBuildablePipeBase* BeginReplacement(const FVector& location, TArray<FSplinePointData> points) const;
	/** Attaches another pipe to the passthrough (a hole in a floor) at this end (0 or 1), in place of this pipe. */
	void HandOverPassthrough(int32 end, AQPBuildablePipeBase* to);
	static void Join(UQPPipeConnectionComponentBase* end, UQPPipeConnectionComponentBase* partner);
	/** Dismantles a pipe that was replaced, together with its child actors. */
	static void DismantleReplaced(AQPBuildablePipeBase* pipe);
	/** Called after the pipe was placed with a blueprint. Transfers the actor's rotation to the spline points. */
	void UnrotateForBlueprintPlaced();

	/** Connection at the first point. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPPipeConnectionComponentBase> mConnection0;
	/** Connection at the last point. */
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

	/** Creates the spline from mSplineData, and sets the length of the pipe and the up vector of the spline. */
	void PopulateSplineComponentFromSplinePointsData();
	FVector FindUpVector() const;
	void SetupConnections();
	UFUNCTION()
	void OnRep_SnappedPassthroughs();

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UPhysicalMaterial> PhysicalMaterial;
	UPROPERTY(SaveGame, Replicated)
	TArray<FSplinePointData> mSplineData;
	/** Passthroughs (holes in floors) at the two ends. Null for an end without a passthrough. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SnappedPassthroughs)
	TArray<TObjectPtr<AQPBuildablePassthrough>> mSnappedPassthroughs;
	/** Cost multiplier of a pipe that was split or merged. INDEX_NONE if the cost is calculated from the length. */
	UPROPERTY(SaveGame)
	int32 mCostMultiplier = INDEX_NONE;
	mutable TArray<FQPClearanceData> mCachedClearanceData;
	float mLength = 0.f;
	bool mIsSignificant = false;
};
