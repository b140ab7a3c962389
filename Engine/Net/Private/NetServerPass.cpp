// One net pass: what the server sends in a frame, and to which clients

#include "ClientLine.h"
#include "Engine/Level.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "HAL/PlatformTime.h"
#include "NetServer.h"
#include "PushMarks.h"
#include "ReplicationGraph.h"
#include "Turns.h"

namespace
{
	/** Maximum number of dormant actors that are checked for one client in one pass. */
	constexpr int32 SleepersPerPass = 512;
	/** Maximum number of actors that one client receives for the first time in one pass. */
	constexpr int32 NewPerClient = 768;
	// Maximum number of actors that are sent for the first time in one pass, to all clients together.
	constexpr int32 NewPerPass = 1024;
	/** Maximum time for sending new actors in one frame, in seconds. Short enough that players do not notice it. */
	constexpr double SecondsForNew = 0.01;
	// Number of new actors that each client gets even after SecondsForNew has passed.
	constexpr int32 FewNew = 64;
	constexpr int32 DestroyedPerPass = 64;
	/** Maximum length of an actor list that each net pass handles completely. Longer lists are handled in parts. */
	constexpr int32 LongList = 256;
	/** Number of parts into which a long list is divided. Normally, each net pass handles one part. */
	constexpr int32 NumTurns = 64;
	/** Number of parts that each net pass handles after the player has moved far or received many new actors. */
	constexpr int32 TurnsAtOnce = 4;
	/** Number of new actors in one net pass above which a player has received "many" (see TurnsAtOnce). */
	constexpr int32 ManyNew = 32;
	/** Distance after which a player has moved "far" (see TurnsAtOnce), in cm. */
	constexpr double Afar = 5000;
	/** Minimum number of actors that LetGo checks in each net pass. */
	constexpr int32 FewAwake = 16;
	/** Number of actors at the end of a long list that every net pass handles, because new actors are there. */
	constexpr int32 NumNewest = 32;
	/** Maximum number of actors that are prepared for the first time in one net pass. Avoids a long frame when a player joins. */
	constexpr int32 FirstPreparedPerPass = 256;
}

