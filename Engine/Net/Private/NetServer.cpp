#include "NetServer.h"

#include "ClientLine.h"
#include "Engine/Level.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "Turns.h"

namespace
{
	/** Sleeping actors that each client is asked about in one pass. */
	constexpr int32 SleepersPerPass = 512;
	constexpr int32 DestroyedPerPass = 64;
	/** An actor that concerns a client no more stays there so long. */
	constexpr double IrrelevantSeconds = 5;
}

FNetServer::FNetServer(UNetDriver& driver) : Driver(driver), Cache(MakeShared<FNetGUIDCache>(true))
{
	LevelAddedHandle = FWorldDelegates::LevelAddedToWorld.AddRaw(this, &FNetServer::OnLevelAdded);
	LevelRemovedHandle = FWorldDelegates::PreLevelRemovedFromWorld.AddRaw(this, &FNetServer::OnLevelRemoved);
}

FNetServer::~FNetServer()
{
	FWorldDelegates::LevelAddedToWorld.Remove(LevelAddedHandle);
	FWorldDelegates::PreLevelRemovedFromWorld.Remove(LevelRemovedHandle);
}

// Which actors there are.

void FNetServer::Serve(UWorld& world)
{
	Cache->SetWorld(&world);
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
	// The level comes back as it was.
	const FName name(*FNetGUIDCache::GetLevelName(level, world));
	Destroyed.RemoveAll([name](const TSharedRef<const FDestroyedActor>& actor) { return actor->Level == name; });
}

FServedActor* FNetServer::Find(FNetworkGUID actor) const
{
	const TUniquePtr<FServedActor>* const found = Actors.Find(actor);
	return found ? found->Get() : nullptr;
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
		AddAwake(*served);
	}
	Actors.Add(served->Guid, MoveTemp(served));
}

void FNetServer::Remove(AActor& actor, EActorGone reason)
{
	FServedActor* const served = Find(&actor);
	if (!served)
	{
		return;
	}
	TSharedPtr<FDestroyedActor> destroyed;
	if (actor.bNetStartup && reason == EActorGone::Destroyed)
	{
		destroyed = MakeShared<FDestroyedActor>(FDestroyedActor{{}, served->LevelName, actor.GetActorLocation()});
		Cache->FindName(&actor, destroyed->Name);
		Destroyed.Add(destroyed.ToSharedRef());
	}
	for (FClientLine* client : Clients)
	{
		if (!client->SendActorGone(*served, reason) && destroyed)
		{
			client->Destroyed.Add(destroyed.ToSharedRef());
		}
	}
	RemoveAwake(*served);
	TUniquePtr<FServedActor> removed;
	Actors.RemoveAndCopyValue(served->Guid, removed);
	if (bIsReplicating)
	{
		Removed.Add(MoveTemp(removed));
	}
}

void FNetServer::AddAwake(FServedActor& actor)
{
	if (actor.AwakeIndex == INDEX_NONE)
	{
		actor.AwakeIndex = Awake.Add(&actor);
	}
}

void FNetServer::RemoveAwake(FServedActor& actor)
{
	if (actor.AwakeIndex != INDEX_NONE)
	{
		Awake.Last()->AwakeIndex = actor.AwakeIndex;
		Awake.RemoveAtSwap(actor.AwakeIndex, 1, false);
		actor.AwakeIndex = INDEX_NONE;
	}
}

void FNetServer::Wake(AActor& actor)
{
	FServedActor* const served = Find(&actor);
	if (!served)
	{
		return;
	}
	if (served->AwakeIndex == INDEX_NONE)
	{
		served->bCompareAll = true;
		served->bIsUntouched = false;
		for (const TUniquePtr<FSentActor>& sent : served->Sent)
		{
			if (sent)
			{
				sent->bIsAsleep = false;
			}
		}
		AddAwake(*served);
	}
	served->NextUpdate = 0;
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
	// Whoever does not have the object gets its state later, and what the call changes with it.
	for (FClientLine* client : Clients)
	{
		if (client->Knows(target))
		{
			client->SendCall(target, function, parameters);
		}
	}
}

// Clients.

int32 FNetServer::FindSlot() const
{
	int32 slot = 0;
	while (Clients.ContainsByPredicate([slot](const FClientLine* client) { return client->Slot == slot; }))
	{
		++slot;
	}
	return slot;
}

void FNetServer::OnJoined(FClientLine& client)
{
	Clients.Add(&client);
	for (const auto& [guid, actor] : Actors)
	{
		if (actor->AwakeIndex == INDEX_NONE && !actor->bIsUntouched)
		{
			client.Sleepers.Add(&actor->Actor);
		}
	}
	OnLevelShown(client, NAME_None);
}

