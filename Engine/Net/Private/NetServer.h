#pragma once

#include "Engine/EngineTypes.h"
#include "ServedActor.h"
#include "Templates/SharedPointer.h"

class AActor;
class FClientLine;
class FNetGUIDCache;
enum class EActorGone : uint8;
class UFunction;
class UNetDriver;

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
	FServedActor* Find(const AActor* actor) const;

	void Add(AActor& actor);
	/** Clients lose the actor, and it is served no more. */
	void Remove(AActor& actor, EActorGone reason);
	/** Into the next net pass, whatever its frequency. A sleeping actor is compared as a whole. */
	void Wake(AActor& actor);
	void Call(AActor& actor, UObject* target, UFunction* function, void* parameters);

	/** The first place in lists by client that is free. */
	int32 FindSlot() const;
	void OnJoined(FClientLine& client);
	void OnLeft(FClientLine& client);

	/** One net pass. */
	void Replicate();

private:
	void FindViewer(FClientLine& client) const;
	void Consider(FServedActor& actor);
	bool IsRelevant(const FServedActor& actor, const FClientLine& client) const;
	void OfferSleepers(FClientLine& client);
	/** By priority, as far as the line bears it. */
	void SendCandidates(FClientLine& client);
	/** Takes an actor out of the passes once everybody has all of it. */
	void LetSleep(FServedActor& actor);
	void AddAwake(FServedActor& actor);
	void RemoveAwake(FServedActor& actor);

	UNetDriver& Driver;
	const TSharedRef<FNetGUIDCache> Cache;
	TMap<FNetworkGUID, TUniquePtr<FServedActor>> Actors;
	TArray<FServedActor*> Awake;
	/** Until the end of the pass: what runs in it may destroy actors. */
	TArray<TUniquePtr<FServedActor>> Removed;
	TArray<FClientLine*> Clients;
	uint32 Pass = 0;
	bool bIsReplicating = false;
};
