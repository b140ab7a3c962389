#pragma once

#include "Equipment/QPEquipment.h"
#include "Resources/QPResourceNode.h"
#include "QPResourceScanner.generated.h"

class ULevel;

/**
 * Shows the player the way to the nearest nodes of a resource. Every player has one.
 *
 * A short press of the key marks the nodes on the compass for a while. Holding the key opens a menu for choosing the resource. All of this
 * happens on the player's computer. Other computers only show the effect.
 */
UCLASS()
class VARNHOLT_API AQPResourceScanner : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPResourceScanner();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;
	void UnEquip() override;

	/** Resources that players have unlocked. */
	UFUNCTION(BlueprintCallable)
	TArray<TSubclassOf<UQPResourceDescriptor>> GetScannableResources() const;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPResourceDescriptor> GetResourceDescriptorToScanFor() const { return mResourceDescriptorToScanFor; }
	UFUNCTION(BlueprintCallable)
	void SetResourceDescriptorToScanFor(TSubclassOf<UQPResourceDescriptor> resource);
	UFUNCTION(BlueprintCallable)
	void SetPressingScan(bool isPressing) { mIsPressingScan = isPressing; }

	/** Returns up to mNrOfClosestClustersToMark clusters with nodes that can be scanned, nearest first. */
	TArray<FNodeClusterData> GetClosetClusters();
	/** Splits clusters near the player into their single nodes. */
	void SplitNearbyClusters(TArray<FNodeClusterData>& inout_clusters) const;
	/** Adds markers for a cluster. Called by a Blueprint for each cluster that it shows. */
	UFUNCTION(BlueprintCallable)
	void CreateResourceNodeRepresentations(const FNodeClusterData& cluster);

	// Events for Blueprints, called on the player's computer. Exception: PlayScanReleasedEffect is called on the server and all clients.

	/** Returns true if the menu was opened. */
	UFUNCTION(BlueprintImplementableEvent)
	bool ShowResourceDescriptorSelectUI();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void CloseResourceDescriptorSelectUI();
	UFUNCTION(BlueprintImplementableEvent)
	void PlayClusterEffects(const TArray<FNodeClusterData>& closestClusters);
	UFUNCTION(BlueprintImplementableEvent)
	void PlayScanReleasedEffect();

protected:
	void AddEquipmentActionBindings() override;
	virtual void OnScanPressed();
	virtual void OnScanReleased();
	UFUNCTION(Server, Reliable)
	void Server_ScanReleased();
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_ScanReleased();

	UPROPERTY()
	TSubclassOf<UQPResourceDescriptor> mResourceDescriptorToScanFor;
	UPROPERTY(EditDefaultsOnly)
	int32 mNrOfClosestClustersToMark = 3;
	/** Seconds for which the key has to be held to open the menu. */
	UPROPERTY(EditDefaultsOnly)
	float mHoldDownDurationForUI = 0.5f;
	/** Largest distance between two neighboring nodes of a cluster, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mDistBetweenNodesInCluster = 1000.f;
	UPROPERTY(EditDefaultsOnly)
	float mUnclusterRange = 30000.f;
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mRepresentationLifeSpan = 25.f;

private:
	void Input_Scan(const FInputActionValue& actionValue);
	bool IsForbidden() const;
	void ScanReleased();
	void OnLevelChanged(ULevel* level, UWorld* world);
	void GenerateNodeClusters();
	void GetNodesWithinDistance(const AQPResourceNodeBase& node, float distanceSquared,
		TArray<TObjectPtr<AQPResourceNodeBase>>& inout_cluster, TArray<AQPResourceNodeBase*>& inout_remaining) const;

	UPROPERTY()
	TArray<FNodeClusterData> mNodeClusters;
	/** True if levels were loaded or unloaded since the clusters were created. */
	bool mAreClustersOutdated = true;
	bool mIsPressingScan = false;
	bool mIsWaitingForSelectionUI = false;
	/** World time in seconds. */
	double mLastPressedTimeStamp = 0.;
	FDelegateHandle mLevelAddedHandle;
	FDelegateHandle mLevelRemovedHandle;
};
