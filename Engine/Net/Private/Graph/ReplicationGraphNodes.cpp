#include "ReplicationGraphNodes.h"

#include "Engine/World.h"
#include "Misc/OutputDevice.h"
#include "ReplicationGraph.h"

UReplicationGraph* UReplicationGraphNode::GetGraph() const
{
	return static_cast<UReplicationGraph*>(GetOuter());
}

UWorld* UReplicationGraphNode::GetWorld() const
{
	return IsTemplate() ? nullptr : GetGraph()->GetWorld();
}

void UReplicationGraphNode::NotifyResetAllNetworkActors()
{
	for (UReplicationGraphNode* child : AllChildNodes)
	{
		child->NotifyResetAllNetworkActors();
	}
}

void UReplicationGraphNode::GatherActorListsForConnection(const FConnectionGatherActorListParameters& params)
{
	for (UReplicationGraphNode* child : AllChildNodes)
	{
		child->GatherActorListsForConnection(params);
	}
}

void UReplicationGraphNode::NotifyConnectionRemoved(UNetReplicationGraphConnection& connectionManager)
{
	for (UReplicationGraphNode* child : AllChildNodes)
	{
		child->NotifyConnectionRemoved(connectionManager);
	}
}

void UReplicationGraphNode::TearDown()
{
	for (UReplicationGraphNode* child : AllChildNodes)
	{
		child->TearDown();
	}
	AllChildNodes.Reset();
	MarkAsGarbage();
}

void UReplicationGraphNode::LogNode(FOutputDevice& output, const FString& name) const
{
	output.Logf(TEXT("%s"), *name);
	for (const UReplicationGraphNode* child : AllChildNodes)
	{
		child->LogNode(output, child->GetName());
	}
}

static bool WarnOfMissing(const UReplicationGraphNode* node, const FNewReplicatedActorInfo& actorInfo, bool wasFound, bool warn)
{
	UE_CLOG(!wasFound && warn, LogNet, Warning, TEXT("%s does not have %s"), *node->GetFullName(), *GetNameSafe(actorInfo.Actor));
	return wasFound;
}

void UReplicationGraphNode_ActorList::NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo)
{
	ReplicationActorList.Add(actorInfo.Actor);
}

bool UReplicationGraphNode_ActorList::NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound)
{
	return WarnOfMissing(this, actorInfo, ReplicationActorList.RemoveFast(actorInfo.Actor), bWarnIfNotFound);
}

void UReplicationGraphNode_ActorList::NotifyResetAllNetworkActors()
{
	ReplicationActorList.Reset();
	Super::NotifyResetAllNetworkActors();
}

void UReplicationGraphNode_ActorList::GatherActorListsForConnection(const FConnectionGatherActorListParameters& params)
{
	params.OutGatheredReplicationLists.AddReplicationActorList(ReplicationActorList);
	Super::GatherActorListsForConnection(params);
}

void UReplicationGraphNode_ActorList::TearDown()
{
	ReplicationActorList.Reset();
	Super::TearDown();
}

void UReplicationGraphNode_ActorList::LogNode(FOutputDevice& output, const FString& name) const
{
	Super::LogNode(output, name);
	for (const FActorRepListType actor : ReplicationActorList)
	{
		output.Logf(TEXT("	%s"), *GetNameSafe(actor));
	}
}

UReplicationGraphNode_ActorListFrequencyBuckets::FSettings UReplicationGraphNode_ActorListFrequencyBuckets::DefaultSettings;

UReplicationGraphNode_ActorListFrequencyBuckets::UReplicationGraphNode_ActorListFrequencyBuckets()
{
	Buckets.SetNum(FMath::Max(1, DefaultSettings.NumBuckets));
}

void UReplicationGraphNode_ActorListFrequencyBuckets::NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo)
{
	FActorRepListRefView* smallest = &Buckets[0];
	for (FActorRepListRefView& bucket : Buckets)
	{
		smallest = bucket.Num() < smallest->Num() ? &bucket : smallest;
	}
	// Offers a new actor in the next net pass, if possible. Otherwise, clients would never see a projectile that hits something at once.
	constexpr int32 MostMore = 8;
	FActorRepListRefView& next = Buckets[int32((GetGraph()->GetReplicationGraphFrame() + 1) % uint32(Buckets.Num()))];
	(next.Num() <= smallest->Num() + MostMore ? next : *smallest).Add(actorInfo.Actor);
}

bool UReplicationGraphNode_ActorListFrequencyBuckets::NotifyRemoveNetworkActor(
	const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound)
{
	bool wasFound = false;
	for (FActorRepListRefView& bucket : Buckets)
	{
		wasFound = wasFound || bucket.RemoveFast(actorInfo.Actor);
	}
	return WarnOfMissing(this, actorInfo, wasFound, bWarnIfNotFound);
}

void UReplicationGraphNode_ActorListFrequencyBuckets::NotifyResetAllNetworkActors()
{
	for (FActorRepListRefView& bucket : Buckets)
	{
		bucket.Reset();
	}
	Super::NotifyResetAllNetworkActors();
}

