#include "Online/QPReplicationGraphNodes.h"

#include "GameFramework/PlayerState.h"
#include "Misc/OutputDevice.h"
#include "Online/QPReplicationGraph.h"
#include "Player/QPPlayerController.h"

#include <algorithm>

static bool IsRelevantFor(const AActor* actor, const FNetViewer& viewer)
{
	return actor->IsNetRelevantFor(viewer.InViewer, viewer.ViewTarget, viewer.ViewLocation);
}

// Actors that are only replicated to one connection

void UQPReplicationGraphNode_AlwaysRelevant_ForConnection::GatherActorListsForConnection(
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
		AddPlayerState(viewer, params);
		AddLevelActors(viewer, params);
	}
	params.OutGatheredReplicationLists.AddReplicationActorList(ReplicationActorList);
}

void UQPReplicationGraphNode_AlwaysRelevant_ForConnection::AddPlayerState(
	const FNetViewer& viewer, const FConnectionGatherActorListParameters& params)
{
	const AQPPlayerController* const controller = Cast<AQPPlayerController>(viewer.InViewer);
	const bool isDue = uint32(params.ConnectionManager.ConnectionOrderNum) % 2 == params.ReplicationFrameNum % 2;
	if (!isDue || !controller || !controller->PlayerState)
	{
		return;
	}
	if (!mIsPlayerStateInitialized)
	{
		params.ConnectionManager.FindOrAddActorInfo(controller->PlayerState).ReplicationPeriodFrame = 1;
		mIsPlayerStateInitialized = true;
	}
	ReplicationActorList.ConditionalAdd(controller->PlayerState);
}

void UQPReplicationGraphNode_AlwaysRelevant_ForConnection::AddLevelActors(
	const FNetViewer& viewer, const FConnectionGatherActorListParameters& params)
{
	const UQPReplicationGraph* const graph = CastChecked<UQPReplicationGraph>(GetGraph());
	const auto isAwake = [&params](FActorRepListType actor)
	{ return !params.ConnectionManager.FindOrAddActorInfo(actor).bDormantOnConnection; };
	for (int32 index = mVisibleLevels.Num() - 1; index >= 0; --index)
	{
		const FActorRepListRefView* const actors = graph->FindStreamingLevelActors(mVisibleLevels[index]);
		if (!actors)
		{
			// There is no list yet, because the client has loaded the level before the server. Keeps the level for later.
			continue;
		}
		if (!actors->IsEmpty() && std::none_of(actors->begin(), actors->end(), isAwake))
		{
			mVisibleLevels.RemoveAtSwap(index);
			continue;
		}
		for (const FActorRepListType actor : *actors)
		{
			if (IsRelevantFor(actor, viewer))
			{
				ReplicationActorList.Add(actor);
			}
		}
	}
}

// Player states

UQPReplicationGraphNode_PlayerStateFrequencyLimiter::UQPReplicationGraphNode_PlayerStateFrequencyLimiter()
{
	bRequiresPrepareForReplicationCall = true;
}

void UQPReplicationGraphNode_PlayerStateFrequencyLimiter::NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo)
{
	mPlayerStates.Add(actorInfo.Actor);
}

bool UQPReplicationGraphNode_PlayerStateFrequencyLimiter::NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool)
{
	return mPlayerStates.RemoveSlow(actorInfo.Actor);
}

void UQPReplicationGraphNode_PlayerStateFrequencyLimiter::PrepareForReplication()
{
	mReplicationActorLists.Reset();
	mReplicationActorLists.AddDefaulted();
	for (const FActorRepListType player : mPlayerStates)
	{
		if (!UReplicationGraph::IsActorValidForReplicationGather(player))
		{
			continue;
		}
		if (mReplicationActorLists.Last().Num() >= mTargetActorsPerFrame)
		{
			mReplicationActorLists.AddDefaulted();
		}
		mReplicationActorLists.Last().Add(player);
	}
}

void UQPReplicationGraphNode_PlayerStateFrequencyLimiter::GatherActorListsForConnection(
	const FConnectionGatherActorListParameters& params)
{
	const uint32 turn = params.ReplicationFrameNum % uint32(mReplicationActorLists.Num());
	params.OutGatheredReplicationLists.AddReplicationActorList(mReplicationActorLists[int32(turn)]);
}

