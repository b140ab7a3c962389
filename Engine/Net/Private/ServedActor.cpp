#include "ServedActor.h"

#include "Components/ActorComponent.h"
#include "GameFramework/Controller.h"
#include "GameFramework/Pawn.h"
#include "Net/Core/PushModel/PushModel.h"
#include "NetGUIDCache.h"

FServedActor::FServedActor(AActor& actor, FNetGUIDCache& cache)
	: Actor(actor)
	, Guid(cache.GetOrAssign(&actor))
	, LevelName(*FNetGUIDCache::GetLevelName(actor.GetLevel(), actor.GetWorld()))
	, Location(actor.GetActorLocation())
	, Cache(cache)
{
	Actor.ServedActor = this;
}

FServedActor::~FServedActor()
{
	for (const FPart& part : Parts)
	{
		part.Object->ResetOwner(this);
	}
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

bool FServedActor::IsQuiet() const
{
	return !bIsRestless && !bCompareAll && KnownActorVersion == Actor.ReplicatedPartsVersion;
}

void FServedActor::LookAt(uint32 pass)
{
	if (LookedAtIn != pass)
	{
		LookedAtIn = pass;
		Location = Actor.GetActorLocation();
		bIsReady = IsReady();
		bWantsSleep = WantsSleep();
	}
}

bool FServedActor::IsSettled(const FSentActor& sent)
{
	return !sent.Parts.ContainsByPredicate([](const FSentActor::FPart& part) { return !part.Replicator.IsSettled(); });
}

/** Returns true if the actor or one of its owners is a pawn or controller. */
static bool MayBelongToPlayer(const AActor& actor)
{
	for (const AActor* owner = &actor; owner; owner = owner->GetOwner())
	{
		if (owner->IsA<APawn>() || owner->IsA<AController>())
		{
			return true;
		}
	}
	return false;
}

void FServedActor::Prepare(uint32 pass)
{
	if (PreparedIn == pass)
	{
		return;
	}
	PreparedIn = pass;
	LookAt(pass);
	IRepChangedPropertyTracker tracker;
	Actor.PreReplication(tracker);
	if (Actor.IsReplicatingMovement() || Actor.GetAttachParentActor() || Actor.AttachmentReplication.AttachParent)
	{
		Actor.GatherCurrentMovement();
		MARK_PROPERTY_DIRTY_FROM_NAME(AActor, ReplicatedMovement, &Actor);
		MARK_PROPERTY_DIRTY_FROM_NAME(AActor, AttachmentReplication, &Actor);
	}
	UNetConnection* const owner = Actor.GetNetConnection();
	const bool isAutonomous = Actor.GetRemoteRole() == ROLE_AutonomousProxy;
	Version += owner != OwningConnection || isAutonomous != bWasAutonomous;
	OwningConnection = owner;
	bWasAutonomous = isAutonomous;
	if (Parts.IsEmpty() || KnownActorVersion != Actor.ReplicatedPartsVersion)
	{
		FindParts();
	}
	// If there are many subobjects, compares only an eighth of them in each net pass. Members marked as changed are always compared.
	constexpr int32 manyParts = 128;
	constexpr uint32 numTurns = 8;
	const bool takesTurns = Parts.Num() > manyParts && !bCompareAll && !bWantsSleep;
	bool hasChanged = false;
	for (int32 index = 0; index < Parts.Num(); ++index)
	{
		const bool isItsTurn = !takesTurns || uint32(index) % numTurns == pass % numTurns;
		hasChanged |= Parts[index].Object->Compare(bCompareAll, isItsTurn);
	}
	Version += hasChanged;
	bCompareAll = false;
	bIsRestless = bHasRestlessParts || Actor.IsReplicatingMovement() || Actor.GetAttachParentActor() || MayBelongToPlayer(Actor);
}

void FServedActor::CompareAll()
{
	for (const FPart& part : Parts)
	{
		Version += part.Object->Compare(true);
	}
}

void FServedActor::FindParts()
{
	KnownActorVersion = Actor.ReplicatedPartsVersion;
	++PartsVersion;
	++Version;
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
	for (const FPart& part : Parts)
	{
		part.Object->ResetOwner(this);
	}
	Parts = MoveTemp(parts);
	bHasRestlessParts = false;
	Referencers.Reset();
	for (const FPart& part : Parts)
	{
		part.Object->SetOwner(this);
		bHasRestlessParts |= part.Object->NeedsLooking();
		if (part.Object->KeepsReferences())
		{
			Referencers.Add(&*part.Object);
		}
	}
}

ENetRelation FServedActor::GetRelation(const UNetConnection* connection) const
{
	if (connection != OwningConnection)
	{
		return ENetRelation::Simulated;
	}
	return Actor.GetRemoteRole() == ROLE_AutonomousProxy ? ENetRelation::Owner : ENetRelation::Owner | ENetRelation::Simulated;
}
