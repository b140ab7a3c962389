#pragma once

#include "GameFramework/Info.h"
#include "ReplicationGraphNodes.h"
#include "ReplicationGraph.generated.h"

class UNetDriver;

/** Data that a replication graph stores for one client. */
UCLASS(Transient)
class ENGINE_API UNetReplicationGraphConnection : public UObject
{
	GENERATED_BODY()

public:
	/** Returns the actor's data for this connection, valid until the next call. Creates it on first use. The actor has to be replicated. */
	FConnectionReplicationActorInfo& FindOrAddActorInfo(FActorRepListType actor);
	/** Offers a dormant actor that the client does not have yet. It is sent once, when the player is near. Nearer actors come first. */
	void OfferSleepingActor(FActorRepListType actor);
	/** Offers a dormant actor that has changed. The offer ends when the client has the actor's current state. */
	void OfferChangedActor(FActorRepListType actor);
	void WithdrawChangedActor(FActorRepListType actor);

	UPROPERTY()
	TObjectPtr<UNetConnection> NetConnection;
	/** Number of the connection in its graph. Counted from 0, in the order in which the clients connected. */
	int32 ConnectionOrderNum = 0;

	/** Called when the client has made a streaming level visible, or has hidden it. */
	DECLARE_MULTICAST_DELEGATE_TwoParams(FOnClientVisibleLevelNameAdd, FName, UWorld*);
	FOnClientVisibleLevelNameAdd OnClientVisibleLevelNameAdd;
	DECLARE_MULTICAST_DELEGATE_OneParam(FOnClientVisibleLevelNameRemove, FName);
	FOnClientVisibleLevelNameRemove OnClientVisibleLevelNameRemove;

	const TArray<TObjectPtr<UReplicationGraphNode>>& GetConnectionGraphNodes() const { return ConnectionGraphNodes; }

private:
	friend class UReplicationGraph;

	UPROPERTY()
	TArray<TObjectPtr<UReplicationGraphNode>> ConnectionGraphNodes;
	FActorRepListRefView OfferedActors;
};

/**
 * Decides in each net pass which actors are offered to which client. Game thread only.
 *
 * Subclasses create the nodes, and assign each actor to one of them. The net driver skips offered actors that are dormant, not due yet or
 * too far away. It sends the others by priority.
 */
UCLASS(Abstract, Config = Engine, Transient)
class ENGINE_API UReplicationGraph : public UObject
{
	GENERATED_BODY()

public:
	// Set-up. InitGlobalActorClassSettings and InitGlobalGraphNodes are called once, in this order. InitConnectionGraphNodes is called once
	// for each client.

	virtual void InitGlobalActorClassSettings() {}
	virtual void InitGlobalGraphNodes() {}
	virtual void InitConnectionGraphNodes(UNetReplicationGraphConnection* connectionManager) {}

	// Called when an actor is added, removed, or becomes dormant or active

	virtual void AddNetworkActor(AActor* actor);
	virtual void RemoveNetworkActor(AActor* actor);
	virtual void RouteAddNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	virtual void RouteRemoveNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo);
	virtual void NotifyActorDormancyChange(AActor* actor, ENetDormancy oldDormancy);
	/** Removes everything that belonged to the previous world. */
	virtual void ResetGameWorldState();

	// Functions and data for subclasses

	template <typename T>
	T* CreateNewNode()
	{
		return NewObject<T>(this);
	}
	void AddGlobalGraphNode(UReplicationGraphNode* node) { GlobalGraphNodes.Add(node); }
	void AddConnectionGraphNode(UReplicationGraphNode* node, UNetReplicationGraphConnection* connectionManager);
	/** Reserves bandwidth for actors that a client does not have yet. They are sent even if the connection has no capacity left. */
	void SetActorDiscoveryBudget(int32 kilobytesPerSecond) { ActorDiscoveryBudget = kilobytesPerSecond; }
	static bool IsActorValidForReplicationGather(const AActor* actor);

	/** Number of net passes so far. In each net pass, the server sends changes to its clients. */
	uint32 GetReplicationGraphFrame() const { return ReplicationGraphFrame; }
	UWorld* GetWorld() const final;
	UNetDriver* GetNetDriver() const { return NetDriver; }

	FGlobalActorReplicationInfoMap GlobalActorReplicationInfoMap;
	UPROPERTY()
	TObjectPtr<UNetDriver> NetDriver;
	UPROPERTY()
	TArray<TObjectPtr<UNetReplicationGraphConnection>> Connections;
	/** Clients that are still loading the map. */
	UPROPERTY()
	TArray<TObjectPtr<UNetReplicationGraphConnection>> PendingConnections;

	// Functions that the net driver calls

	void Start(UNetDriver& driver);
	UNetReplicationGraphConnection* AddClientConnection(UNetConnection* connection);
	void ActivateClientConnection(UNetReplicationGraphConnection* connectionManager);
	void RemoveClientConnection(UNetConnection* connection);
	void BeginFrame();
	/** Collects the actors that the nodes offer to one connection. The result is valid until the next call. */
	const FGatheredReplicationActorLists& Gather(UNetReplicationGraphConnection& connectionManager, const FNetViewer& viewer);
	int32 GetActorDiscoveryBudget() const { return ActorDiscoveryBudget; }
	float GetDestructionInfoMaxDistanceSquared() const { return DestructInfoMaxDistanceSquared; }

protected:
	/**
	 * Maximum distance at which clients are notified about destroyed map actors, in cm. 0 means no limit. Subclasses have to set both
	 * members.
	 */
	float DestructInfoMaxDistance = 0.f;
	float DestructInfoMaxDistanceSquared = 0.f;

	UPROPERTY()
	TArray<TObjectPtr<UReplicationGraphNode>> GlobalGraphNodes;

private:
	uint32 ReplicationGraphFrame = 0;
	int32 ActorDiscoveryBudget = 0;
	int32 NumConnectionsEver = 0;
	FGatheredReplicationActorLists Gathered;
	TArray<FNetViewer> Viewers;
};

/** Does nothing. The class exists because settings refer to it. */
UCLASS(NotPlaceable, Transient)
class ENGINE_API AReplicationGraphDebugActor : public AInfo
{
	GENERATED_BODY()
};
