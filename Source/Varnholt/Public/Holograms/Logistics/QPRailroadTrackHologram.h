#pragma once

#include "Holograms/Logistics/QPSplineHologram.h"
#include "QPRailroadTrackHologram.generated.h"

class AQPRailroadSwitchControlHologram;
class UQPRailroadTrackConnectionComponent;
class UQPRecipe;
class UQPTrainPlatformConnection;

/** Ends of tracks that lie in one place. */
USTRUCT()
struct VARNHOLT_API FConnectionComponentArrayWrapper
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<TObjectPtr<UQPRailroadTrackConnectionComponent>> Connections;
};

/**
 * The preview of a track: one click for each end. Index 0 is always the start, 1 the end.
 *
 * An end joins the tracks that end there. Where that makes a switch, its lever is a child and built along. Platforms have such a preview
 * for the track through them, and lay it themselves.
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

	/** Those that stand, the start's first. */
	TArray<UQPRailroadTrackConnectionComponent*> GetSnappedConnectionComponents() const;
	/** Straight through a platform, from one of its connections to the other. */
	void SetLocationAndRotationFromPlatformConnections(UQPTrainPlatformConnection* first, UQPTrainPlatformConnection* second);

	float GetMaxLength() const override { return mMaxLength; }
	/** The radius where it turns most, seen from above. Huge when it is straight. */
	double GetTightestBendRadius() const;
	float GetMinBendRadius() const { return mMinBendRadius; }

protected:
	bool ScrollPart(int32 degrees) override { return mBuildStep != ESplineHologramBuildStep::SHBS_FindStart; }
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	bool AreMessageMembersSound() const override { return mSplineData.Num() == 2 && Super::AreMessageMembersSound(); }
	/** A track that takes the same way. */
	bool IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const override;
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	void CheckValidPlacement() override;
	/** Nothing needs to be below a track. */
	void CheckValidFloor() override {}
	void CheckBlueprintCommingling() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;
	void UpdateSplineComponent() override;
	void UpdateClearanceData() override;

private:
	// Its ends.

	/** Takes the place and the facing of the end of a track near by, if there is one. */
	bool TryFindAndSnapToOverlappingConnection(int32 end, FVector& inout_location, FVector& inout_direction);
	/** Joins the tracks that end exactly where this one does, and no others. */
	void JoinTracksThere(int32 end);
	void TryPlaceSwitchControl(int32 end);
	/** No switch right behind another, and none with more than three ways. */
	void CheckJunction(int32 end);

	// The way between them.

	void PlaceStart(const FVector& location, const FVector& direction, const FVector& normal);
	void PlaceEnd(const FVector& location, const FVector& direction, const FVector& normal);
	bool ValidateGrade() const;

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultSwitchControlRecipe;
	/** The length of one mesh. */
	UPROPERTY(EditDefaultsOnly)
	float mMinLength = 0;
	UPROPERTY(EditDefaultsOnly)
	float mMaxLength = 10000;
	/** Seen from above. */
	UPROPERTY(EditDefaultsOnly)
	float mMinBendRadius = 3000;
	/** Degrees. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxGrade = 25;
	/** How far from its aim an end looks for tracks. */
	UPROPERTY(EditDefaultsOnly)
	float mSnapDistance = 500;

	/** Its own. Both face away from the track. */
	UPROPERTY()
	TObjectPtr<UQPRailroadTrackConnectionComponent> mConnectionComponents[2];
	/** What each end is joined to, and all others that lie there as well. */
	UPROPERTY()
	TObjectPtr<UQPRailroadTrackConnectionComponent> mSnappedConnectionComponents[2];
	UPROPERTY()
	FConnectionComponentArrayWrapper mSnappedAdditionalConnectionComponents[2];
	UPROPERTY(Replicated)
	TObjectPtr<AQPRailroadSwitchControlHologram> mSwitchControls[2];

	UPROPERTY()
	TObjectPtr<UStaticMesh> mMesh;
	float mMeshLength = 0;
	/** Of the ground below each end, as the preview sees it. */
	FVector mEndpointNormals[2] = {FVector::UpVector, FVector::UpVector};
};
