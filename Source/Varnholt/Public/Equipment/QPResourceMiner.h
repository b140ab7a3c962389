#pragma once

#include "Equipment/QPEquipment.h"
#include "QPResourceMiner.generated.h"

class AQPResourceNode;
struct FOverlapResult;

/**
 * Tool for mining a resource node by hand. Using a node equips the tool.
 *
 * The player's computer and the server track the mining separately. The player's computer mines the node that the player looks at. The
 * server only checks that the node is within reach. The mining animation on the player's computer reports the end of each cycle. The server
 * then gives the player the resources, unless the report comes sooner than a cycle can end.
 */
UCLASS()
class VARNHOLT_API AQPResourceMiner : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPResourceMiner();
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Called on the player's computer when the player uses a resource node. */
	UFUNCTION(BlueprintCallable)
	void AttemptAutoEquipAndStartMining(AQPResourceNode* resourceNode);
	/** Called when the player releases the use key. Stops the mining, unless a short press has switched it on. */
	UFUNCTION(BlueprintCallable)
	void StopMiningIfNotToggleBased();
	UFUNCTION(BlueprintCallable)
	void ForceStopMining();
	/** Called by the mining animation at the end of each cycle. */
	UFUNCTION(BlueprintCallable)
	void LocalCompleteMiningCycle();
	UFUNCTION(BlueprintPure)
	bool IsMining() const { return mActiveResourceNode != nullptr; }
	UFUNCTION(BlueprintPure)
	AQPResourceNode* GetMiningResourceNode() const { return mActiveResourceNode; }

protected:
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;
	void WasEquipped_Implementation() override;
	void WasUnEquipped_Implementation() override;

	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnStartedMining();
	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnStoppedMining(AQPResourceNode* oldResourceNode);
	UFUNCTION(BlueprintImplementableEvent)
	void K2_OnMiningCycleCompleted();
	/** Server: gives the player the resources of one cycle. */
	UFUNCTION(BlueprintNativeEvent)
	void Server_GiveMiningRewards();
	virtual void Server_GiveMiningRewards_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void OnPendingResourceNodeChanged(AQPResourceNode* previousNode);
	virtual void OnPendingResourceNodeChanged_Implementation(AQPResourceNode* previousNode);

	UFUNCTION(Server, Reliable)
	void Server_AttemptAutoEquipAndStartMining(AQPResourceNode* resourceNode);
	UFUNCTION(Server, Reliable)
	void Server_ClientStartedMining(AQPResourceNode* resourceNode);
	UFUNCTION(Server, Reliable)
	void Server_MiningCycleCompleted();
	UFUNCTION(Client, Reliable)
	void Client_ForceStopMining();
	UFUNCTION(Client, Reliable)
	void Client_StartServerGuidedMining(AQPResourceNode* resourceNode);
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_MiningCycleCompleted();

	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mMiningCycleDuration = 3.f;
	/** If the key is released within this time, in seconds, the mining continues until the next press. */
	UPROPERTY(EditDefaultsOnly)
	float mMaximumHoldDurationToToggle = 0.f;
	/** True if the tool is unequipped when the player stops mining. False if it stays in the player's hands. */
	UPROPERTY(EditDefaultsOnly)
	bool mOverrideEquipment = true;

private:
	void RequestMining();
	void DropRequest();
	void UpdatePendingResourceNode(AQPResourceNode* preferredNode);
	void UpdateActiveMining(float dt, bool forceStop);
	void StopActiveMining();
	bool OverlapForResourceNode(TArray<FOverlapResult>& out_overlaps) const;
	bool IsHeldLong() const;
	void PutAwayAfterMining();
	UFUNCTION()
	void OnRep_ActiveResourceNode(AQPResourceNode* previousNode);

	/** Node that the player would start to mine by pressing the key. */
	UPROPERTY()
	TObjectPtr<AQPResourceNode> mPendingResourceNode;
	UPROPERTY(ReplicatedUsing = OnRep_ActiveResourceNode)
	TObjectPtr<AQPResourceNode> mActiveResourceNode;
	bool mWantsToMine = false;
	/** Client: true if the end of the current cycle was reported. Server: true if the player has received the resources of this cycle. */
	bool mCycleCompletionReported = false;
	/** Server: true if the client's report about an earlier cycle is still missing. The current cycle then accepts two reports. */
	bool mIsReportOverdue = false;
	/** Client: true until the server answers the request to start mining. The answer can arrive before or after the tool is equipped. */
	bool mIsRequestPending = false;
	/** True while the player's computer waits for the server to start the mining or to unequip the tool. */
	bool mAwaitsServer = false;
	/** World time at which the player last pressed the key for mining, in seconds. DropRequest resets it to 0. */
	double mLastPressTime = 0.;
	float mMiningProgress = 0.f;
};
