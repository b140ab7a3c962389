#include "PlayGraph.h"

#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"

void APlayGauge::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(APlayGauge, Shown, FDoRepLifetimeParams{.bIsPushBased = true});
}

void APlayGauge::Show(int32 value)
{
	Shown = value;
	MARK_PROPERTY_DIRTY_FROM_NAME(APlayGauge, Shown, this);
}

void UPlayCell::OnStaticActorPutIntoCell(const FNewReplicatedActorInfo& actorInfo)
{
	Events.Add(TEXT("Put ") + actorInfo.Actor->GetName());
}

void UPlayCell::OnStaticActorRemovedFromCell(const FNewReplicatedActorInfo& actorInfo)
{
	Events.Add(TEXT("Removed ") + actorInfo.Actor->GetName());
}

void UPlayGraph::InitGlobalActorClassSettings()
{
	// Offers all actors for replication in each pass, instead of a part of them.
	UReplicationGraphNode_ActorListFrequencyBuckets::DefaultSettings.NumBuckets = 1;
	FClassReplicationInfo near;
	near.SetCullDistance(1000.f);
	GlobalActorReplicationInfoMap.SetClassInfo(APlayActor::StaticClass(), near);
	FClassReplicationInfo seldom;
	seldom.ReplicationPeriodFrame = 8;
	GlobalActorReplicationInfoMap.SetClassInfo(APlayGauge::StaticClass(), seldom);
	DestructInfoMaxDistance = 5000.f;
	DestructInfoMaxDistanceSquared = 5000.f * 5000.f;
}

void UPlayGraph::InitGlobalGraphNodes()
{
	Grid = CreateNewNode<UReplicationGraphNode_GridSpatialization2D>();
	KeepingGrid = CreateNewNode<UReplicationGraphNode_GridSpatialization2D>();
	Grid->CellSize = KeepingGrid->CellSize = 2000.f;
	KeepingGrid->CreateCellNodeOverride = [](UReplicationGraphNode_GridSpatialization2D* parent)
	{
		UPlayCell* const cell = parent->CreateChildNode<UPlayCell>();
		cell->bKeepAllStaticActors = true;
		return cell;
	};
	Everywhere = CreateNewNode<UReplicationGraphNode_ActorList>();
	AddGlobalGraphNode(Grid);
	AddGlobalGraphNode(KeepingGrid);
	AddGlobalGraphNode(Everywhere);
}

void UPlayGraph::InitConnectionGraphNodes(UNetReplicationGraphConnection* connectionManager)
{
	Super::InitConnectionGraphNodes(connectionManager);
	AddConnectionGraphNode(CreateNewNode<UReplicationGraphNode_AlwaysRelevant_ForConnection>(), connectionManager);
}

void UPlayGraph::RouteAddNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo)
{
	if (actorInfo.Class->IsChildOf(APlayPipe::StaticClass()))
	{
		KeepingGrid->AddActor_Static(actorInfo, globalInfo);
	}
	else if (actorInfo.Class->IsChildOf(APlayActor::StaticClass()))
	{
		Grid->AddActor_Dormancy(actorInfo, globalInfo);
	}
	else if (!actorInfo.Class->IsChildOf(APlayerController::StaticClass()))
	{
		Everywhere->NotifyAddNetworkActor(actorInfo);
	}
}

void UPlayGraph::RouteRemoveNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo)
{
	if (actorInfo.Class->IsChildOf(APlayPipe::StaticClass()))
	{
		KeepingGrid->RemoveActor_Static(actorInfo);
	}
	else if (actorInfo.Class->IsChildOf(APlayActor::StaticClass()))
	{
		Grid->RemoveActor_Dormancy(actorInfo);
	}
	else if (!actorInfo.Class->IsChildOf(APlayerController::StaticClass()))
	{
		Everywhere->NotifyRemoveNetworkActor(actorInfo);
	}
}
