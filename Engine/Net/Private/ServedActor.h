#pragma once

#include "ObjectReplicator.h"
#include "ReplicationGraphTypes.h"
#include "UObject/CoreNetTypes.h"

class AActor;
class FClientLine;
class FNetGUIDCache;
class FNetServer;
class UNetConnection;

/** Records what one client has received of an actor. */
struct FSentActor
{
	struct FPart
	{
		FNetworkGUID Guid;
		FObjectReplicator Replicator;
		/** Number that changes if the client loses the object and receives it again. See FNetReceipt::Stay. */
		uint32 Stay;
	};

	FPart* FindPart(FNetworkGUID guid)
	{
		return Parts.FindByPredicate([guid](const FPart& part) { return part.Guid == guid; });
	}

	/** The actor itself comes first, then its subobjects. */
	TArray<FPart> Parts;
	/** Value of FServedActor::PartsVersion when the list of subobjects was last sent to the client. */
	uint32 PartsVersion = 0;
	/** Position of the last reliable update, for FNetLine::HasArrived. Updates are sent reliably until this one has arrived. */
	uint64 OrderedPosition = 0;
	double SentAt = 0;
	/** Relation of the client to the actor at the last update, for example whether the player owned the actor. */
	ENetRelation Relation = ENetRelation::None;
	/** Index in FClientLine::Awake. INDEX_NONE while the actor is dormant on the client. */
	int32 AwakeIndex = INDEX_NONE;
};

/** A replicated actor with its replicated subobjects, as the server stores it for all clients. */
class FServedActor
{
public:
	struct FPart
	{
		FReplicatedObject::FRef Object;
		FNetworkGUID Guid;
		ELifetimeCondition Condition;
	};
	/** Data about this actor for one client. Only what the server reads in each frame, the rest is in `Sent`. */
	struct FForClient
	{
		/** Data about the actor's updates to this client. Null if the client does not have the actor. */
		TUniquePtr<FSentActor> Sent;
		/** Value of FServedActor::Version that the client has received completely. 0 while some data still has to be sent. */
		uint32 KnownVersion = 0;
		/** Data that the replication graph stores for this client. */
		FConnectionReplicationActorInfo GraphInfo;
	};

	FServedActor(AActor& actor, FNetGUIDCache& cache);
	~FServedActor();

	// Call LookAt and Prepare before using their results. Further calls in the same net pass have no effect.

	/** Updates the members under "Set by LookAt" below. They decide whether the actor is sent to a client. */
	void LookAt(uint32 pass);
	/** Finds out whether replicated members have changed since the last call, and increments Version if they have. */
	void Prepare(uint32 pass);

	/** Returns true if the actor has begun play and is not being destroyed. */
	bool IsReady() const;
	bool IsServedBy(const FNetGUIDCache& cache) const { return &Cache == &cache; }
	bool WantsSleep() const;
	/** Returns true if only members marked as changed have to be compared. */
	bool IsQuiet() const;
	/** Compares all members, even unmarked ones. Called when a client first receives the actor and needs its current state. */
	void CompareAll();
	FForClient& GetForClient(int32 slot)
	{
		if (UNLIKELY(Clients.Num() <= slot))
		{
			Clients.SetNum(slot + 1);
		}
		return Clients[slot];
	}
	bool HasNews(const FForClient& client) const { return client.KnownVersion != Version; }
	/** Returns true if the client has received all changes that Prepare has found. */
	static bool IsSettled(const FSentActor& sent);
	/** Returns whether the connection's player owns the actor, and whether the client only simulates its movement. */
	ENetRelation GetRelation(const UNetConnection* connection) const;

	AActor& Actor;
	const FNetworkGUID Guid;
	/** Package of the actor's level. NAME_None for the persistent level, which every client has. */
	const FName LevelName;
	/** Objects from Parts for which the garbage collector has to call AddReferencedObjects. */
	TArray<FReplicatedObject*, TInlineAllocator<1>> Referencers;
	/** Indexed by FClientLine::Slot. */
	TArray<FForClient> Clients;
	/** The actor, then its subobjects. Outer objects come before inner ones. */
	TArray<FPart> Parts;
	uint32 PartsVersion = 0;
	/** Incremented with each change that clients may have to receive. */
	uint32 Version = 1;

	// Set by LookAt: state of the actor in the current net pass

	FVector Location;
	bool bIsReady = false;
	bool bWantsSleep = false;
	/** Set by Prepare: true if members can change without being marked as changed. */
	bool bIsRestless = true;

	/** True if the next call of Prepare has to compare all members, even those that are not marked as changed. */
	bool bCompareAll = false;
	/** True if the actor has not changed since the map was loaded. Clients load it with the map, so it is not sent. */
	bool bIsUntouched = false;

	/** Data that the replication graph stores for all clients together. Null until the actor was added to the graph. */
	FGlobalActorReplicationInfo* GlobalInfo = nullptr;
	/** Number of the net pass in which the actor is sent regardless of its update rate. */
	uint32 ForcedPass = 0;
	/** Clients that have the actor and on which it is not dormant. */
	TArray<FClientLine*, TInlineAllocator<2>> Watching;
	/** Index in FNetServer::Restless, the list of actors whose members have to be compared to find changes. */
	int32 RestlessIndex = INDEX_NONE;
	/** Number of the last net pass that added the actor to FNetServer::Changed, the list of actors with possible changes. */
	uint32 ChangedPass = 0;
	/** First frame of the replication graph in which the update rate allows the next update. */
	uint32 DueFrame = 0;
	/** Frame of the replication graph in which the actor is next checked for changes. 0 if no check is planned. */
	uint32 NextLookFrame = 0;
	/** True if a changed actor has to be checked again, because the update rate delays the update for a client. */
	bool bIsAwaited = false;

private:
	void FindParts();

	FNetGUIDCache& Cache;
	bool bHasRestlessParts = false;
	/** Connection of the player who owns the actor. Set by Prepare. */
	UNetConnection* OwningConnection = nullptr;
	bool bWasAutonomous = false;
	uint32 LookedAtIn = 0;
	uint32 PreparedIn = 0;
	uint32 KnownActorVersion = 0;
};
