#include "NetServer.h"

#include "ClientLine.h"
#include "Engine/Level.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "ReplicationGraph.h"
#include "Turns.h"

namespace
{
	/** Maximum number of actors per frame whose data about a client that has left is deleted. */
	constexpr int32 ForgottenPerPass = 1024;
}

FNetServer::FNetServer(UNetDriver& driver)
	: Driver(driver), Cache(MakeShared<FNetGUIDCache>(true)), Graph(driver.GetReplicationGraph())
{
	LevelAddedHandle = FWorldDelegates::LevelAddedToWorld.AddRaw(this, &FNetServer::OnLevelAdded);
	LevelRemovedHandle = FWorldDelegates::PreLevelRemovedFromWorld.AddRaw(this, &FNetServer::OnLevelRemoved);
}

FNetServer::~FNetServer()
{
	FWorldDelegates::LevelAddedToWorld.Remove(LevelAddedHandle);
	FWorldDelegates::PreLevelRemovedFromWorld.Remove(LevelRemovedHandle);
}

void FNetServer::Serve(UWorld& world)
{
	Cache->SetWorld(&world);
	Graph->Start(Driver);
	for (ULevel* level : world.GetLevels())
	{
		OnLevelAdded(level, &world);
	}
}

void FNetServer::OnLevelAdded(ULevel* level, UWorld* world)
{
	for (int32 index = 0; world == Driver.GetWorld() && index < level->Actors.Num(); ++index)
	{
		if (AActor* const actor = level->Actors[index])
		{
			Add(*actor);
		}
	}
}

void FNetServer::OnLevelRemoved(ULevel* level, UWorld* world)
{
	if (!level || world != Driver.GetWorld())
	{
		return;
	}
	for (AActor* actor : level->Actors)
	{
		if (actor)
		{
			Remove(*actor, EActorGone::Irrelevant);
		}
	}
	// Forgets which actors of the level were destroyed. They exist again when the level is loaded again.
	const FName name(*FNetGUIDCache::GetLevelName(level, world));
	Destroyed.RemoveAll([name](const TSharedRef<const FDestroyedActor>& actor) { return actor->Level == name; });
}

FServedActor* FNetServer::Find(FNetworkGUID actor) const
{
	const TUniquePtr<FServedActor>* const found = Actors.Find(actor);
	return found ? found->Get() : nullptr;
}

void FNetServer::FindUnmarked(TFunctionRef<void(const UObject&, const FProperty&)> report) const
{
	for (const auto& [guid, actor] : Actors)
	{
		const FServedActor& served = *actor;
		const bool isSent =
			Clients.ContainsByPredicate([&](const FClientLine* client) { return client->FindSent(served) != nullptr; });
		if (!isSent || served.bCompareAll || !IsValid(&served.Actor))
		{
			continue;
		}
		const bool isDormant = served.WantsSleep() && served.Watching.IsEmpty();
		for (const FServedActor::FPart& part : served.Parts)
		{
			part.Object->FindUnmarked(isDormant, [&](const FProperty& member) { report(*part.Object->GetObject(), member); });
		}
	}
}

FServedActor* FNetServer::Find(const AActor* actor)
{
	return actor ? actor->ServedActor : nullptr;
}

void FNetServer::Add(AActor& actor)
{
	if (Find(&actor) || !actor.GetIsReplicated() || actor.GetTearOff())
	{
		return;
	}
	TUniquePtr<FServedActor> served = MakeUnique<FServedActor>(actor, *Cache);
	if (!served->Guid.IsValid())
	{
		return;
	}
	served->bIsUntouched = actor.bNetStartup && actor.NetDormancy == DORM_Initial;
	if (!served->bIsUntouched)
	{
		NewActors.Add(&actor);
	}
	Actors.Add(served->Guid, MoveTemp(served));
}

