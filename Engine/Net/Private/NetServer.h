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

/** A map actor that was destroyed on the server. Clients have the actor until they are notified. */
struct FDestroyedActor
{
	FNetName Name;
	FName Level;
	FVector Location;
};

/**
 * Server side of replication. Registers all replicated actors, and decides in each net pass what is sent to which client.
 *
 * Dormant actors are in none of the lists that a pass walks over. Game thread only.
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

	/** Starts to replicate a world: registers its actors, now and whenever a level is added. */
	void Serve(UWorld& world);
	void Add(AActor& actor);
	/** Stops replicating the actor, and tells the clients why. */
	void Remove(AActor& actor, EActorGone reason);
	/** Stops replicating the actor in the next net pass. Clients keep it, with all changes up to then. */
	void TearOff(AActor& actor) { TornOffActors.Add(&actor); }
	/** Makes the actor due in the next net pass, whatever its update frequency. A dormant actor is compared completely. */
	void Wake(AActor& actor);
	/** Checks the actor again in the next pass, because some client may not have received all of it. */
	void LookAgain(FServedActor& actor);
	void Call(AActor& actor, UObject* target, UFunction* function, void* parameters);

	/** Returns the lowest FClientLine::Slot that is free. */
	int32 FindSlot() const;
	/** Called when the client has been accepted and starts to load the map. */
	void OnWelcomed(FClientLine& client);
	/** Returns false if too many clients from this address have joined in the last minute. */
	bool MayJoin(uint32 ip);
	void OnJoined(FClientLine& client);
	void OnLeft(FClientLine& client);
	/**
	 * Deletes what actors store about a client that has left. Called once a frame until it returns true: then everything is deleted, and
	 * another client may get the slot.
	 */
	bool Forget(FClientLine& client);
	/** Returns true if another refused connection may be logged. Repeated attempts must not fill the log. */
	bool MayLogRefusal();
	/** Called when a client has made a streaming level visible, or has hidden it. `level` is the name of its package. */
	void OnLevelShown(FClientLine& client, FName level);
	void OnLevelHidden(FClientLine& client, FName level);

	/** Runs one net pass. */
	void Replicate();

private:
	void OnLevelAdded(ULevel* level, UWorld* world);
	void OnLevelRemoved(ULevel* level, UWorld* world);
	/** Returns the matching actors as a separate list, because handling them may destroy some. */
	TArray<TWeakObjectPtr<AActor>> FindActors(TFunctionRef<bool(const FServedActor&)> isWanted) const;
	void LetTornOffActorsGo();
	void FindViewer(FClientLine& client) const;

	// Without a replication graph: each actor that is awake is checked for each client

	void Consider(FServedActor& actor);
	bool IsRelevant(const FServedActor& actor, const FClientLine& client) const;
	/** Adds all actors that were dormant before the client joined to its Sleepers. */
	void AddInitialSleepers(FClientLine& client);

	// With a replication graph: its nodes offer actors to each client

	/** Tells the graph about actors that have come into play. */
	void RouteNewActors();
	/**
	 * Finds actors that may have changed and are awake on some client. Without this, a changed actor in a long list would have to wait
	 * until its part of the list is offered.
	 */
	void FindChanges();
	void GatherFromGraph(FClientLine& client);
	bool IsNear(const FServedActor& actor, const FClientLine& client) const;
	/** Queues a changed actor for the clients on which it is awake. Clients for which the actor is not due yet get the change later. */
	void ConsiderChange(FServedActor& actor);
	bool IsDue(const FServedActor& actor) const;
	void LookAgainIn(FServedActor& actor, uint32 frame);
	/** @param parentPriority   priority of the actor that this one depends on; null if a node offers this one */
	void ConsiderOffer(FClientLine& client, AActor* actor, const float* parentPriority);
	/** Queues the actor if there is something to send to the client now. Returns the actor's priority. */
	float ConsiderSending(FClientLine& client, FServedActor& actor, const float* parentPriority);
	/** Removes actors from the client that were not offered for some time. Dormant actors that have arrived completely stay. */
	void LetGo(FClientLine& client);

	/** Sends dormant actors little by little, the nearest first. Used with and without a replication graph. */
	void OfferSleepers(FClientLine& client);
	void TellDestroyed(FClientLine& client);
	/** Sends the queued actors by priority, as far as the connection has capacity. */
	void SendCandidates(FClientLine& client);
	bool MaySendNew(const FClientLine& client) const;
	/** Removes a dormant actor from the net passes once all clients have received all of it. */
	void LetSleep(FServedActor& actor);
	/** Removes all dormant actors from the net passes. Called while no client is connected. */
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
	/** Kept until the end of the pass, because code that runs in the pass may destroy actors. */
	TArray<TUniquePtr<FServedActor>> Removed;
	TArray<FClientLine*> Clients;
	UReplicationGraph* Graph = nullptr;
	TArray<TWeakObjectPtr<AActor>> NewActors;
	/** Actors in long lists that are awake on some client and can change without a mark, so that they have to be compared. */
	TArray<FServedActor*> Restless;
	/** Actors to be checked for changes in this pass. */
	TArray<FServedActor*> Changed;
	/**
	 * Actors that are checked again in a later frame, whether or not they are marked. The index is the frame of the graph modulo
	 * LongestWait.
	 */
	static constexpr uint32 LongestWait = 32;
	TArray<FNetworkGUID> Again[LongestWait];
	int32 NumFirstPrepared = 0;
	int32 NumNewSent = 0;
	double NewUntil = 0;
	bool bIsInLongList = false;
	uint32 Pass = 0;
	uint32 LastLongWalk = 0;
	/** Starts far in the past, so that the first refusals are all logged (see MayLogRefusal). */
	double NextRefusalLogTime = -1e9;
	/** Joins of the last minute, for MayJoin. */
	struct FJoin
	{
		uint32 Ip;
		double Time;
	};
	TArray<FJoin> RecentJoins;
	bool bIsReplicating = false;
	FDelegateHandle LevelAddedHandle;
	FDelegateHandle LevelRemovedHandle;
};
