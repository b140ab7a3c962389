#include "ServedActor.h"

#include "Components/ActorComponent.h"
#include "GameFramework/Actor.h"
#include "NetGUIDCache.h"

FServedActor::FServedActor(AActor& actor, FNetGUIDCache& cache)
	: Actor(actor)
	, Guid(cache.GetOrAssign(&actor))
	, LevelName(*FNetGUIDCache::GetLevelName(actor.GetLevel(), actor.GetWorld()))
	, Cache(cache)
{
	Actor.ServedActor = this;
}

FServedActor::~FServedActor()
{
	Actor.ServedActor = nullptr;
}

bool FServedActor::IsReady() const
{
	return Actor.HasActorBegunPlay() && !Actor.IsPendingKillPending();
}

bool FServedActor::WantsSleep() const
{
	return Actor.NetDormancy > DORM_Awake;
}

FConnectionReplicationActorInfo& FServedActor::GetGraphInfo(int32 slot)
{
	if (GraphInfos.Num() <= slot)
	{
		GraphInfos.SetNum(slot + 1);
	}
	return GraphInfos[slot];
}

bool FServedActor::IsSettled(const FSentActor& sent)
{
	return !sent.Parts.ContainsByPredicate([](const FSentActor::FPart& part) { return !part.Replicator.IsSettled(); });
}

void FServedActor::Prepare(uint32 pass)
{
	if (PreparedIn == pass)
	{
		return;
	}
	PreparedIn = pass;
	IRepChangedPropertyTracker tracker;
	Actor.PreReplication(tracker);
	if (Actor.IsReplicatingMovement() || Actor.GetAttachParentActor() || Actor.AttachmentReplication.AttachParent)
	{
		Actor.GatherCurrentMovement();
	}
	OwningConnection = Actor.GetNetConnection();
	if (Parts.IsEmpty() || KnownActorVersion != Actor.ReplicatedPartsVersion)
	{
		FindParts();
	}
	for (FPart& part : Parts)
	{
		part.Object->Compare(bCompareAll);
	}
	bCompareAll = false;
}

void FServedActor::FindParts()
{
	KnownActorVersion = Actor.ReplicatedPartsVersion;
	++PartsVersion;
	TArray<FPart> parts;
	const auto add = [&](UObject* object, ELifetimeCondition condition)
	{
		const FNetworkGUID guid = Cache.GetOrAssign(object);
		if (guid.IsValid())
		{
			parts.Add({FReplicatedObject::Get(object), guid, condition});
		}
	};
	add(&Actor, COND_None);
	for (UActorComponent* component : Actor.GetComponents())
	{
		if (component->GetIsReplicated())
		{
			add(component, COND_None);
		}
	}
	for (const AActor::FReplicatedSubObject& object : Actor.ReplicatedSubObjects)
	{
		if (UObject* const alive = object.Object.Get())
		{
			add(alive, object.Condition);
		}
	}
	const auto getDepth = [](const FPart& part)
	{
		int32 depth = 0;
		for (const UObject* outer = part.Object->GetObject(); !outer->IsA<AActor>(); outer = outer->GetOuter())
		{
			++depth;
		}
		return depth;
	};
	parts.StableSort([&](const FPart& a, const FPart& b) { return getDepth(a) < getDepth(b); });
	Parts = MoveTemp(parts);
}

ENetRelation FServedActor::GetRelation(const UNetConnection* connection) const
{
	if (connection != OwningConnection)
	{
		return ENetRelation::Simulated;
	}
	return Actor.GetRemoteRole() == ROLE_AutonomousProxy ? ENetRelation::Owner : ENetRelation::Owner | ENetRelation::Simulated;
}

bool FServedActor::HasNews(const FSentActor& sent, ENetRelation relation) const
{
	return sent.PartsVersion != PartsVersion || sent.Relation != relation ||
		   sent.Parts.ContainsByPredicate([=](const FSentActor::FPart& part) { return part.Replicator.HasNews(relation); });
}