void FNetServer::Remove(AActor& actor, EActorGone reason)
{
	FServedActor* const served = Find(&actor);
	if (!served || !served->GlobalInfo)
	{
		// The graph may have an entry even for an actor that was never added.
		Graph->GlobalActorReplicationInfoMap.Remove(&actor);
	}
	// Clients have to remove a destroyed actor of a streaming level, even if `served` is null.
	const bool isOfLevel = actor.GetIsReplicated() && actor.GetLevel() && actor.GetLevel() != Driver.GetWorld()->PersistentLevel;
	TSharedPtr<FDestroyedActor> destroyed;
	if (actor.IsNameStableForNetworking() && reason == EActorGone::Destroyed && (served || isOfLevel))
	{
		const FName level = served ? served->LevelName : FName(*FNetGUIDCache::GetLevelName(actor.GetLevel(), Driver.GetWorld()));
		destroyed = MakeShared<FDestroyedActor>(FDestroyedActor{{}, level, actor.GetActorLocation()});
		Cache->FindName(&actor, destroyed->Name);
		Destroyed.Add(destroyed.ToSharedRef());
	}
	for (FClientLine* client : Clients)
	{
		const bool isTold = served && client->SendActorGone(*served, reason);
		// Clients that do not have the level yet are notified in OnLevelsShown, after they have loaded it.
		if (!isTold && destroyed && client->HasLevel(destroyed->Level))
		{
			client->Destroyed.Add(destroyed.ToSharedRef());
		}
	}
	if (!served)
	{
		return;
	}
	RemoveRestless(*served);
	if (served->GlobalInfo)
	{
		Graph->RemoveNetworkActor(&actor);
	}
	TUniquePtr<FServedActor> removed;
	Actors.RemoveAndCopyValue(served->Guid, removed);
	if (bIsReplicating)
	{
		Removed.Add(MoveTemp(removed));
	}
}

void FNetServer::RemoveRestless(FServedActor& actor)
{
	if (actor.RestlessIndex != INDEX_NONE)
	{
		Restless.Last()->RestlessIndex = actor.RestlessIndex;
		Restless.RemoveAtSwap(actor.RestlessIndex, 1, false);
		actor.RestlessIndex = INDEX_NONE;
	}
}

void FNetServer::Wake(AActor& actor)
{
	FServedActor* const served = Find(&actor);
	if (!served)
	{
		return;
	}
	served->ForcedPass = Pass + 1;
	served->bCompareAll |= served->WantsSleep();
	if (Exchange(served->bIsUntouched, false))
	{
		NewActors.Add(&actor);
	}
	LookAgain(*served);
	for (FClientLine* client : Clients)
	{
		if (client->FindSent(*served) && served->Clients[client->Slot].GraphInfo.bDormantOnConnection)
		{
			client->SetAwake(*served, true);
			client->GraphConnection->OfferChangedActor(&actor);
		}
	}
}

void FNetServer::Call(AActor& actor, UObject* target, UFunction* function, void* parameters)
{
	if (!function->HasAnyFunctionFlags(FUNC_NetMulticast))
	{
		for (FClientLine* client : Clients)
		{
			if (&client->GetConnection() == actor.GetNetConnection())
			{
				client->SendCall(target, function, parameters);
			}
		}
		return;
	}
	// Skips clients without the object. They will receive it in its new state.
	for (FClientLine* client : Clients)
	{
		if (client->Knows(target))
		{
			client->SendCall(target, function, parameters);
		}
	}
}

int32 FNetServer::FindSlot() const
{
	int32 slot = 0;
	const auto isTaken = [&](const UNetConnection* connection)
	{ return static_cast<const FClientLine&>(connection->GetLine()).Slot == slot; };
	while (Driver.ClientConnections.ContainsByPredicate(isTaken))
	{
		++slot;
	}
	return slot;
}

void FNetServer::OnWelcomed(FClientLine& client)
{
	client.GraphConnection = Graph->AddClientConnection(&client.GetConnection());
}

bool FNetServer::MayJoin(uint32 ip)
{
	// Limits the joins from one address per minute, because repeated joins could fill the memory.
	constexpr double seconds = 60.;
	constexpr int32 mostFromAddress = 100;
	const double begin = Driver.GetTime() - seconds;
	RecentJoins.RemoveAll([begin](const FJoin& join) { return join.Time < begin; });
	int32 count = 0;
	for (const FJoin& join : RecentJoins)
	{
		count += join.Ip == ip;
	}
	return count < mostFromAddress;
}