void FNetServer::Replicate()
{
	RouteNewActors();
	if (Clients.IsEmpty())
	{
		TornOffActors.Reset();
		return;
	}
	for (FClientLine* client : Clients)
	{
		client->UpdateLevels();
	}
	++Pass;
	bIsReplicating = true;
	NumFirstPrepared = 0;
	NumNewSent = 0;
	Graph->BeginFrame();
	FindChanges();
	for (FClientLine* client : Clients)
	{
		FindViewer(*client);
		client->SendWaiting();
	}
	LetTornOffActorsGo();
	for (FClientLine* client : Clients)
	{
		GatherFromGraph(*client);
	}
	for (FServedActor* actor : Changed)
	{
		ConsiderChange(*actor);
	}
	NewUntil = FNetLine::GetEndOfShare(SecondsForNew);
	for (int32 index = 0; index < Clients.Num(); ++index)
	{
		// Each net pass begins with another client, so that no client is always served last.
		FClientLine& client = *Clients[int32((Pass + uint32(index)) % uint32(Clients.Num()))];
		SendCandidates(client);
		LetGo(client);
		OfferSleepers(client);
		TellDestroyed(client);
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

bool FNetServer::MaySendNew(const FClientLine& client) const
{
	return client.NumNewSent < FewNew ||
		   (client.NumNewSent < NewPerClient && NumNewSent < NewPerPass && FPlatformTime::Seconds() < NewUntil);
}

void FNetServer::SendCandidates(FClientLine& client)
{
	client.Candidates.StableSort(
		[](const FClientLine::FCandidate& a, const FClientLine::FCandidate& b) { return a.Priority > b.Priority; });
	int64 discovered = 0;
	const int64 discoveryBudget = int64(Graph->GetActorDiscoveryBudget() * 1000 * Driver.GetFrameSeconds());
	client.NumNewSent = 0;
	for (const FClientLine::FCandidate& candidate : client.Candidates)
	{
		if (!candidate.Actor->IsReady())
		{
			continue;
		}
		const bool isNew = !client.FindSent(*candidate.Actor);
		const bool mayBeNew = !isNew || MaySendNew(client);
		if (mayBeNew && (client.HasRoom() || (isNew && discovered < discoveryBudget)))
		{
			client.NumNewSent += isNew;
			NumNewSent += isNew;
			const int64 numBytes = client.SendActor(*candidate.Actor);
			discovered += isNew ? numBytes : 0;
		}
		else
		{
			candidate.Actor->GetForClient(client.Slot).GraphInfo.NextReplicationFrameNum = 0;
			LookAgain(*candidate.Actor);
		}
	}
	client.Candidates.Reset();
}

void FNetServer::OfferSleepers(FClientLine& client)
{
	if (!client.Sleepers.AreSortedFor(client.ViewLocation))
	{
		const bool areFew = client.Sleepers.AreFew();
		// Sorting many actors takes long. So each net pass does this for only one client, and sends the actors in a later pass.
		if (areFew || Exchange(LastLongSort, Pass) != Pass)
		{
			client.Sleepers.Sort(client.ViewLocation);
		}
		if (!areFew)
		{
			return;
		}
	}
	const auto isDone = [&](FNetworkGUID sleeper)
	{
		FServedActor* const actor = Find(sleeper);
		if (!actor)
		{
			return true;
		}
		bool& isAwaited = actor->GetForClient(client.Slot).GraphInfo.bIsAwaited;
		if (client.FindSent(*actor) || !actor->WantsSleep())
		{
			isAwaited = false;
			return true;
		}
		if (!IsNear(*actor, client))
		{
			return false;
		}
		++client.NumNewSent;
		++NumNewSent;
		client.SendActor(*actor);
		if (!client.FindSent(*actor))
		{
			return false;
		}
		client.SetAwake(*actor, false);
		isAwaited = false;
		return true;
	};
	const auto hasRoom = [&] { return MaySendNew(client) && client.HasRoom(); };
	client.Sleepers.TakeTurns(client.ViewLocation, SleepersPerPass, hasRoom, isDone);
}

void FNetServer::TellDestroyed(FClientLine& client)
{
	const float limit = Graph->GetDestructionInfoMaxDistanceSquared();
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

void FNetServer::RouteNewActors()
{
	// Limits the number of actors for one pass, because a whole world may have been loaded in the last frame.
	constexpr int32 most = 1024;
	const int32 count = FMath::Min(NewActors.Num(), most);
	const TArray<TWeakObjectPtr<AActor>> actors(NewActors.GetData(), count);
	NewActors.RemoveAt(0, count, false);
	for (const TWeakObjectPtr<AActor>& actor : actors)
	{
		FServedActor* const served = Find(actor.Get());
		if (served && served->IsReady())
		{
			served->GlobalInfo = &Graph->GlobalActorReplicationInfoMap.Get(actor.Get());
			// Updates the location, because the root component may have been created after the actor was registered.
			served->LookAt(Pass);
			Graph->AddNetworkActor(actor.Get());
		}
		else if (served)
		{
			// Tries again in a later pass. Even static actors may move until BeginPlay, so the graph must not contain them yet.
			NewActors.Add(actor);
		}
	}
}

void FNetServer::FindChanges()
{
	Changed.Reset();
	const auto add = [this](FServedActor& actor)
	{
		if (actor.Watching.IsEmpty() || actor.ChangedPass == Pass)
		{
			return;
		}
		if (IsDue(actor))
		{
			actor.ChangedPass = Pass;
			Changed.Add(&actor);
		}
		else
		{
			LookAgainIn(actor, actor.DueFrame);
		}
	};
	for (const FNetworkGUID guid : Exchange(Again[Graph->GetReplicationGraphFrame() % LongestWait], TArray<FNetworkGUID>()))
	{
		if (FServedActor* const actor = Find(guid))
		{
			actor->NextLookFrame = 0;
			add(*actor);
		}
	}
	const auto takeNews = [&](FServedActor& actor)
	{
		const bool isOwn = actor.IsServedBy(*Cache);
		if (isOwn)
		{
			add(actor);
		}
		return isOwn;
	};
	FPushMarks::ForEachNews(takeNews);
	for (int32 index = Restless.Num() - 1; index >= 0; --index)
	{
		FServedActor& actor = *Restless[index];
		if (!actor.bIsRestless || actor.Watching.IsEmpty())
		{
			RemoveRestless(actor);
		}
		else if (IsDue(actor))
		{
			add(actor);
		}
	}
}

void FNetServer::GatherFromGraph(FClientLine& client)
{
	const FNetViewer viewer{&client.GetConnection(), client.Viewer, client.ViewTarget, client.ViewLocation, client.ViewDirection};
	if (client.NumNewSent > ManyNew || FVector::DistSquared(client.ViewLocation, client.OfferedFrom) > FMath::Square(Afar))
	{
		client.OfferedFrom = client.ViewLocation;
		client.NumHastyTurns = NumTurns;
	}
	const int32 turn = client.NextTurn;
	const int32 endTurn = FMath::Min(turn + (client.NumHastyTurns > 0 ? TurnsAtOnce : 1), NumTurns);
	client.NumHastyTurns = FMath::Max(client.NumHastyTurns - TurnsAtOnce, 0);
	client.NextTurn = endTurn % NumTurns;
	client.bTakesTurns = false;
	bIsInLongList = false;
	for (const FActorRepListRefView* list : Graph->Gather(*client.GraphConnection, viewer).GetLists())
	{
		const auto consider = [&](int32 begin, int32 end)
		{
			// Iterates backwards, because ConsiderOffer removes an actor from the list if the actor becomes dormant.
			for (int32 index = FMath::Min(end, list->Num()) - 1; index >= begin; --index)
			{
				ConsiderOffer(client, (*list)[index], nullptr);
			}
		};
		const int32 count = list->Num();
		if (count <= LongList)
		{
			consider(0, count);
			continue;
		}
		client.bTakesTurns = true;
		bIsInLongList = true;
		consider(int32(int64(count) * turn / NumTurns), int32(int64(count) * endTurn / NumTurns));
		consider(count - NumNewest, count);
		bIsInLongList = false;
	}
}

bool FNetServer::IsNear(const FServedActor& actor, const FClientLine& client) const
{
	const float limit = actor.GlobalInfo ? actor.GlobalInfo->Settings.GetCullDistanceSquared() : 0.f;
	return actor.GlobalInfo && actor.IsReady() && client.HasLevel(actor.LevelName) &&
		   (limit <= 0.f || FVector::DistSquared(actor.Location, client.ViewLocation) <= limit);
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
	FConnectionReplicationActorInfo& info = served->GetForClient(client.Slot).GraphInfo;
	if (info.LastGatheredFrameNum == frame || !served->bIsReady ||
		!(parentPriority ? client.HasLevel(served->LevelName) : IsNear(*served, client)))
	{
		return;
	}
	info.LastGatheredFrameNum = frame;
	const float priority = ConsiderSending(client, *served, parentPriority);
	for (const FActorRepListType dependent : served->GlobalInfo->GetDependentActors())
	{
		ConsiderOffer(client, dependent, &priority);
	}
}

bool FNetServer::IsDue(const FServedActor& actor) const
{
	return Graph->GetReplicationGraphFrame() >= actor.DueFrame || actor.ForcedPass == Pass;
}

void FNetServer::LookAgainIn(FServedActor& actor, uint32 frame)
{
	if (actor.NextLookFrame == 0 || frame < actor.NextLookFrame)
	{
		actor.NextLookFrame = FMath::Min(frame, Graph->GetReplicationGraphFrame() + LongestWait - 1);
		Again[actor.NextLookFrame % LongestWait].Add(actor.Guid);
	}
}

void FNetServer::LookAgain(FServedActor& actor)
{
	actor.DueFrame = 0;
	LookAgainIn(actor, Graph->GetReplicationGraphFrame() + 1);
}

void FNetServer::ConsiderChange(FServedActor& actor)
{
	const uint32 frame = Graph->GetReplicationGraphFrame();
	if (!actor.GlobalInfo)
	{
		return;
	}
	actor.LookAt(Pass);
	// Iterates backwards, because ConsiderSending may remove the client from Watching.
	for (int32 index = actor.Watching.Num() - 1; index >= 0; --index)
	{
		const uint32 lastGathered = actor.Clients[actor.Watching[index]->Slot].GraphInfo.LastGatheredFrameNum;
		if (frame - lastGathered > uint32(actor.Watching[index]->bTakesTurns ? NumTurns : 0))
		{
			// The replication graph has not offered the actor to this client recently. Checks the actor again later.
			LookAgainIn(actor, frame + LongestWait);
		}
		else if (lastGathered != frame)
		{
			ConsiderSending(*actor.Watching[index], actor, nullptr);
		}
	}
	actor.DueFrame = actor.Watching.IsEmpty() ? 0 : TNumericLimits<uint32>::Max();
	for (const FClientLine* client : actor.Watching)
	{
		actor.DueFrame = FMath::Min(actor.DueFrame, actor.Clients[client->Slot].GraphInfo.NextReplicationFrameNum);
	}
	if (Exchange(actor.bIsAwaited, false))
	{
		LookAgainIn(actor, FMath::Max(actor.DueFrame, frame + 1));
	}
}

float FNetServer::ConsiderSending(FClientLine& client, FServedActor& actor, const float* parentPriority)
{
	const uint32 frame = Graph->GetReplicationGraphFrame();
	FServedActor::FForClient& forClient = actor.GetForClient(client.Slot);
	FConnectionReplicationActorInfo& info = forClient.GraphInfo;
	const FClassReplicationInfo& settings = actor.GlobalInfo->Settings;
	const float plainPriority = parentPriority ? *parentPriority : 0.f;
	const bool isFirst = actor.Parts.IsEmpty();
	const bool hasToWait = isFirst && NumFirstPrepared >= FirstPreparedPerPass && !parentPriority;
	const bool isUnchanged =
		forClient.Sent && !actor.HasNews(forClient) && actor.IsQuiet() && actor.ChangedPass != Pass && !actor.bWantsSleep;
	if (info.bDormantOnConnection || hasToWait || isUnchanged)
	{
		return plainPriority;
	}
	if (frame < info.NextReplicationFrameNum && actor.ForcedPass != Pass)
	{
		actor.bIsAwaited |= actor.ChangedPass == Pass;
		return plainPriority;
	}
	info.NextReplicationFrameNum =
		frame + (info.ReplicationPeriodFrame ? info.ReplicationPeriodFrame : settings.ReplicationPeriodFrame);
	NumFirstPrepared += isFirst;
	actor.Prepare(Pass);
	if (bIsInLongList && actor.bIsRestless && actor.RestlessIndex == INDEX_NONE && !actor.Watching.IsEmpty())
	{
		actor.RestlessIndex = Restless.Add(&actor);
	}
	if (forClient.Sent && !actor.HasNews(forClient))
	{
		if (actor.bWantsSleep && FServedActor::IsSettled(*forClient.Sent))
		{
			client.SetAwake(actor, false);
		}
		return plainPriority;
	}
	constexpr float SecondsWorthKilometre = 10.f;
	const float distance = float(FVector::Dist(actor.Location, client.ViewLocation)) / 1e5f * SecondsWorthKilometre;
	const float wait = forClient.Sent ? float(Driver.GetTime() - forClient.Sent->SentAt) : 1.f;
	const float priority =
		parentPriority ? *parentPriority : settings.StarvationPriorityScale * wait - settings.DistancePriorityScale * distance;
	client.Candidates.Add({priority, &actor});
	return priority;
}

void FNetServer::LetGo(FClientLine& client)
{
	const uint32 frame = Graph->GetReplicationGraphFrame();
	const uint32 slack = client.bTakesTurns ? NumTurns : 0;
	const int32 count = FMath::Min(client.Awake.Num(), FMath::Max(FewAwake, client.Awake.Num() / NumTurns));
	for (int32 done = 0; done < count && !client.Awake.IsEmpty(); ++done)
	{
		client.NextToLetGo =
			client.NextToLetGo > 0 ? FMath::Min(client.NextToLetGo, client.Awake.Num()) - 1 : client.Awake.Num() - 1;
		FServedActor& actor = *client.Awake[client.NextToLetGo];
		if (actor.WantsSleep())
		{
			// Makes the actor dormant once the client has all changes. ConsiderSending does this only for actors near the player.
			if (!actor.bCompareAll && FServedActor::IsSettled(*client.FindSent(actor)))
			{
				client.SetAwake(actor, false);
			}
			continue;
		}
		const uint32 timeout = actor.GlobalInfo ? actor.GlobalInfo->Settings.ActorChannelFrameTimeout : 0;
		if (timeout > 0 && frame - actor.Clients[client.Slot].GraphInfo.LastGatheredFrameNum > timeout + slack)
		{
			client.SendActorGone(actor, EActorGone::Irrelevant);
		}
	}
}
