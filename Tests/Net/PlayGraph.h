#pragma once

#include "PlayActors.h"
#include "ReplicationGraph.h"
#include "PlayGraph.generated.h"

/** A grid cell that offers all its static actors, and records which are added and removed. */
UCLASS()
class UPlayCell : public UReplicationGraphNode_GridCell
{
	GENERATED_BODY()

public:
	TArray<FString> Events;

protected:
	void OnStaticActorPutIntoCell(const FNewReplicatedActorInfo& actorInfo) override;
	void OnStaticActorRemovedFromCell(const FNewReplicatedActorInfo& actorInfo) override;
};

/** Distributes actors over nodes as a large game does: by whether they move, are dormant or are relevant to everybody. */
UCLASS()
class UPlayGraph : public UReplicationGraph
{
	GENERATED_BODY()

public:
	void InitGlobalActorClassSettings() override;
	void InitGlobalGraphNodes() override;
	void InitConnectionGraphNodes(UNetReplicationGraphConnection* connectionManager) override;
	void RouteAddNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo) override;
	void RouteRemoveNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo) override;

	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_GridSpatialization2D> Grid;
	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_GridSpatialization2D> KeepingGrid;
	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_ActorList> Everywhere;
};

/** Does not move. Added to the grid whose cells keep all actors. */
UCLASS()
class APlayPipe : public APlayActor
{
	GENERATED_BODY()
};

/** Marks changed members as dirty, and is replicated at most every eighth frame. */
UCLASS()
class APlayGauge : public AActor
{
	GENERATED_BODY()

public:
	APlayGauge() { SetReplicates(true); }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void Show(int32 value);

	UPROPERTY(Replicated)
	int32 Shown = 0;
};
