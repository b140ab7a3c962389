#pragma once

#include "ReplicationGraph.h"
#include "TestGraph.generated.h"

/** Offers each client the actors whose IsNetRelevantFor returns true for its player. */
UCLASS()
class UTestGraphNode : public UReplicationGraphNode_ActorList
{
	GENERATED_BODY()

public:
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

private:
	/** Actors for the connection that is currently handled. */
	FActorRepListRefView Relevant;
};

/** Replication graph for an FNetBench whose options set neither GameInstance nor Graph. */
UCLASS()
class UTestGraph : public UReplicationGraph
{
	GENERATED_BODY()

public:
	void InitGlobalGraphNodes() override { AddGlobalGraphNode(CreateNewNode<UTestGraphNode>()); }
};
