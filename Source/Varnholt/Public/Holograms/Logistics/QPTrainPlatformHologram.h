#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPTrainPlatformHologram.generated.h"

class AQPRailroadTrackHologram;
class UQPTrainPlatformConnection;

/**
 * Preview of a train platform. Near a row of platforms, it snaps to the end of the row. The preview of the platform's track is a child.
 *
 * In arrays, index 0 and 1 are the two ends of the platform.
 */
UCLASS()
class VARNHOLT_API AQPTrainPlatformHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void PostHologramPlacement(const FHitResult& hitResult) override;
	/** Moves the preview of the platform's own track along with the platform. */
	void OnHologramTransformUpdated() override;
	/** A platform at the end of another platform can only be turned by 180 degrees. */
	int32 GetRotationStep() const override;
	void PostConstructMessageDeserialization() override;
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;

protected:
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	void CheckValidPlacement() override;
	void PreConfigureActor(AQPBuildable* inBuildable) override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

private:
	/** Returns the nearest free end of an existing platform, or null. */
	UQPTrainPlatformConnection* FindOverlappingConnectionComponent(const FVector& location, float maxDistance) const;
	/** Places the preview at `connection`, a free end of an existing platform. */
	void SnapToConnection(UQPTrainPlatformConnection* connection);
	/** Finds the ends of other platforms that are exactly at the ends of this one. */
	void FindConnectedPlatforms();
	/** Reverses the connection directions of all platforms in the row that ends at `freeEnd`. */
	static void ReverseRow(UQPTrainPlatformConnection* freeEnd);

	/** True if the platform can only be built next to another platform. */
	UPROPERTY(EditDefaultsOnly)
	bool mRequireSnapToPlatform = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mRailroadTrackRecipe;
	UPROPERTY(Replicated)
	TObjectPtr<AQPRailroadTrackHologram> mRailroadTrackHologram;
	UPROPERTY()
	TObjectPtr<UQPTrainPlatformConnection> mPlatformConnectionComponents[2];
	UPROPERTY()
	TObjectPtr<UQPTrainPlatformConnection> mConnectedPlatformComponents[2];
	/** The platforms of a row share a direction. True if this platform faces the other way. */
	bool mIsOrientationReversed = false;
};