void UQPReplicationGraphNode_PlayerStateFrequencyLimiter::LogNode(FOutputDevice& output, const FString& name) const
{
	output.Logf(TEXT("%s"), *name);
	for (int32 index = 0; index < mReplicationActorLists.Num(); ++index)
	{
		output.Logf(TEXT("Bucket[%d]"), index);
		for (const FActorRepListType actor : mReplicationActorLists[index])
		{
			output.Logf(TEXT("	%s"), *GetNameSafe(actor));
		}
	}
}

// Actors that are relevant for all players

UReplicationGraphNode_DormancyNode* UQPReplicationGraphNode_AlwaysRelevantWithDormancy::GetDormancyNode()
{
	if (!mDormancyNode)
	{
		mDormancyNode = CreateChildNode<UReplicationGraphNode_DormancyNode>();
	}
	return mDormancyNode;
}

void UQPReplicationGraphNode_AlwaysRelevantWithDormancy::AddActor(
	const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo)
{
	if (globalInfo.bWantsToBeDormant)
	{
		GetDormancyNode()->AddDormantActor(actorInfo, globalInfo);
	}
	else
	{
		NotifyAddNetworkActor(actorInfo);
	}
	globalInfo.Events.DormancyChange.AddUObject(
		this, &UQPReplicationGraphNode_AlwaysRelevantWithDormancy::OnActorDormancyChanged);
}

void UQPReplicationGraphNode_AlwaysRelevantWithDormancy::RemoveActor(const FNewReplicatedActorInfo& actorInfo)
{
	FGlobalActorReplicationInfo& globalInfo = GetGraph()->GlobalActorReplicationInfoMap.Get(actorInfo.Actor);
	if (globalInfo.bWantsToBeDormant)
	{
		GetDormancyNode()->RemoveDormantActor(actorInfo, globalInfo);
	}
	else
	{
		NotifyRemoveNetworkActor(actorInfo);
	}
	globalInfo.Events.DormancyChange.RemoveAll(this);
}

void UQPReplicationGraphNode_AlwaysRelevantWithDormancy::OnActorDormancyChanged(
	FActorRepListType actor, FGlobalActorReplicationInfo& globalInfo, ENetDormancy newDormancy, ENetDormancy oldDormancy)
{
	const bool sleeps = newDormancy > DORM_Awake;
	if (sleeps == (oldDormancy > DORM_Awake))
	{
		return;
	}
	const FNewReplicatedActorInfo actorInfo(actor);
	if (sleeps)
	{
		NotifyRemoveNetworkActor(actorInfo);
		GetDormancyNode()->AddDormantActor(actorInfo, globalInfo);
	}
	else
	{
		GetDormancyNode()->RemoveDormantActor(actorInfo, globalInfo);
		NotifyAddNetworkActor(actorInfo);
	}
}

// Actors with their own relevancy check

void UQPReplicationGraphNode_ConditionallyAlwaysRelevant::NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo)
{
	mConditionalActors.Add(actorInfo.Actor);
}

bool UQPReplicationGraphNode_ConditionallyAlwaysRelevant::NotifyRemoveNetworkActor(
	const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound)
{
	const bool wasFound = mConditionalActors.RemoveFast(actorInfo.Actor);
	UE_CLOG(!wasFound && bWarnIfNotFound, LogTemp, Warning,
		TEXT("Attempted to remove %s from list %s but it was not found. (StreamingLevelName == NAME_None)"),
		*GetNameSafe(actorInfo.Actor), *GetFullName());
	return wasFound || !bWarnIfNotFound;
}

void UQPReplicationGraphNode_ConditionallyAlwaysRelevant::NotifyResetAllNetworkActors()
{
	mConditionalActors.Reset();
	Super::NotifyResetAllNetworkActors();
}

void UQPReplicationGraphNode_ConditionallyAlwaysRelevant::GatherActorListsForConnection(
	const FConnectionGatherActorListParameters& params)
{
	ReplicationActorList.Reset();
	for (const FActorRepListType actor : mConditionalActors)
	{
		for (const FNetViewer& viewer : params.Viewers)
		{
			if (IsRelevantFor(actor, viewer))
			{
				ReplicationActorList.Add(actor);
			}
		}
	}
	params.OutGatheredReplicationLists.AddReplicationActorList(ReplicationActorList);
}
