// What the server sends in a frame, and to whom.

#include "ClientLine.h"
#include "Engine/Level.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "NetServer.h"
#include "ReplicationGraph.h"
#include "Turns.h"

namespace
{
	/** Sleeping actors that each client is asked about in one pass. */
	constexpr int32 SleepersPerPass = 512;
	constexpr int32 DestroyedPerPass = 64;
	/** An actor that concerns a client no more stays there so long. */
	constexpr double IrrelevantSeconds = 5;
}

void FNetServer::Replicate()
{
	if (Clients.IsEmpty())
	{
		TornOffActors.Reset();
		LetAllSleep();
		return;
	}
	++Pass;
	bIsReplicating = true;
	if (Graph)
	{
		RouteNewActors();
		Graph->BeginFrame();
	}
	for (FClientLine* client : Clients)
	{
		FindViewer(*client);
		client->SendWaiting();
	}
	LetTornOffActorsGo();
	for (int32 index = 0; index < Awake.Num(); ++index)
	{
		Consider(*Awake[index]);
	}
	for (FClientLine* client : Clients)
	{
		if (Graph)
		{
			GatherFromGraph(*client);
		}
		SendCandidates(*client);
		Graph ? LetGo(*client) : OfferSleepers(*client);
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

void FNetServer::LetTornOffActorsGo()
{
	for (const TWeakObjectPtr<AActor>& actor : Exchange(TornOffActors, TArray<TWeakObjectPtr<AActor>>()))
	{
		FServedActor* const served = Find(actor.Get());
		for (FClientLine* client : Clients)
		{
			if (served && client->FindSent(*served))
			{
				client->SendActor(*served, true);
			}
		}
		if (served)
		{
			Remove(*actor, EActorGone::TornOff);
		}
	}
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
		FServedActor::FForClient& forClient = actor.GetForClient(client->Slot);
		if (!IsRelevant(actor, *client))
		{
			if (forClient.Sent && !forClient.GraphInfo.bDormantOnConnection && now - forClient.RelevantAt > IrrelevantSeconds)
			{
				client->SendActorGone(actor, EActorGone::Irrelevant);
			}
			continue;
		}
		actor.Prepare(Pass);
		forClient.RelevantAt = float(now);
		if (!forClient.Sent || actor.HasNews(forClient))
		{
			const float wait = forClient.Sent ? float(now - forClient.Sent->SentAt) : 1.f;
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
	int64 discovered = 0;
	const int64 discoveryBudget = Graph ? int64(Graph->GetActorDiscoveryBudget() * 1000 * Driver.GetFrameSeconds()) : 0;
	for (const FClientLine::FCandidate& candidate : client.Candidates)
	{
		if (!candidate.Actor->IsReady())
		{
			continue;
		}
		const bool isNew = !client.FindSent(*candidate.Actor);
		if (client.HasRoom() || (isNew && discovered < discoveryBudget))
		{
			const int64 numBytes = client.SendActor(*candidate.Actor);
			discovered += isNew ? numBytes : 0;
		}
		else if (Graph || !isNew || !candidate.Actor->WantsSleep()) // Else its turn comes among the sleepers.
		{
			candidate.Actor->NextUpdate = 0;
			candidate.Actor->GetForClient(client.Slot).GraphInfo.NextReplicationFrameNum = 0;
		}
	}
	client.Candidates.Reset();
}

void FNetServer::MeetSleepers(FClientLine& client)
{
	for (const auto& [guid, actor] : Actors)
	{
		if (actor->AwakeIndex == INDEX_NONE && !actor->bIsUntouched)
		{
			client.Sleepers.Add(*actor);
		}
	}
	client.bHasMetSleepers = true;
}

void FNetServer::OfferSleepers(FClientLine& client)
{
	const bool hasMet = client.bHasMetSleepers;
	if (!hasMet || !client.Sleepers.AreSortedFor(client.ViewLocation))
	{
		// This walks over all of them: once in each pass, however many players join together.
		if (Exchange(LastLongWalk, Pass) != Pass)
		{
			hasMet ? client.Sleepers.Sort(client.ViewLocation) : MeetSleepers(client);
		}
		return;
	}
	const auto isDone = [&](FNetworkGUID sleeper)
	{
		FServedActor* const actor = Find(sleeper);
		if (!actor || actor->AwakeIndex != INDEX_NONE || client.FindSent(*actor))
		{
			return true;
		}
		if (!IsRelevant(*actor, client))
		{
			return false;
		}
		client.SendActor(*actor);
		if (!client.FindSent(*actor))
		{
			return false;
		}
		client.SetAwake(*actor, false);
		return true;
	};
	const auto hasRoom = [&] { return client.HasRoom(); };
	client.Sleepers.TakeTurns(SleepersPerPass, hasRoom, isDone);
}

void FNetServer::TellDestroyed(FClientLine& client)
{
	const float limit = Graph ? Graph->GetDestructionInfoMaxDistanceSquared() : 0.f;
	const auto isDone = [&](const TSharedRef<const FDestroyedActor>& actor)
	{
		if (limit > 0.f && FVector::DistSquared(actor->Location, client.ViewLocation) > limit)
		{
			return false;
		}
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
		const bool isSettled = !sent || FServedActor::IsSettled(*sent);
		if (!isSettled || !actor.IsReady() || actor.NextUpdate == 0)
		{
			return;
		}
	}
	for (FClientLine* client : Clients)
	{
		if (client->FindSent(actor))
		{
			client->SetAwake(actor, false);
		}
		else
		{
			client->Sleepers.Add(actor);
		}
	}
	RemoveAwake(actor);
}

void FNetServer::LetAllSleep()
{
	for (int32 index = Awake.Num() - 1; index >= 0; --index)
	{
		if (Awake[index]->WantsSleep() && Awake[index]->IsReady())
		{
			RemoveAwake(*Awake[index]);
		}
	}
}

// With a graph.

void FNetServer::RouteNewActors()
{
	const TArray<TWeakObjectPtr<AActor>> actors = Exchange(NewActors, TArray<TWeakObjectPtr<AActor>>());
	for (const TWeakObjectPtr<AActor>& actor : actors)
	{
		FServedActor* const served = Find(actor.Get());
		if (served && served->IsReady())
		{
			served->GlobalInfo = &Graph->GlobalActorReplicationInfoMap.Get(actor.Get());
			Graph->AddNetworkActor(actor.Get());
		}
		else if (served)
		{
			// Static actors stay where they stand when they come into play, so the graph is not told before.
			NewActors.Add(actor);
		}
	}
}

void FNetServer::GatherFromGraph(FClientLine& client)
{
	client.NumOffered = 0;
	const FNetViewer viewer{&client.GetConnection(), client.Viewer, client.ViewTarget, client.ViewLocation, client.ViewDirection};
	for (const FActorRepListRefView* list : Graph->Gather(*client.GraphConnection, viewer).GetLists())
	{
		for (const FActorRepListType actor : *list)
		{
			ConsiderOffer(client, actor, nullptr);
		}
	}
}

void FNetServer::ConsiderOffer(FClientLine& client, AActor* actor, const float* parentPriority)
{
	FServedActor* const served = Find(actor);
	if (!served || !served->GlobalInfo)
	{
		return;
	}
	served->LookAt(Pass);
	const uint32 frame = Graph->GetReplicationGraphFrame();
	FServedActor::FForClient& forClient = served->GetForClient(client.Slot);
	FConnectionReplicationActorInfo& info = forClient.GraphInfo;
	const FClassReplicationInfo& settings = served->GlobalInfo->Settings;
	const double distanceSquared = FVector::DistSquared(served->Location, client.ViewLocation);
	const float cullDistanceSquared = settings.GetCullDistanceSquared();
	const bool isTooFar = !parentPriority && cullDistanceSquared > 0.f && distanceSquared > cullDistanceSquared;
	if (info.LastGatheredFrameNum == frame || isTooFar || !served->bIsReady || !client.HasLevel(served->LevelName))
	{
		return;
	}
	info.LastGatheredFrameNum = frame;
	client.NumOffered += !info.bDormantOnConnection;

	float priority = parentPriority ? *parentPriority : 0.f;
	if (!info.bDormantOnConnection && (frame >= info.NextReplicationFrameNum || served->ForcedPass == Pass))
	{
		info.NextReplicationFrameNum =
			frame + (info.ReplicationPeriodFrame ? info.ReplicationPeriodFrame : settings.ReplicationPeriodFrame);
		served->Prepare(Pass);
		if (!forClient.Sent || served->HasNews(forClient))
		{
			constexpr float SecondsWorthKilometre = 10.f;
			const float distance = float(FMath::Sqrt(distanceSquared)) / 1e5f * SecondsWorthKilometre;
			const float wait = forClient.Sent ? float(Driver.GetTime() - forClient.Sent->SentAt) : 1.f;
			priority = parentPriority ? *parentPriority
									  : settings.StarvationPriorityScale * wait - settings.DistancePriorityScale * distance;
			client.Candidates.Add({priority, served});
		}
		else if (served->bWantsSleep && FServedActor::IsSettled(*forClient.Sent))
		{
			client.SetAwake(*served, false);
			--client.NumOffered;
		}
	}
	for (const FActorRepListType dependent : served->GlobalInfo->GetDependentActors())
	{
		ConsiderOffer(client, dependent, &priority);
	}
}

void FNetServer::LetGo(FClientLine& client)
{
	if (client.NumOffered == client.Awake.Num())
	{
		return;
	}
	const uint32 frame = Graph->GetReplicationGraphFrame();
	for (int32 index = client.Awake.Num() - 1; index >= 0; --index)
	{
		FServedActor& actor = *client.Awake[index];
		if (actor.WantsSleep())
		{
			// On its way when the player moved on.
			if (!actor.bCompareAll && FServedActor::IsSettled(*client.FindSent(actor)))
			{
				client.SetAwake(actor, false);
			}
			continue;
		}
		const uint32 timeout = actor.GlobalInfo ? actor.GlobalInfo->Settings.ActorChannelFrameTimeout : 0;
		if (timeout > 0 && frame - actor.Clients[client.Slot].GraphInfo.LastGatheredFrameNum > timeout)
		{
			client.SendActorGone(actor, EActorGone::Irrelevant);
		}
	}
}
