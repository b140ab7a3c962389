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

/** A map actor that was destroyed on the server. Clients still have the actor until the server notifies them. */
struct FDestroyedActor
{
	FNetName Name;
	FName Level;
	FVector Location;
};

/** Server side of replication. Decides in each net pass what is sent to which client. Game thread only. */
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
	/** Stops replicating the actor, and tells the clients the reason. */
	void Remove(AActor& actor, EActorGone reason);
	/** Stops replicating the actor in the next net pass. Clients keep the actor, with all changes up to this pass. */
	void TearOff(AActor& actor) { TornOffActors.Add(&actor); }
	/** Sends the actor's changes in the next net pass. Dormant actors are compared completely, because their dirty flags may be missing. */
	void Wake(AActor& actor);
	/** Checks the actor again in the next net pass, because a client may not have received all of the actor's data. */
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
	/** Deletes a part of the client's data. Called once a frame until it returns true. Only then may the slot be reused. */
	bool Forget(FClientLine& client);
	/** Returns true if another refused connection can be logged. Prevents repeated attempts from filling the log. */
	bool MayLogRefusal();
	/** Called when a client has made streaming levels visible, or has hidden them. `levels` contains the names of their packages. */
	void OnLevelsShown(FClientLine& client, const TSet<FName>& levels);
	void OnLevelsHidden(FClientLine& client, const TSet<FName>& levels);

	/** For tests. See UNetDriver::FindUnmarkedChanges. */
	void FindUnmarked(TFunctionRef<void(const UObject&, const FProperty&)> report) const;

	/** Runs one net pass, which sends new and changed actors to each client. */
	void Replicate();

private:
	void OnLevelAdded(ULevel* level, UWorld* world);
	void OnLevelRemoved(ULevel* level, UWorld* world);
	/** Returns the matching actors. The result is a copy, because the caller may destroy actors while it iterates. */
	TArray<TWeakObjectPtr<AActor>> FindActors(TFunctionRef<bool(const FServedActor&)> isWanted) const;
	void LetTornOffActorsGo();
	void FindViewer(FClientLine& client) const;

	/** Adds actors to the graph after they have begun play. */
	void RouteNewActors();
	/** Finds changed actors that may be sent in this net pass. */
	void FindChanges();
	void GatherFromGraph(FClientLine& client);
	bool IsNear(const FServedActor& actor, const FClientLine& client) const;
	/** Queues the changed actor for each client that should receive it now. Other clients get the change later. */
	void ConsiderChange(FServedActor& actor);
	bool IsDue(const FServedActor& actor) const;
	void LookAgainIn(FServedActor& actor, uint32 frame);
	/** Queues an actor that the graph has selected for the client, and its dependent actors. */
	void ConsiderOffer(FClientLine& client, AActor* actor, const float* parentPriority);
	/** Queues the actor if there is something to send to the client now. Returns the actor's priority. */
	float ConsiderSending(FClientLine& client, FServedActor& actor, const float* parentPriority);
	/** Tells the client to remove actors that the graph no longer selects for it. */
	void LetGo(FClientLine& client);

	/** Sends dormant actors in small portions, the nearest first. */
	void OfferSleepers(FClientLine& client);
	void TellDestroyed(FClientLine& client);
	/** Sends the queued actors by priority, as far as the connection has capacity. */
	void SendCandidates(FClientLine& client);
	bool MaySendNew(const FClientLine& client) const;
	void RemoveRestless(FServedActor& actor);

	UNetDriver& Driver;
	const TSharedRef<FNetGUIDCache> Cache;
	TMap<FNetworkGUID, TUniquePtr<FServedActor>> Actors;
	TArray<TSharedRef<const FDestroyedActor>> Destroyed;
	TArray<TWeakObjectPtr<AActor>> TornOffActors;
	/** Data of removed actors. Kept until the end of the net pass, which may still use it. */
	TArray<TUniquePtr<FServedActor>> Removed;
	TArray<FClientLine*> Clients;
	/** Selects the actors for each client. */
	UReplicationGraph* const Graph;
	TArray<TWeakObjectPtr<AActor>> NewActors;
	/** Actors that need regular checks, because some of their changes set no dirty flag. */
	TArray<FServedActor*> Restless;
	/** Actors that may have changed. The current net pass checks them. */
	TArray<FServedActor*> Changed;
	static constexpr uint32 LongestWait = 32;
	/** Actors that a later net pass has to check again. Again[F % LongestWait] is for frame F. */
	TArray<FNetworkGUID> Again[LongestWait];
	int32 NumFirstPrepared = 0;
	int32 NumNewSent = 0;
	double NewUntil = 0;
	bool bIsInLongList = false;
	uint32 Pass = 0;
	/** Number of the last net pass that has sorted many dormant actors. */
	uint32 LastLongSort = 0;
	/** Before this time, MayLogRefusal returns false. */
	double NextRefusalLogTime = -1e9;
	/** A client that has joined within the last minute. Used by MayJoin. */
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