void UReplicationGraphNode_ActorListFrequencyBuckets::GatherActorListsForConnection(
	const FConnectionGatherActorListParameters& params)
{
	params.OutGatheredReplicationLists.AddReplicationActorList(
		Buckets[int32(params.ReplicationFrameNum % uint32(Buckets.Num()))]);
	Super::GatherActorListsForConnection(params);
}

UReplicationGraphNode_DynamicSpatialFrequency::FSettings UReplicationGraphNode_DynamicSpatialFrequency::DefaultSettings = {{
	{0.7f, 0.1f, 0.7f, 1, 6},
	{0.f, 0.1f, 0.5f, 1, 10},
	{-1.f, 0.05f, 0.4f, 2, 15},
}};

uint32 UReplicationGraphNode_DynamicSpatialFrequency::FindPeriod(const FNetViewer& viewer, const AActor& actor) const
{
	const float cullDistance =
		GetGraph()->GlobalActorReplicationInfoMap.Get(const_cast<AActor*>(&actor)).Settings.GetCullDistance();
	const FVector way = actor.GetActorLocation() - viewer.ViewLocation;
	const double distance = way.Size();
	if (&actor == viewer.ViewTarget || cullDistance <= 0.f || distance < 1)
	{
		return 1;
	}
	const double dot = (way | viewer.ViewDir) / distance;
	for (const FSpatializationZone& zone : GetSettings().ZoneSettings)
	{
		if (dot >= zone.MinDotProduct)
		{
			const double share = (distance / cullDistance - zone.MinDistPct) / (zone.MaxDistPct - zone.MinDistPct);
			return uint32(FMath::Lerp(double(zone.MinRepPeriod), double(zone.MaxRepPeriod), FMath::Clamp(share, 0., 1.)));
		}
	}
	return 1;
}

void UReplicationGraphNode_DynamicSpatialFrequency::GatherActorListsForConnection(
	const FConnectionGatherActorListParameters& params)
{
	for (const FActorRepListType actor : ReplicationActorList)
	{
		uint32 period = UINT32_MAX;
		for (const FNetViewer& viewer : params.Viewers)
		{
			period = FMath::Min(period, FindPeriod(viewer, *actor));
		}
		params.ConnectionManager.FindOrAddActorInfo(actor).ReplicationPeriodFrame = period;
	}
	Super::GatherActorListsForConnection(params);
}

void UReplicationGraphNode_DormancyNode::AddDormantActor(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo&)
{
	NotifyAddNetworkActor(actorInfo);
}

void UReplicationGraphNode_DormancyNode::RemoveDormantActor(
	const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo&)
{
	NotifyRemoveNetworkActor(actorInfo);
}

void UReplicationGraphNode_DormancyNode::NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo)
{
	DormantActors.Add(actorInfo.Actor);
}

bool UReplicationGraphNode_DormancyNode::NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound)
{
	const int32 last = DormantActors.Num() - 1;
	const int32 place = DormantActors.RemoveAndGetPlace(actorInfo.Actor);
	for (auto& [manager, numTold] : NumTold)
	{
		if (place == INDEX_NONE || numTold <= place)
		{
			continue;
		}
		if (numTold > last)
		{
			--numTold;
		}
		else
		{
			// The last actor has moved to `place`, which this connection has already passed. So the connection gets this actor now.
			manager->OfferSleepingActor(DormantActors[place]);
		}
	}
	return WarnOfMissing(this, actorInfo, place != INDEX_NONE, bWarnIfNotFound);
}

void UReplicationGraphNode_DormancyNode::NotifyResetAllNetworkActors()
{
	DormantActors.Reset();
	NumTold.Empty();
	Super::NotifyResetAllNetworkActors();
}

void UReplicationGraphNode_DormancyNode::NotifyConnectionRemoved(UNetReplicationGraphConnection& connectionManager)
{
	NumTold.Remove(&connectionManager);
	Super::NotifyConnectionRemoved(connectionManager);
}

void UReplicationGraphNode_DormancyNode::GatherActorListsForConnection(const FConnectionGatherActorListParameters& params)
{
	// Limits the number of actors that are offered in one pass, because this node may contain a whole factory.
	constexpr int32 maxPerPass = 8192;
	int32& numTold = NumTold.FindOrAdd(&params.ConnectionManager);
	for (const int32 end = FMath::Min(DormantActors.Num(), numTold + maxPerPass); numTold < end; ++numTold)
	{
		params.ConnectionManager.OfferSleepingActor(DormantActors[numTold]);
	}
	Super::GatherActorListsForConnection(params);
}

void UReplicationGraphNode_AlwaysRelevant_ForConnection::GatherActorListsForConnection(
	const FConnectionGatherActorListParameters& params)
{
	ReplicationActorList.Reset();
	for (const FNetViewer& viewer : params.Viewers)
	{
		for (AActor* const actor : {viewer.InViewer, viewer.ViewTarget})
		{
			if (actor)
			{
				ReplicationActorList.ConditionalAdd(actor);
			}
		}
	}
	Super::GatherActorListsForConnection(params);
}
