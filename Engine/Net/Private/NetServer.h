#pragma once

#include "Delegates/DelegateHandle.h"
#include "Engine/EngineTypes.h"
#include "NetGUIDCache.h"
#include "ServedActor.h"
#include "Templates/SharedPointer.h"

class AActor;
class FClientLine;
enum class EActorGone : uint8;
class UFunction;
class UNetDriver;
class UReplicationGraph;

/** An actor of the map that is no more. Clients have it until they are told. */
struct FDestroyedActor
{
	FNetName Name;
	FName Level;
	FVector Location;
};

/**
 * The server's half of replication: knows all actors that travel, and decides in each net pass what goes to whom.
 *
 * Actors that sleep are in no list that a pass walks. Game thread.
 */
class FNetServer
{
public:
	explicit FNetServer(UNetDriver& driver);
	~FNetServer();

	const TSharedRef<FNetGUIDCache>& GetCache() const { return Cache; }
	uint32 GetPass() const { return Pass; }
	FServedActor* Find(FNetworkGUID actor) const;
	static FServedActor* Find(const AActor* actor);

	/** All that lives in the world now, and all that comes. */
	void Serve(UWorld& world);
	void Add(AActor& actor);
	/** Clients lose the actor, and it is served no more. */
	void Remove(AActor& actor, EActorGone reason);
	/** Clients keep their copies, with what has changed up to the next net pass. */
	void TearOff(AActor& actor) { TornOffActors.Add(&actor); }
	/** Into the next net pass, whatever its frequency. A sleeping actor is compared as a whole. */
	void Wake(AActor& actor);
	/** Some client may lack something of it: it is looked at in the next pass, whether or not its turn comes. */
	void LookAgain(FServedActor& actor);
	void Call(AActor& actor, UObject* target, UFunction* function, void* parameters);

	/** The first place in lists by client that is free. */
	int32 FindSlot() const;
	/** It has been let in, and loads the map. */
	void OnWelcomed(FClientLine& client);
	/** Whether one more player may come from there by now. It counts as one who does. */
	bool MayJoin(uint32 ip);
	void OnJoined(FClientLine& client);
	void OnLeft(FClientLine& client);
	/** Once in each frame after that, until it answers true: nothing is left of the client, and another may have its slot. */
	bool Forget(FClientLine& client);
	/** Whoever knocks again and again does not fill the log. */
	bool MayTellOfRefusal();
	/** A client has made a streaming level visible, or hidden it. The name is that of its package. */
	void OnLevelShown(FClientLine& client, FName level);
	void OnLevelHidden(FClientLine& client, FName level);

	/** One net pass. */
	void Replicate();

private:
	void OnLevelAdded(ULevel* level, UWorld* world);
	void OnLevelRemoved(ULevel* level, UWorld* world);
	/** A list of their own, for work that may end some of them. */
	TArray<TWeakObjectPtr<AActor>> FindActors(TFunctionRef<bool(const FServedActor&)> isWanted) const;
	void LetTornOffActorsGo();
	void FindViewer(FClientLine& client) const;

	// Without a graph, each actor that is awake is asked for each client.

	void Consider(FServedActor& actor);
	bool IsRelevant(const FServedActor& actor, const FClientLine& client) const;
	/** Those that slept before the client came. */
	void MeetSleepers(FClientLine& client);

	// With a graph, its nodes offer actors to each client.

	/** Tells the graph of actors that have come into play. */
	void RouteNewActors();
	/** Which actors may have changed that clients have awake. Long lists are walked by and by, but changes go at once. */
	void FindChanges();
	void GatherFromGraph(FClientLine& client);
	bool IsNear(const FServedActor& actor, const FClientLine& client) const;
	/** For all who have it awake. Those who are not due yet hear of it when they are. */
	void ConsiderChange(FServedActor& actor);
	bool IsDue(const FServedActor& actor) const;
	void LookAgainIn(FServedActor& actor, uint32 frame);
	/** @param parentPriority   of the actor that this one depends on; null for one that a node offers */
	void ConsiderOffer(FClientLine& client, AActor* actor, const float* parentPriority);
	/** Whether there is something to send to the client now; answers its priority. */
	float ConsiderSending(FClientLine& client, FServedActor& actor, const float* parentPriority);
	/** What the client has and was not offered for some time leaves it; sleepers that have arrived whole are left alone. */
	void LetGo(FClientLine& client);

	/** What sleeps goes by and by, in both cases: the nearest first. */
	void OfferSleepers(FClientLine& client);
	void TellDestroyed(FClientLine& client);
	/** By priority, as far as the line bears it. */
	void SendCandidates(FClientLine& client);
	bool MaySendNew(const FClientLine& client) const;
	/** Takes an actor out of the passes once everybody has all of it. */
	void LetSleep(FServedActor& actor);
	/** While no client is there, who could lack something of them. */
	void LetAllSleep();
	void AddAwake(FServedActor& actor);
	void RemoveAwake(FServedActor& actor);
	void RemoveRestless(FServedActor& actor);

	UNetDriver& Driver;
	const TSharedRef<FNetGUIDCache> Cache;
	TMap<FNetworkGUID, TUniquePtr<FServedActor>> Actors;
	TArray<TSharedRef<const FDestroyedActor>> Destroyed;
	TArray<FServedActor*> Awake;
	TArray<TWeakObjectPtr<AActor>> TornOffActors;
	/** Until the end of the pass: what runs in it may destroy actors. */
	TArray<TUniquePtr<FServedActor>> Removed;
	TArray<FClientLine*> Clients;
	UReplicationGraph* Graph = nullptr;
	TArray<TWeakObjectPtr<AActor>> NewActors;
	/** Those in long lists that some client has awake and that have to be compared to find changes. */
	TArray<FServedActor*> Restless;
	/** In this pass. */
	TArray<FServedActor*> Changed;
	/** Who is looked at again, whether or not anything marks it: by the frame of the graph. */
	static constexpr uint32 LongestWait = 32;
	TArray<FNetworkGUID> Again[LongestWait];
	int32 NumFirstPrepared = 0;
	int32 NumNewSent = 0;
	double NewUntil = 0;
	bool bIsInLongList = false;
	uint32 Pass = 0;
	uint32 LastLongWalk = 0;
	/** Long ago at first: see MayTellOfRefusal. */
	double NextRefusalToldAt = -1e9;
	/** From which address, and when: see MayJoin. */
	TArray<TPair<uint32, double>> Joins;
	bool bIsReplicating = false;
	FDelegateHandle LevelAddedHandle;
	FDelegateHandle LevelRemovedHandle;
};
