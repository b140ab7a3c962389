#pragma once

#include "Equipment/QPEquipment.h"
#include "Resources/QPResourceNode.h"
#include "QPResourceScanner.generated.h"

class ULevel;

/**
 * Shows its player the way to the next nodes of a resource. Every player has one.
 *
 * The key marks them on the compass for a while; held, it lets the player choose the resource. All of that happens on the player's own
 * machine, the others only see it done.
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

	/** Those that players have earned. */
	UFUNCTION(BlueprintCallable)
	TArray<TSubclassOf<UQPResourceDescriptor>> GetScannableResources() const;
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPResourceDescriptor> GetResourceDescriptorToScanFor() const { return mResourceDescriptorToScanFor; }
	UFUNCTION(BlueprintCallable)
	void SetResourceDescriptorToScanFor(TSubclassOf<UQPResourceDescriptor> resource);
	UFUNCTION(BlueprintCallable)
	void SetPressingScan(bool isPressing) { mIsPressingScan = isPressing; }

	/** The nearest ones that the player can scan for, nearest first. */
	TArray<FNodeClusterData> GetClosetClusters();
	/** Those that are near fall apart into their nodes. */
	void SplitNearbyClusters(TArray<FNodeClusterData>& inout_clusters) const;
	/** For content, with each of those that it is shown. */
	UFUNCTION(BlueprintCallable)
	void CreateResourceNodeRepresentations(const FNodeClusterData& cluster);

	// Content shows these. On the player's own machine, but for the last.

	/** Whether there is a menu now. */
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
	/** Seconds for which the key is held until the menu opens. */
	UPROPERTY(EditDefaultsOnly)
	float mHoldDownDurationForUI = 0.5f;
	/** From one node to the next. */
	UPROPERTY(EditDefaultsOnly)
	float mDistBetweenNodesInCluster = 1000.f;
	UPROPERTY(EditDefaultsOnly)
	float mUnclusterRange = 30000.f;
	/** Seconds. */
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
	/** Nodes have come or gone since. */
	bool mAreClustersOutdated = true;
	bool mIsPressingScan = false;
	bool mIsWaitingForSelectionUI = false;
	/** Seconds of the world. */
	float mLastPressedTimeStamp = 0.f;
	FDelegateHandle mLevelAddedHandle;
	FDelegateHandle mLevelRemovedHandle;
};
