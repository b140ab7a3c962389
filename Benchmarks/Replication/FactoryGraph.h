#pragma once

#include "GameFramework/PlayerController.h"
#include "ReplicationGraph.h"
#include "SharedBuilding.h"
#include "FactoryGraph.generated.h"

/** Puts buildings into a grid, and replicates all other actors everywhere. */
UCLASS()
class UFactoryGraph : public UReplicationGraph
{
	GENERATED_BODY()

public:
	void InitGlobalActorClassSettings() override
	{
		FClassReplicationInfo near;
		near.SetCullDistance(20000.f);
		GlobalActorReplicationInfoMap.SetClassInfo(ASharedBuilding::StaticClass(), near);
	}
	void InitGlobalGraphNodes() override
	{
		Grid = CreateNewNode<UReplicationGraphNode_GridSpatialization2D>();
		Grid->CellSize = 50000.f;
		Everywhere = CreateNewNode<UReplicationGraphNode_ActorList>();
		AddGlobalGraphNode(Grid);
		AddGlobalGraphNode(Everywhere);
	}
	void InitConnectionGraphNodes(UNetReplicationGraphConnection* connectionManager) override
	{
		AddConnectionGraphNode(CreateNewNode<UReplicationGraphNode_AlwaysRelevant_ForConnection>(), connectionManager);
	}
	void RouteAddNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo) override
	{
		if (actorInfo.Class->IsChildOf(ASharedBuilding::StaticClass()))
		{
			Grid->AddActor_Static(actorInfo, globalInfo);
		}
		else if (!actorInfo.Class->IsChildOf(APlayerController::StaticClass()))
		{
			Everywhere->NotifyAddNetworkActor(actorInfo);
		}
	}

	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_GridSpatialization2D> Grid;
	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_ActorList> Everywhere;
};
