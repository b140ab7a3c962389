#include "ReplicationGraphTypes.h"

#include "Engine/Level.h"
#include "Engine/World.h"
#include "NetGUIDCache.h"

FNewReplicatedActorInfo::FNewReplicatedActorInfo(AActor* actor)
	: Actor(actor)
	, StreamingLevelName(*FNetGUIDCache::GetLevelName(actor->GetLevel(), actor->GetWorld()))
	, Class(actor->GetClass())
{
}

FString FClassReplicationInfo::BuildDebugStringDelta() const
{
	const FClassReplicationInfo plain;
	FString text;
	const auto add = [&text](const TCHAR* name, auto value, auto plainValue)
	{
		if (value != plainValue)
		{
			text += FString::Printf(TEXT("%s: %s "), name, *FString::SanitizeFloat(double(value), 0));
		}
	};
	add(TEXT("DistancePriorityScale"), DistancePriorityScale, plain.DistancePriorityScale);
	add(TEXT("StarvationPriorityScale"), StarvationPriorityScale, plain.StarvationPriorityScale);
	add(TEXT("ReplicationPeriodFrame"), ReplicationPeriodFrame, plain.ReplicationPeriodFrame);
	add(TEXT("FastPath_ReplicationPeriodFrame"), FastPath_ReplicationPeriodFrame, plain.FastPath_ReplicationPeriodFrame);
	add(TEXT("ActorChannelFrameTimeout"), ActorChannelFrameTimeout, plain.ActorChannelFrameTimeout);
	add(TEXT("CullDistance"), CullDistance, plain.CullDistance);
	return text.TrimEnd();
}

const FClassReplicationInfo& FGlobalActorReplicationInfoMap::GetClassInfo(UClass* type)
{
	static const FClassReplicationInfo plain;
	const FClassReplicationInfo* const info = ClassInfos.Get(type);
	return info ? *info : plain;
}

FGlobalActorReplicationInfo& FGlobalActorReplicationInfoMap::Get(FActorRepListType actor)
{
	TUniquePtr<FGlobalActorReplicationInfo>& info = Infos.FindOrAdd(actor);
	if (!info)
	{
		info = MakeUnique<FGlobalActorReplicationInfo>(GetClassInfo(actor->GetClass()));
		info->bWantsToBeDormant = actor->NetDormancy > DORM_Awake;
	}
	return *info;
}

FGlobalActorReplicationInfo* FGlobalActorReplicationInfoMap::Find(FActorRepListType actor) const
{
	const TUniquePtr<FGlobalActorReplicationInfo>* const info = Infos.Find(actor);
	return info ? info->Get() : nullptr;
}

void FGlobalActorReplicationInfoMap::Remove(FActorRepListType actor)
{
	TUniquePtr<FGlobalActorReplicationInfo> info;
	if (!Infos.RemoveAndCopyValue(actor, info))
	{
		return;
	}
	for (const FActorRepListType parent : info->ParentActors)
	{
		Get(parent).DependentActors.RemoveSingle(actor);
	}
	for (const FActorRepListType child : info->DependentActors)
	{
		Get(child).ParentActors.RemoveSingle(actor);
	}
}

void FGlobalActorReplicationInfoMap::AddDependentActor(FActorRepListType parent, FActorRepListType child)
{
	if (IsValid(parent) && IsValid(child))
	{
		Get(parent).DependentActors.AddUnique(child);
		Get(child).ParentActors.AddUnique(parent);
	}
}

void FGlobalActorReplicationInfoMap::RemoveDependentActor(FActorRepListType parent, FActorRepListType child)
{
	if (FGlobalActorReplicationInfo* const info = Find(parent))
	{
		info->DependentActors.RemoveSingle(child);
	}
	if (FGlobalActorReplicationInfo* const info = Find(child))
	{
		info->ParentActors.RemoveSingle(parent);
	}
}
