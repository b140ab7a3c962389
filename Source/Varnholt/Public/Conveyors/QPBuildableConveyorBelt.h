#pragma once

#include "Components/SplineComponent.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "QPBuildableConveyorBelt.generated.h"

class UAkAudioEvent;
class UPhysicalMaterial;
class UQPSoundSplineComponent;

/**
 * A belt along a spline. Moves items and the characters that stand on it.
 *
 * Belt actors are never rotated, so the axes of their spline points are those of the world.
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
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;
	/** Moves the items to the belt that replaces this one. */
	void Upgrade_Implementation(AActor* newActor) override;

	// Replacing belts with others (server; QPConveyorBeltEditing.cpp).

	/** Returns the upstream and the downstream part, or nothing if the offset is invalid. */
	static TArray<AQPBuildableConveyorBelt*> Split(AQPBuildableConveyorBelt* conveyor, float offset, bool connectNewConveyors);
	/** Merges connected belts of one class, listed from upstream to downstream. If impossible, returns null and changes nothing. */
	static AQPBuildableConveyorBelt* Merge(TArray<AQPBuildableConveyorBelt*> conveyors);
	static AQPBuildableConveyorBelt* Respline(AQPBuildableConveyorBelt* conveyor, const TArray<FSplinePointData>& newSplineData);

	UQPConnectionComponent* GetSplineConnection0() const override;
	UQPConnectionComponent* GetSplineConnection1() const override;
	USplineComponent* GetSplineComponent() const override { return mSplineComponent; }
	const TArray<FSplinePointData>& GetSplinePointData() const override { return mSplineData; }
	TArray<FSplinePointData>* GetMutableSplinePointData() override { return &mSplineData; }
	UStaticMesh* GetSplineMesh() const override { return mMesh; }
	float GetMeshLength() const override { return mMeshLength; }

	float FindOffsetClosestToLocation(const FVector& location) const override;
	void GetLocationAndDirectionAtOffset(float offset, FVector& out_location, FVector& out_direction) const override;
	/** Velocity that the belt gives to an actor standing on it. Zero for actors beside the belt. */
	FVector GetVelocityForBase(const AActor* basedActor, const UPrimitiveComponent* baseComponent) const;
	/** Creates clearance boxes along the first maxDistance cm, relative to the actor. A negative maxDistance means the whole spline. */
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
	/** Spawns a belt with the class, recipe and blueprint designer of the old one. The caller starts it with DeferredBeginPlay. */
	static AQPBuildableConveyorBelt* SpawnInPlaceOf(
		const AQPBuildableConveyorBelt* old, const FVector& location, TArray<FSplinePointData> points);

	void SetupConnections();

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mMesh;
	/** Has no effect, because the collision of belts is not drawn. Exists for Blueprint classes that set it. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mCollisionProxyMesh;
	UPROPERTY(EditDefaultsOnly)
	float mMeshLength = 0.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UPhysicalMaterial> PhysicalMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mSplineAudioEvent;

	UPROPERTY(SaveGame, Replicated)
	TArray<FSplinePointData> mSplineData;
	/** Dismantling returns the recipe's cost times this number. Set for split or merged belts. If INDEX_NONE, the length determines it. */
	UPROPERTY(SaveGame)
	int32 mCostMultiplier = INDEX_NONE;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USplineComponent> mSplineComponent;
	UPROPERTY(Transient)
	TObjectPtr<UQPSoundSplineComponent> mSoundSplineComponent;
};
