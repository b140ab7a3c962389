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
	/** Has the present state and is left alone until the actor wakes. */
	bool bIsAsleep = false;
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

	FServedActor(AActor& actor, FNetGUIDCache& cache);
	~FServedActor();

	/** In the game, and not about to leave it. */
	bool IsReady() const;
	bool WantsSleep() const;
	/** Brings everything up to date that is compared or written. Does its work once in each net pass. */
	void Prepare(uint32 pass);
	/** Also what changed without a mark: whoever gets the actor anew gets its present state. */
	void CompareAll();
	/** Whoever owns the actor may move it ahead of the server; for all others it is simulated. */
	/** Whether a client has everything that the last comparison found. */
	static bool IsSettled(const FSentActor& sent);
	ENetRelation GetRelation(const UNetConnection* connection) const;

	AActor& Actor;
	const FNetworkGUID Guid;
	/** Of its level; none for the persistent one, which everybody has. */
	const FName LevelName;
	/** The actor, then what lies below it: outer before inner. */
	TArray<FPart> Parts;
	uint32 PartsVersion = 0;
	/** Counts whatever clients may have to be told. */
	uint32 Version = 1;
	/** What is looked at in each pass, side by side for all clients; the rest is behind the pointer. */
	struct FForClient
	{
		/** Null where the client does not have the actor. */
		TUniquePtr<FSentActor> Sent;
		/** The client has all there was at this version. */
		uint32 KnownVersion = 0;
		/** When the actor last concerned the client. */
		float RelevantAt = 0.f;
	};
	/** By FClientLine::Slot. */
	TArray<FForClient> Clients;
	bool HasNews(const FForClient& client) const { return client.KnownVersion != Version || bHasDeltas; }
	/** The player at the end of the owner chain, as of the last preparation. */
	UNetConnection* OwningConnection = nullptr;
	/** When it is looked at again; 0 = in the next pass. */
	double NextUpdate = 0;
	/** What the graph keeps of it for all clients, and for each; null and empty without a graph. */
	FGlobalActorReplicationInfo* GlobalInfo = nullptr;
	FConnectionReplicationActorInfo& GetGraphInfo(int32 slot);
	/** Its place in FNetServer's list of those that are awake. */
	int32 AwakeIndex = INDEX_NONE;
	/** The pass in which it is looked at, due or not. */
	uint32 ForcedPass = 0;
	/** Everything is compared next time, marked or not. */
	bool bCompareAll = false;
	/** Of the map and asleep from the start: unknown to clients until its first flush. */
	bool bIsUntouched = false;

private:
	void FindParts();
	bool bHasDeltas = false;
	bool bWasAutonomous = false;
	TArray<FConnectionReplicationActorInfo> GraphInfos;

	FNetGUIDCache& Cache;
	uint32 PreparedIn = 0;
	uint32 KnownActorVersion = 0;
};
