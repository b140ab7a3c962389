#pragma once

#include "GameFramework/Info.h"
#include "ReplicationGraphNodes.h"
#include "ReplicationGraph.generated.h"

class UNetDriver;

/** A client, as the graph knows it. */
UCLASS(Transient)
class ENGINE_API UNetReplicationGraphConnection : public UObject
{
	GENERATED_BODY()

public:
	/** Made on first use, and valid until the next call. The actor has to be a replicated one. */
	FConnectionReplicationActorInfo& FindOrAddActorInfo(FActorRepListType actor);
	/** A sleeping actor. The client gets it once, as soon as its player is near and the line has room; nearer ones go first. */
	void OfferSleepingActor(FActorRepListType actor);
	/** A sleeping actor that the client has and that has changed: it is offered until the client has its present state. */
	void OfferChangedActor(FActorRepListType actor);
	void WithdrawChangedActor(FActorRepListType actor);

	UPROPERTY()
	TObjectPtr<UNetConnection> NetConnection;
	/** Counts the connections of a graph. */
	int32 ConnectionOrderNum = 0;

	/** The client has made a streaming level visible, or hidden it. */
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
 * Says which actors are offered to whom in each net pass. The net driver makes one when it starts listening, if its configuration names
 * a class; without one, each actor is asked for each client. Game thread of the server.
 *
 * Subclasses make the nodes, and route each actor to one of them. Of what the nodes offer, the driver leaves out what sleeps, what is
 * not due and what is too far away, and sends the rest by priority.
 */
UCLASS(Abstract, Config = Engine, Transient)
class ENGINE_API UReplicationGraph : public UObject
{
	GENERATED_BODY()

public:
	// Set-up, once each in this order; then once for each client.

	virtual void InitGlobalActorClassSettings() {}
	virtual void InitGlobalGraphNodes() {}
	virtual void InitConnectionGraphNodes(UNetReplicationGraphConnection* connectionManager) {}

	// Actors, as they come into play and leave it.

	virtual void AddNetworkActor(AActor* actor);
	virtual void RemoveNetworkActor(AActor* actor);
	virtual void RouteAddNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	virtual void RouteRemoveNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo);
	virtual void NotifyActorDormancyChange(AActor* actor, ENetDormancy oldDormancy);
	/** Forgets what belonged to the last world. */
	virtual void ResetGameWorldState();

	// For subclasses.

	template <typename T>
	T* CreateNewNode()
	{
		return NewObject<T>(this);
	}
	void AddGlobalGraphNode(UReplicationGraphNode* node) { GlobalGraphNodes.Add(node); }
	void AddConnectionGraphNode(UReplicationGraphNode* node, UNetReplicationGraphConnection* connectionManager);
	/** Kilobytes a second that are kept for actors new to a client, however much there is to say about others. */
	void SetActorDiscoveryBudget(int32 kilobytesPerSecond) { ActorDiscoveryBudget = kilobytesPerSecond; }
	static bool IsActorValidForReplicationGather(const AActor* actor);

	/** Counts the net passes. */
	uint32 GetReplicationGraphFrame() const { return ReplicationGraphFrame; }
	UWorld* GetWorld() const final;
	UNetDriver* GetNetDriver() const { return NetDriver; }

	FGlobalActorReplicationInfoMap GlobalActorReplicationInfoMap;
	UPROPERTY()
	TObjectPtr<UNetDriver> NetDriver;
	UPROPERTY()
	TArray<TObjectPtr<UNetReplicationGraphConnection>> Connections;
	/** Clients that still load the map. */
	UPROPERTY()
	TArray<TObjectPtr<UNetReplicationGraphConnection>> PendingConnections;

	// For the net driver.

	void Start(UNetDriver& driver);
	UNetReplicationGraphConnection* AddClientConnection(UNetConnection* connection);
	void ActivateClientConnection(UNetReplicationGraphConnection* connectionManager);
	void RemoveClientConnection(UNetConnection* connection);
	void BeginFrame();
	/** What all nodes offer to one connection. Valid until the next call. */
	const FGatheredReplicationActorLists& Gather(UNetReplicationGraphConnection& connectionManager, const FNetViewer& viewer);
	int32 GetActorDiscoveryBudget() const { return ActorDiscoveryBudget; }
	float GetDestructionInfoMaxDistanceSquared() const { return DestructInfoMaxDistanceSquared; }

protected:
	/** How far from its player a client is told of destroyed actors of the map; 0 = everywhere. Set both. */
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

/** Shows what a graph does, where somebody draws it. Nobody does here: the class is for settings that name it. */
UCLASS(NotPlaceable, Transient)
class ENGINE_API AReplicationGraphDebugActor : public AInfo
{
	GENERATED_BODY()
};
