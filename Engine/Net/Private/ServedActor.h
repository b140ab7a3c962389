#pragma once

#include "ObjectReplicator.h"
#include "ReplicationGraphTypes.h"
#include "UObject/CoreNetTypes.h"

class AActor;
class FClientLine;
class FNetGUIDCache;
class FNetServer;
class UNetConnection;

/** What one client has of an actor. */
struct FSentActor
{
	struct FPart
	{
		FNetworkGUID Guid;
		FObjectReplicator Replicator;
		/** FNetReceipt::Stay */
		uint32 Stay;
	};

	FPart* FindPart(FNetworkGUID guid)
	{
		return Parts.FindByPredicate([guid](const FPart& part) { return part.Guid == guid; });
	}

	/** The actor itself comes first. */
	TArray<FPart> Parts;
	/** FServedActor::PartsVersion when the client was last told what there is. */
	uint32 PartsVersion = 0;
	/** Behind the last update that went in the ordered stream. */
	uint64 OrderedPosition = 0;
	/** When something was last sent. */
	double SentAt = 0;
	/** What the client was to the actor then. */
	ENetRelation Relation = ENetRelation::None;
	/** With a graph, while awake: the actor's place in FClientLine::Awake. */
	int32 AwakeIndex = INDEX_NONE;
};

/** A replicated actor with everything below it that is replicated too, as the server knows it for all clients. */
class FServedActor
{
public:
	struct FPart
	{
		FReplicatedObject::FRef Object;
		FNetworkGUID Guid;
		ELifetimeCondition Condition;
	};
	/** What is looked at for a client in each pass. The rest is behind the pointer. */
	struct FForClient
	{
		/** Null where the client does not have the actor. */
		TUniquePtr<FSentActor> Sent;
		/** The client has all there was at this version; 0 while some part has more to say. */
		uint32 KnownVersion = 0;
		/** When the actor last concerned the client. */
		float RelevantAt = 0.f;
		/** Says also without a graph whether the client's copy sleeps. */
		FConnectionReplicationActorInfo GraphInfo;
	};

	FServedActor(AActor& actor, FNetGUIDCache& cache);
	~FServedActor();

	// Two steps in each net pass, for whoever needs them first.

	/** What decides whether it concerns a client. */
	void LookAt(uint32 pass);
	/** Brings everything up to date that is compared or written. */
	void Prepare(uint32 pass);

	/** In the game, and not about to leave it. */
	bool IsReady() const;
	bool IsServedBy(const FNetGUIDCache& cache) const { return &Cache == &cache; }
	bool WantsSleep() const;
	/** Marks would have told of any change. */
	bool IsQuiet() const;
	/** Also what changed without a mark: whoever gets the actor anew gets its present state. */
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
	/** Whether a client has everything that the last comparison found. */
	static bool IsSettled(const FSentActor& sent);
	/** Whoever owns the actor may move it ahead of the server; for all others it is simulated. */
	ENetRelation GetRelation(const UNetConnection* connection) const;

	AActor& Actor;
	const FNetworkGUID Guid;
	/** Of its level; none for the persistent one, which everybody has. */
	const FName LevelName;
	/** Parts that collections have to ask for references. */
	TArray<FReplicatedObject*, TInlineAllocator<1>> Referencers;
	/** By FClientLine::Slot. */
	TArray<FForClient> Clients;
	/** The actor, then what lies below it: outer before inner. */
	TArray<FPart> Parts;
	uint32 PartsVersion = 0;
	/** Counts whatever clients may have to be told. */
	uint32 Version = 1;

	// As LookAt found it.

	FVector Location;
	bool bIsReady = false;
	bool bWantsSleep = false;
	/** As of the last preparation: it has to be compared to find changes. All others tell of theirs by marks. */
	bool bIsRestless = true;

	/** Everything is compared next time, marked or not. */
	bool bCompareAll = false;
	/** Of the map and asleep from the start: unknown to clients until its first flush. */
	bool bIsUntouched = false;

	// With a graph: what it keeps for all clients, null before it was told; and the pass in which the actor is due in any case.

	FGlobalActorReplicationInfo* GlobalInfo = nullptr;
	uint32 ForcedPass = 0;
	/** The clients that have it awake, its place among those that are compared for them, and the pass for which changes are known. */
	TArray<FClientLine*, TInlineAllocator<2>> Watching;
	int32 RestlessIndex = INDEX_NONE;
	uint32 ChangedPass = 0;
	/** Frames of the graph: no client is due before the first, and the actor is looked at again in the second. */
	uint32 DueFrame = 0;
	uint32 NextLookFrame = 0;
	/** Some client was not due when it changed. */
	bool bIsAwaited = false;

	// Without one: its place in FNetServer's list of those that are awake, and when it is looked at again (0 = in the next pass).

	int32 AwakeIndex = INDEX_NONE;
	double NextUpdate = 0;

private:
	void FindParts();

	FNetGUIDCache& Cache;
	bool bHasRestlessParts = false;
	/** The player at the end of the owner chain, as of the last preparation. */
	UNetConnection* OwningConnection = nullptr;
	bool bWasAutonomous = false;
	uint32 LookedAtIn = 0;
	uint32 PreparedIn = 0;
	uint32 KnownActorVersion = 0;
};
