#pragma once

#include "ReplicationGraphNodes.h"
#include "QPReplicationGraphNodes.generated.h"

/**
 * Contains the controller, view target and state of one player, and the actors that are relevant for everyone in the streaming levels that
 * the player shows.
 */
UCLASS()
class VARNHOLT_API UQPReplicationGraphNode_AlwaysRelevant_ForConnection
	: public UReplicationGraphNode_AlwaysRelevant_ForConnection
{
	GENERATED_BODY()
public:
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

	void OnLevelVisibilityAdd(FName levelName, UWorld* world) { mVisibleLevels.Add(levelName); }
	void OnLevelVisibilityRemove(FName levelName) { mVisibleLevels.Remove(levelName); }
	void ResetWorldGameWorldState() { mVisibleLevels.Empty(); }

private:
	void AddPlayerState(const FNetViewer& viewer, const FConnectionGatherActorListParameters& params);
	void AddLevelActors(const FNetViewer& viewer, const FConnectionGatherActorListParameters& params);

	/** Streaming levels that are visible to the player. Leaves out levels in which all actors are dormant for this connection. */
	TArray<FName, TInlineAllocator<64>> mVisibleLevels;
	bool mIsPlayerStateInitialized = false;
};

/** Replicates only some of the player states in each frame, in turns, because each player receives the states of all players. */
UCLASS()
class VARNHOLT_API UQPReplicationGraphNode_PlayerStateFrequencyLimiter : public UReplicationGraphNode
{
	GENERATED_BODY()
public:
	UQPReplicationGraphNode_PlayerStateFrequencyLimiter();
	void NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo) override;
	bool NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound = true) override;
	void PrepareForReplication() override;
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;
	void LogNode(FOutputDevice& output, const FString& name) const override;

private:
	int32 mTargetActorsPerFrame = 1;
	FActorRepListRefView mPlayerStates;
	/** The player states, divided into several lists. Each frame replicates the next list. */
	TArray<FActorRepListRefView> mReplicationActorLists;
};

/** Contains actors that are relevant for everyone. Dormant actors are replicated until all clients have received them. */
UCLASS()
class VARNHOLT_API UQPReplicationGraphNode_AlwaysRelevantWithDormancy : public UReplicationGraphNode_ActorList
{
	GENERATED_BODY()
public:
	void AddActor(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	void RemoveActor(const FNewReplicatedActorInfo& actorInfo);

protected:
	UReplicationGraphNode_DormancyNode* GetDormancyNode();
	void OnActorDormancyChanged(
		FActorRepListType actor, FGlobalActorReplicationInfo& globalInfo, ENetDormancy newDormancy, ENetDormancy oldDormancy);

	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_DormancyNode> mDormancyNode;
};

/** Calls IsNetRelevantFor of each actor for each player. This is slow, so the node should contain few actors. */
UCLASS()
class VARNHOLT_API UQPReplicationGraphNode_ConditionallyAlwaysRelevant : public UReplicationGraphNode_ActorList
{
	GENERATED_BODY()
public:
	void NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo) override;
	bool NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound = true) override;
	void NotifyResetAllNetworkActors() override;
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

private:
	FActorRepListRefView mConditionalActors;
};