void FNetServer::OnLeft(FClientLine& client)
{
	if (Clients.Remove(&client) == 0)
	{
		return;
	}
	for (const TWeakObjectPtr<AActor>& actor : FindActors([&](const FServedActor& actor) { return client.FindSent(actor); }))
	{
		if (FServedActor* const served = Find(actor.Get()))
		{
			served->Sent[client.Slot].Reset();
			served->Actor.NotifyActorChannelClosedForNetConnection(&client.GetConnection());
		}
	}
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

void FNetServer::OnLevelShown(FClientLine& client, FName level)
{
	for (const TSharedRef<const FDestroyedActor>& actor : Destroyed)
	{
		if (actor->Level == level)
		{
			client.Destroyed.Add(actor);
		}
	}
}

void FNetServer::OnLevelHidden(FClientLine& client, FName level)
{
	for (const TWeakObjectPtr<AActor>& actor : FindActors([&](const FServedActor& actor) { return actor.LevelName == level; }))
	{
		FServedActor* const served = Find(actor.Get());
		if (served && client.SendActorGone(*served, EActorGone::Irrelevant) && served->AwakeIndex == INDEX_NONE)
		{
			client.Sleepers.Add(actor);
		}
	}
}

// The net pass.

void FNetServer::Replicate()
{
	if (Clients.IsEmpty())
	{
		return;
	}
	++Pass;
	bIsReplicating = true;
	for (FClientLine* client : Clients)
	{
		FindViewer(*client);
		client->SendWaiting();
	}
	for (int32 index = 0; index < Awake.Num(); ++index)
	{
		Consider(*Awake[index]);
	}
	for (FClientLine* client : Clients)
	{
		SendCandidates(*client);
		OfferSleepers(*client);
		TellDestroyed(*client);
	}
	for (int32 index = Awake.Num() - 1; index >= 0; --index)
	{
		if (Awake[index]->WantsSleep())
		{
			LetSleep(*Awake[index]);
		}
	}
	bIsReplicating = false;
	Removed.Reset();
}

void FNetServer::FindViewer(FClientLine& client) const
{
	APlayerController* const controller = client.GetController();
	client.Viewer = controller;
	client.ViewTarget = controller ? controller->GetViewTarget() : nullptr;
	client.GetConnection().ViewTarget = client.ViewTarget;
	if (controller)
	{
		FRotator rotation;
		controller->GetPlayerViewPoint(client.ViewLocation, rotation);
		client.ViewDirection = rotation.Vector();
	}
}

bool FNetServer::IsRelevant(const FServedActor& actor, const FClientLine& client) const
{
	return client.IsPlaying() && client.HasLevel(actor.LevelName) &&
		   actor.Actor.IsNetRelevantFor(client.Viewer, client.ViewTarget, client.ViewLocation);
}

void FNetServer::Consider(FServedActor& actor)
{
	const double now = Driver.GetTime();
	if (now < actor.NextUpdate || !actor.IsReady())
	{
		return;
	}
	actor.NextUpdate = now + 1. / FMath::Max(actor.Actor.NetUpdateFrequency, 0.01f);
	for (FClientLine* client : Clients)
	{
		FSentActor* const sent = client->FindSent(actor);
		if (!IsRelevant(actor, *client))
		{
			if (sent && !sent->bIsAsleep && now - sent->RelevantAt > IrrelevantSeconds)
			{
				client->SendActorGone(actor, EActorGone::Irrelevant);
			}
			continue;
		}
		actor.Prepare(Pass);
		if (sent)
		{
			sent->RelevantAt = now;
		}
		if (!sent || actor.HasNews(*sent, actor.GetRelation(&client->GetConnection())))
		{
			const float wait = sent ? float(now - sent->SentAt) : 1.f;
			const float priority = actor.Actor.GetNetPriority(
				client->ViewLocation, client->ViewDirection, client->Viewer, client->ViewTarget, wait, false);
			client->Candidates.Add({priority, &actor});
		}
	}
}

void FNetServer::SendCandidates(FClientLine& client)
{
	client.Candidates.StableSort(
		[](const FClientLine::FCandidate& a, const FClientLine::FCandidate& b) { return a.Priority > b.Priority; });
	for (const FClientLine::FCandidate& candidate : client.Candidates)
	{
		if (!candidate.Actor->IsReady())
		{
			continue;
		}
		if (client.HasRoom())
		{
			client.SendActor(*candidate.Actor);
		}
		else
		{
			candidate.Actor->NextUpdate = 0;
		}
	}
	client.Candidates.Reset();
}

void FNetServer::OfferSleepers(FClientLine& client)
{
	const auto isDone = [&](const TWeakObjectPtr<AActor>& sleeper)
	{
		FServedActor* const actor = Find(sleeper.Get());
		if (!actor || actor->AwakeIndex != INDEX_NONE || client.FindSent(*actor))
		{
			return true;
		}
		if (!client.HasRoom() || !IsRelevant(*actor, client))
		{
			return false;
		}
		client.SendActor(*actor);
		FSentActor* const sent = client.FindSent(*actor);
		if (sent)
		{
			sent->bIsAsleep = true;
		}
		return sent != nullptr;
	};
	TakeTurns(client.Sleepers, SleepersPerPass, isDone);
}

void FNetServer::TellDestroyed(FClientLine& client)
{
	const auto isDone = [&](const TSharedRef<const FDestroyedActor>& actor)
	{
		if (client.HasLevel(actor->Level))
		{
			client.SendDestroyed(*actor);
		}
		return true;
	};
	TakeTurns(client.Destroyed, DestroyedPerPass, isDone);
}

void FNetServer::LetSleep(FServedActor& actor)
{
	for (FClientLine* client : Clients)
	{
		const FSentActor* const sent = client->FindSent(actor);
		const bool isSettled =
			!sent || !sent->Parts.ContainsByPredicate([](const FSentActor::FPart& part) { return !part.Replicator.IsSettled(); });
		if (!isSettled || !actor.IsReady() || actor.NextUpdate == 0)
		{
			return;
		}
	}
	for (FClientLine* client : Clients)
	{
		FSentActor* const sent = client->FindSent(actor);
		if (sent)
		{
			sent->bIsAsleep = true;
		}
		else
		{
			client->Sleepers.Add(&actor.Actor);
		}
	}
	RemoveAwake(actor);
}
