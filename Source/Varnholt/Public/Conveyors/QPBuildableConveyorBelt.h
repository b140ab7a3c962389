#pragma once

#include "Components/SplineComponent.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "QPBuildableConveyorBelt.generated.h"

class UAkAudioEvent;
class UPhysicalMaterial;
class UQPSoundSplineComponent;

/**
 * A belt along a curve. It carries items, and whoever stands on it.
 *
 * Belts are never turned: the points of their curve lie along the world's axes.
 */
UCLASS()
class VARNHOLT_API AQPBuildableConveyorBelt : public AQPBuildableConveyorBase, public IQPSplineBuildableInterface
{
	GENERATED_BODY()
public:
	AQPBuildableConveyorBelt();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool VerifyDefaults(FString& out_message) const override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;
	/** Another belt takes this one's place. Its items go on there. */
	void Upgrade_Implementation(AActor* newActor) override;

	// Other belts in the place of some (QPConveyorBeltEditing.cpp). Server.

	/** Cuts it in two: the part before the offset and the part after it. Empty when the offset does not lie on the belt. */
	static TArray<AQPBuildableConveyorBelt*> Split(AQPBuildableConveyorBelt* conveyor, float offset, bool connectNewConveyors);
	/** Joins belts of one kind that follow one another, the first one upstream. Null when they do not, and nothing is changed. */
	static AQPBuildableConveyorBelt* Merge(TArray<AQPBuildableConveyorBelt*> conveyors);
	/** Gives it another shape. */
	static AQPBuildableConveyorBelt* Respline(AQPBuildableConveyorBelt* conveyor, const TArray<FSplinePointData>& newSplineData);

	// Its shape.

	UQPConnectionComponent* GetSplineConnection0() const override;
	UQPConnectionComponent* GetSplineConnection1() const override;
	USplineComponent* GetSplineComponent() const override { return mSplineComponent; }
	const TArray<FSplinePointData>& GetSplinePointData() const override { return mSplineData; }
	TArray<FSplinePointData>* GetMutableSplinePointData() override { return &mSplineData; }
	UStaticMesh* GetSplineMesh() const override { return mMesh; }
	float GetMeshLength() const override { return mMeshLength; }

	float FindOffsetClosestToLocation(const FVector& location) const override;
	void GetLocationAndDirectionAtOffset(float offset, FVector& out_location, FVector& out_direction) const override;
	/** What the belt does to somebody on that part of it. Nothing beside the belt. */
	FVector GetVelocityForBase(const AActor* basedActor, const UPrimitiveComponent* baseComponent) const;
	/** Boxes along a curve, as the actor sees them. A distance below 0 means the whole curve. */
	static void CreateClearanceData(const USplineComponent* spline, const TArray<FSplinePointData>& points,
		const FTransform& actorTransform, TArray<FQPClearanceData>& out_data, float maxDistance = -1.f);

	FVector GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const override;
	bool DoesContainLightweightInstances_Native() const override { return mMesh != nullptr; }
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;
	bool ShouldBlockGuidelinePathForHologram(const AQPHologram* hologram) const override { return false; }

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	float GetSignificanceRange() override;

protected:
	int32 GetDismantleRefundReturnsMultiplier() const override;
	void GenerateCachedClearanceData(TArray<FQPClearanceData>& out_data) const override;
	FVector GetLocalLocationAtOffset(float offset) const override;

private:
	friend struct FSplineBuildings;
	/** The new one has the same class, recipe and designer, and begins to play when all is set. */
	static AQPBuildableConveyorBelt* SpawnInPlaceOf(
		const AQPBuildableConveyorBelt* old, const FVector& location, TArray<FSplinePointData> points);

	void SetupConnections();

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mMesh;
	UPROPERTY(EditDefaultsOnly)
	float mMeshLength = 0.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UPhysicalMaterial> PhysicalMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mSplineAudioEvent;

	UPROPERTY(SaveGame, Replicated)
	TArray<FSplinePointData> mSplineData;
	/** How often it cost its price, where it came from cutting or joining others; else its length tells. */
	UPROPERTY(SaveGame)
	int32 mCostMultiplier = INDEX_NONE;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USplineComponent> mSplineComponent;
	UPROPERTY(Transient)
	TObjectPtr<UQPSoundSplineComponent> mSoundSplineComponent;
};
