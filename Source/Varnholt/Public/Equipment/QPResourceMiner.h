#pragma once

#include "Equipment/QPEquipment.h"
#include "QPResourceMiner.generated.h"

class AQPResourceNode;
struct FOverlapResult;

/**
 * The tool with which players mine a node by hand. Using a node takes it into the hands.
 *
 * The player's machine and the server follow the mining for themselves: one by what the player looks at, the other by what is in reach.
 * The animation says when a cycle ends, and the server pays once for each, as far as its own clock agrees.
 */
UCLASS()
class VARNHOLT_API AQPResourceMiner : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPResourceMiner();
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** For the player at this machine, who has used the node. */
	UFUNCTION(BlueprintCallable)
	void AttemptAutoEquipAndStartMining(AQPResourceNode* resourceNode);
	/** The player let go of the key. After a short press the mining goes on. */
	UFUNCTION(BlueprintCallable)
	void StopMiningIfNotToggleBased();
	UFUNCTION(BlueprintCallable)
	void ForceStopMining();
	/** The mining animation calls this at the end of each cycle. */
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
	/** Server: what a cycle gives. */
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

	/** Seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mMiningCycleDuration = 3.f;
	/** A key let go within so many seconds keeps on mining until the next press. */
	UPROPERTY(EditDefaultsOnly)
	float mMaximumHoldDurationToToggle = 0.f;
	/** Using a node puts it in the place of what the player holds, for as long as the mining lasts. */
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

	/** What would be mined now. */
	UPROPERTY()
	TObjectPtr<AQPResourceNode> mPendingResourceNode;
	UPROPERTY(ReplicatedUsing = OnRep_ActiveResourceNode)
	TObjectPtr<AQPResourceNode> mActiveResourceNode;
	bool mWantsToMine = false;
	/** This cycle has been paid, or its end told. */
	bool mCycleCompletionReported = false;
	/** A cycle has passed without a report: the server takes one more than the clock allows. */
	bool mIsReportOverdue = false;
	/** The player's machine has it in hand, and the server has not said yet what becomes of that. */
	bool mAwaitsServer = false;
	/** World time; 0 while nobody asks for mining. */
	float mLastPressTime = 0.f;
	float mMiningProgress = 0.f;
};
