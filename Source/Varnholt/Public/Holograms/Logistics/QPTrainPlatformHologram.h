#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPTrainPlatformHologram.generated.h"

class AQPRailroadTrackHologram;
class UQPTrainPlatformConnection;

/**
 * The preview of a train platform. It continues rows of platforms that it comes near, and carries the preview of its own track.
 *
 * Index 0 and 1 are its two ends.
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
	/** Lays its track. */
	void OnHologramTransformUpdated() override;
	/** End for end, beside another platform. */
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
	/** The nearest free end of a platform that stands. */
	UQPTrainPlatformConnection* FindOverlappingConnectionComponent(const FVector& location, float maxDistance) const;
	/** Goes on where that platform ends. */
	void SnapToConnection(UQPTrainPlatformConnection* connection);
	/** Joins the ends that lie exactly where its own do. */
	void FindConnectedPlatforms();
	/** Its own ends and all others of the row say the opposite of what they said. */
	static void ReverseRow(UQPTrainPlatformConnection* freeEnd);

	/** Only beside another platform. */
	UPROPERTY(EditDefaultsOnly)
	bool mRequireSnapToPlatform = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mRailroadTrackRecipe;
	UPROPERTY(Replicated)
	TObjectPtr<AQPRailroadTrackHologram> mRailroadTrackHologram;
	UPROPERTY()
	TObjectPtr<UQPTrainPlatformConnection> mPlatformConnectionComponents[2];
	/** The neighbours'. */
	UPROPERTY()
	TObjectPtr<UQPTrainPlatformConnection> mConnectedPlatformComponents[2];
	/** It looks against its neighbours. */
	bool mIsOrientationReversed = false;
};
