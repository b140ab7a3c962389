#include "ReplicationGraph.h"

#include "ClientLine.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "NetServer.h"

FConnectionReplicationActorInfo& UNetReplicationGraphConnection::FindOrAddActorInfo(FActorRepListType actor)
{
	FServedActor* const served = FNetServer::Find(actor);
	checkf(served, TEXT("%s is not replicated."), *GetNameSafe(actor));
	return served->GetForClient(static_cast<FClientLine&>(NetConnection->GetLine()).Slot).GraphInfo;
}

void UNetReplicationGraphConnection::OfferSleepingActor(FActorRepListType actor)
{
	FClientLine& client = static_cast<FClientLine&>(NetConnection->GetLine());
	FServedActor& served = *FNetServer::Find(actor);
	FConnectionReplicationActorInfo& info = served.GetForClient(client.Slot).GraphInfo;
	if (client.FindSent(served))
	{
		// The client already has the actor. If the actor is dormant on this connection, the client has its latest changes, too.
		info.bDormantOnConnection ? void() : OfferChangedActor(actor);
	}
	else if (!Exchange(info.bIsAwaited, true))
	{
		client.Sleepers.Add(served, served.GlobalInfo ? served.GlobalInfo->Settings.GetCullDistance() : 0.f);
	}
}

void UNetReplicationGraphConnection::OfferChangedActor(FActorRepListType actor)
{
	FConnectionReplicationActorInfo& info = FindOrAddActorInfo(actor);
	if (!info.bIsOffered)
	{
		info.bIsOffered = true;
		OfferedActors.Add(actor);
	}
}

void UNetReplicationGraphConnection::WithdrawChangedActor(FActorRepListType actor)
{
	if (Exchange(FindOrAddActorInfo(actor).bIsOffered, false))
	{
		OfferedActors.RemoveFast(actor);
	}
}

void UReplicationGraph::AddConnectionGraphNode(UReplicationGraphNode* node, UNetReplicationGraphConnection* connectionManager)
{
	connectionManager->ConnectionGraphNodes.Add(node);
}

UNetReplicationGraphConnection* UReplicationGraph::AddClientConnection(UNetConnection* connection)
{
	UNetReplicationGraphConnection* const manager = NewObject<UNetReplicationGraphConnection>(this);
	manager->NetConnection = connection;
	manager->ConnectionOrderNum = NumConnectionsEver++;
	PendingConnections.Add(manager);
	InitConnectionGraphNodes(manager);
	return manager;
}

void UReplicationGraph::ActivateClientConnection(UNetReplicationGraphConnection* connectionManager)
{
	PendingConnections.Remove(connectionManager);
	Connections.Add(connectionManager);
}

void UReplicationGraph::RemoveClientConnection(UNetConnection* connection)
{
	for (TArray<TObjectPtr<UNetReplicationGraphConnection>>* list : {&Connections, &PendingConnections})
	{
		for (int32 index = list->Num() - 1; index >= 0; --index)
		{
			UNetReplicationGraphConnection* const manager = (*list)[index];
			if (manager->NetConnection != connection)
			{
				continue;
			}
			list->RemoveAt(index);
			for (UReplicationGraphNode* node : GlobalGraphNodes)
			{
				node->NotifyConnectionRemoved(*manager);
			}
			for (UReplicationGraphNode* node : manager->ConnectionGraphNodes)
			{
				node->TearDown();
			}
		}
	}
}

void UReplicationGraph::AddNetworkActor(AActor* actor)
{
	RouteAddNetworkActorToNodes(FNewReplicatedActorInfo(actor), GlobalActorReplicationInfoMap.Get(actor));
}

void UReplicationGraph::RemoveNetworkActor(AActor* actor)
{
	RouteRemoveNetworkActorToNodes(FNewReplicatedActorInfo(actor));
	GlobalActorReplicationInfoMap.Remove(actor);
	for (UNetReplicationGraphConnection* manager : Connections)
	{
		manager->WithdrawChangedActor(actor);
	}
}

void UReplicationGraph::RouteAddNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo&)
{
	for (UReplicationGraphNode* node : GlobalGraphNodes)
	{
		node->NotifyAddNetworkActor(actorInfo);
	}
}

void UReplicationGraph::RouteRemoveNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo)
{
	for (UReplicationGraphNode* node : GlobalGraphNodes)
	{
		node->NotifyRemoveNetworkActor(actorInfo);
	}
}

void UReplicationGraph::NotifyActorDormancyChange(AActor* actor, ENetDormancy oldDormancy)
{
	if (FGlobalActorReplicationInfo* const info = GlobalActorReplicationInfoMap.Find(actor))
	{
		info->bWantsToBeDormant = actor->NetDormancy > DORM_Awake;
		info->Events.DormancyChange.Broadcast(actor, *info, actor->NetDormancy, oldDormancy);
	}
}

void UReplicationGraph::ResetGameWorldState()
{
	for (UReplicationGraphNode* node : GlobalGraphNodes)
	{
		node->NotifyResetAllNetworkActors();
	}
	for (UNetReplicationGraphConnection* manager : Connections)
	{
		for (UReplicationGraphNode* node : manager->ConnectionGraphNodes)
		{
			node->NotifyResetAllNetworkActors();
		}
	}
}

bool UReplicationGraph::IsActorValidForReplicationGather(const AActor* actor)
{
	return IsValid(actor) && !actor->IsActorBeingDestroyed() && actor->GetIsReplicated() && !actor->GetTearOff() &&
		   !(actor->bNetStartup && actor->NetDormancy == DORM_Initial);
}

UWorld* UReplicationGraph::GetWorld() const
{
	return NetDriver ? NetDriver->GetWorld() : nullptr;
}

void UReplicationGraph::Start(UNetDriver& driver)
{
	NetDriver = &driver;
	InitGlobalActorClassSettings();
	InitGlobalGraphNodes();
}

void UReplicationGraph::BeginFrame()
{
	++ReplicationGraphFrame;
	for (UReplicationGraphNode* node : GlobalGraphNodes)
	{
		if (node->GetRequiresPrepareForReplication())
		{
			node->PrepareForReplication();
		}
	}
}

const FGatheredReplicationActorLists& UReplicationGraph::Gather(
	UNetReplicationGraphConnection& connectionManager, const FNetViewer& viewer)
{
	Gathered.Reset();
	Viewers = {viewer};
	const FConnectionGatherActorListParameters params{Viewers, connectionManager, ReplicationGraphFrame, Gathered};
	for (const TArray<TObjectPtr<UReplicationGraphNode>>* nodes : {&GlobalGraphNodes, &connectionManager.ConnectionGraphNodes})
	{
		for (UReplicationGraphNode* node : *nodes)
		{
			node->GatherActorListsForConnection(params);
		}
	}
	Gathered.AddReplicationActorList(connectionManager.OfferedActors);
	return Gathered;
}
