#pragma once

#include "Holograms/Logistics/QPSplineHologram.h"
#include "QPRailroadTrackHologram.generated.h"

class AQPRailroadSwitchControlHologram;
class UQPRailroadTrackConnectionComponent;
class UQPRecipe;
class UQPTrainPlatformConnection;

/** Track connections at the same location */
USTRUCT()
struct VARNHOLT_API FConnectionComponentArrayWrapper
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<TObjectPtr<UQPRailroadTrackConnectionComponent>> Connections;
};

/**
 * Preview of a railroad track. The player clicks once for each end. In arrays, index 0 is the start and index 1 the end.
 *
 * Each end is connected to all tracks that end there. If this creates a switch, the preview of the switch lever becomes a child of the
 * track's preview. A platform's preview has the preview of its track as a child.
 */
UCLASS()
class VARNHOLT_API AQPRailroadTrackHologram : public AQPSplineHologram
{
	GENERATED_BODY()
public:
	AQPRailroadTrackHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	int32 GetBaseCostMultiplier() const override;
	bool IsConnectionSnapped(bool lastConnection) const override;
	void PostConstructMessageDeserialization() override;

	/** Returns the valid connections to other tracks, the one at the start first. */
	TArray<UQPRailroadTrackConnectionComponent*> GetSnappedConnectionComponents() const;
	/** Places the track straight through a platform, from its connection `first` to its connection `second`. */
	void SetLocationAndRotationFromPlatformConnections(UQPTrainPlatformConnection* first, UQPTrainPlatformConnection* second);

	float GetMaxLength() const override { return mMaxLength; }
	/** Returns the radius of the tightest horizontal bend. Very large if the track is straight. */
	double GetTightestBendRadius() const;
	float GetMinBendRadius() const { return mMinBendRadius; }

protected:
	bool ScrollPart(int32 degrees) override { return mBuildStep != ESplineHologramBuildStep::SHBS_FindStart; }
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	bool AreMessageMembersSound() const override { return mSplineData.Num() == 2 && Super::AreMessageMembersSound(); }
	/** Returns true if the actor is a track with the same ends and the same middle as the preview. */
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	void CheckValidPlacement() override;
	/** Does nothing, because a track needs no ground. */
	void CheckValidFloor() override {}
	void CheckBlueprintCommingling() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;
	void UpdateSplineComponent() override;
	void UpdateClearanceData() override;

private:
	/** Moves the location and the direction to the nearest end of another track. Returns false if there is no track nearby. */
	bool TryFindAndSnapToOverlappingConnection(int32 end, FVector& inout_location, FVector& inout_direction);
	/** Returns a track that ends exactly at this end of the preview, or null. `out_others` receives further ones. */
	UQPRailroadTrackConnectionComponent* FindTrackThere(
		int32 end, bool allowPlatformTracks, TArray<UQPRailroadTrackConnectionComponent*>* out_others = nullptr) const;
	/** Finds all tracks that end exactly at this end of the preview. The new track will be connected to them. */
	void JoinTracksThere(int32 end);
	void TryPlaceSwitchControl(int32 end);
	/** Adds disqualifiers for a switch directly behind another one, and for a switch with more than three positions. */
	void CheckJunction(int32 end);

	void PlaceStart(const FVector& location, const FVector& direction, const FVector& normal);
	void PlaceEnd(const FVector& location, const FVector& direction, const FVector& normal);
	bool ValidateGrade() const;

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultSwitchControlRecipe;
	/** Minimum length of a track in cm. BeginPlay replaces the default value with the length of one track mesh. */
	UPROPERTY(EditDefaultsOnly)
	float mMinLength = 0;
	UPROPERTY(EditDefaultsOnly)
	float mMaxLength = 10000;
	/** Minimum horizontal radius of a bend, in cm */
	UPROPERTY(EditDefaultsOnly)
	float mMinBendRadius = 3000;
	/** In degrees */
	UPROPERTY(EditDefaultsOnly)
	float mMaxGrade = 25;
	/** Maximum distance between the point at which the player aims and an end to which the preview snaps, in cm */
	UPROPERTY(EditDefaultsOnly)
	float mSnapDistance = 500;

	/** Connections of the preview itself. Both face away from the track. */
	UPROPERTY()
	TObjectPtr<UQPRailroadTrackConnectionComponent> mConnectionComponents[2];
	UPROPERTY()
	TObjectPtr<UQPRailroadTrackConnectionComponent> mSnappedConnectionComponents[2];
	/** Further track connections at the location of mSnappedConnectionComponents */
	UPROPERTY()
	FConnectionComponentArrayWrapper mSnappedAdditionalConnectionComponents[2];
	UPROPERTY(Replicated)
	TObjectPtr<AQPRailroadSwitchControlHologram> mSwitchControls[2];

	UPROPERTY()
	TObjectPtr<UStaticMesh> mMesh;
	float mMeshLength = 0;
	/** Normals of the ground below each end, in the preview's space */
	FVector mEndpointNormals[2] = {FVector::UpVector, FVector::UpVector};
};