void FNetServer::OnJoined(FClientLine& client)
{
	Clients.Add(&client);
	RecentJoins.Add({client.Address.Ip, Driver.GetTime()});
	Graph->ActivateClientConnection(client.GraphConnection);
	OnLevelsShown(client, {NAME_None});
}

bool FNetServer::MayLogRefusal()
{
	// Limits the number of lines. Otherwise, repeated attempts could fill the disk.
	constexpr double secondsBetween = 10.;
	constexpr double mostAtOnce = 20.;
	const double now = Driver.GetTime();
	NextRefusalLogTime = FMath::Max(NextRefusalLogTime, now - secondsBetween * mostAtOnce);
	const bool mayLog = now >= NextRefusalLogTime;
	NextRefusalLogTime += mayLog ? secondsBetween : 0.;
	return mayLog;
}

void FNetServer::OnLeft(FClientLine& client)
{
	if (client.GraphConnection)
	{
		Graph->RemoveClientConnection(&client.GetConnection());
		client.GraphConnection = nullptr;
	}
	Clients.Remove(&client);
	for (FServedActor* actor : client.Awake)
	{
		actor->Watching.RemoveSingleSwap(&client, false);
	}
	client.Awake.Reset();
}

bool FNetServer::Forget(FClientLine& client)
{
	if (client.Slot == INDEX_NONE)
	{
		return true;
	}
	const int32 end = FMath::Min(client.NumForgotten + ForgottenPerPass, Actors.GetMaxIndex());
	for (; client.NumForgotten < end; ++client.NumForgotten)
	{
		const FSetElementId id = FSetElementId::FromInteger(client.NumForgotten);
		FServedActor* const actor = Actors.IsValidId(id) ? Actors.Get(id).Value.Get() : nullptr;
		if (actor && actor->Clients.IsValidIndex(client.Slot))
		{
			const FServedActor::FForClient known = Exchange(actor->Clients[client.Slot], FServedActor::FForClient());
			if (known.Sent)
			{
				actor->Actor.NotifyActorChannelClosedForNetConnection(&client.GetConnection());
			}
		}
	}
	return end == Actors.GetMaxIndex();
}

TArray<TWeakObjectPtr<AActor>> FNetServer::FindActors(TFunctionRef<bool(const FServedActor&)> isWanted) const
{
	TArray<TWeakObjectPtr<AActor>> found;
	for (const auto& [guid, actor] : Actors)
	{
		if (isWanted(*actor))
		{
			found.Add(&actor->Actor);
		}
	}
	return found;
}

void FNetServer::OnLevelsShown(FClientLine& client, const TSet<FName>& levels)
{
	for (const FName level : levels)
	{
		if (!level.IsNone())
		{
			client.GraphConnection->OnClientVisibleLevelNameAdd.Broadcast(level, Driver.GetWorld());
		}
	}
	for (const TSharedRef<const FDestroyedActor>& actor : Destroyed)
	{
		if (levels.Contains(actor->Level))
		{
			client.Destroyed.Add(actor);
		}
	}
}

void FNetServer::OnLevelsHidden(FClientLine& client, const TSet<FName>& levels)
{
	for (const FName level : levels)
	{
		client.GraphConnection->OnClientVisibleLevelNameRemove.Broadcast(level);
	}
	client.Destroyed.RemoveAll([&](const TSharedRef<const FDestroyedActor>& actor) { return levels.Contains(actor->Level); });
	const auto isHidden = [&](const FServedActor& actor)
	{ return !actor.LevelName.IsNone() && levels.Contains(actor.LevelName); };
	for (const TWeakObjectPtr<AActor>& actor : FindActors(isHidden))
	{
		if (FServedActor* const served = Find(actor.Get()))
		{
			client.SendActorGone(*served, EActorGone::Irrelevant);
		}
	}
}
