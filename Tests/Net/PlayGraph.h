#pragma once

#include "PlayActors.h"
#include "ReplicationGraph.h"
#include "PlayGraph.generated.h"

/** A cell that offers all its static actors and notes who comes and goes. */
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

/** Spreads actors over nodes as a large game would: by whether they move, sleep or concern everybody. */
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

/** Stands still; goes to the grid whose cells keep all. */
UCLASS()
class APlayPipe : public APlayActor
{
	GENERATED_BODY()
};

/** Tells of its changes by marks, and at most every eighth frame. */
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
