#include "ClientLine.h"

#include "Components/ActorComponent.h"
#include "Engine/GameInstance.h"
#include "Engine/Level.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerState.h"
#include "InterfaceVersion.h"
#include "Misc/LoginKey.h"
#include "Misc/NetworkVersion.h"
#include "Net/EncryptionKeyResponse.h"
#include "NetServer.h"
#include "RemoteCalls.h"
#include "ReplicationGraph.h"

#include <algorithm>

DEFINE_LOG_CATEGORY_STATIC(LogPlayers, Log, All);

// Format of an actor update, after the GUID of the actor:
//
//   bit     set if the client moves the actor itself (autonomous proxy)
//   bit     set if the actor is new to the client. Its class, level and transform follow, except for actors of the map
//   bit     set if the client has to create or remove subobjects:
//     list    GUID, class and outer of each subobject to create
//     count   number of subobjects to remove, followed by their GUIDs
//   list    GUID (0 for the actor) and values of each changed object
//
// In a list, a 1 bit precedes each entry, and a 0 bit marks the end.

FClientLine::FClientLine(
	UNetConnection& connection, FNetServer& server, const FNetAddress& address, const FHandshake::FCookie& cookie)
	: FNetLine(connection, server.GetCache(), address, cookie), Server(server), Message(&Map), Update(&Map)
{
}

APlayerController* FClientLine::GetController() const
{
	return Connection.PlayerController;
}

// Log lines about players who join and leave

FString FClientLine::Describe() const
{
	const APlayerState* const player = GetController() ? GetController()->PlayerState.Get() : nullptr;
	const FString name = player
							 ? player->GetPlayerName()
							 : FString(FURL(nullptr, *Connection.RequestURL, TRAVEL_Absolute).GetOption(TEXT("Name="), TEXT("")));
	constexpr int32 maxLength = 32;
	return FString::Printf(TEXT("\"%s\" (%s)"), *name.Left(maxLength).Replace(TEXT("\""), TEXT("'")), *Address.ToString());
}

void FClientLine::TellEnd(int32 result, const FString& reason) const
{
	const bool isTakenAlong = result == ENetCloseResult::Travels;
	const bool isRefusal = !HasJoined() && result != ENetCloseResult::Success && !isTakenAlong;
	const TCHAR* const event = isRefusal                           ? TEXT("was refused")
							   : isTakenAlong                      ? TEXT("has to join again")
							   : result == ENetCloseResult::Kicked ? TEXT("was kicked")
							   : HasJoined()                       ? TEXT("has left")
																   : TEXT("has given up joining");
	const FString line = Describe() + TEXT(" ") + event + (reason.IsEmpty() ? TEXT("") : TEXT(": ")) + reason;
	if (HasJoined() || ((isRefusal || !IsStranger()) && Server.MayLogRefusal()))
	{
		UE_LOG(LogPlayers, Display, TEXT("%s"), *line);
	}
	else
	{
		UE_LOG(LogPlayers, Verbose, TEXT("%s"), *line);
	}
}

bool FClientLine::Handle(ENetMessage kind, FNetBitReader& in)
{
	switch (kind)
	{
	case ENetMessage::Hello:
		return State == EState::Greeting && Greet(in);
	case ENetMessage::Login:
		return State == EState::Identifying && Login(in);
	case ENetMessage::Joined:
		if (State != EState::Loading)
		{
			return false;
		}
		Join();
		return true;
	case ENetMessage::LevelShown:
		return State == EState::Playing && ReadLevelShown(in);
	case ENetMessage::Call:
		return State == EState::Playing && UE::Net::ReceiveCall(in, Connection);
	default:
		return false;
	}
}

bool FClientLine::IsVersionRefused(const FString& version)
{
	// Limits the length, because the text comes from an unidentified client and is written to the log.
	constexpr int32 maxLength = 32;
	const FString ownVersion = UE::Net::GetInterfaceVersion();
	if (version == ownVersion)
	{
		return false;
	}
	const FString ownProject = FNetworkVersion::GetProjectVersion();
	FString project = version;
	version.Split(TEXT(" "), &project, nullptr, ESearchCase::CaseSensitive, ESearchDir::FromEnd);
	// Compares all but the last 8 characters, which are the checksum of the content.
	if (version.StartsWith(ownVersion.LeftChop(8)))
	{
		Connection.Close(ENetCloseResult::Refused,
			TEXT("The files in the folder Content differ between server and player. Use the same files on both computers, "
				 "and restart the game after changes"));
	}
	else if (project == ownProject)
	{
		Connection.Close(ENetCloseResult::Refused,
			FString::Printf(TEXT("The server runs another build of the game. Use the same build on both computers (server: %s, "
								 "player: %s)"),
				*ownVersion, *version.Left(maxLength)));
	}
	else
	{
		Connection.Close(project < ownProject ? ENetCloseResult::OutdatedClient : ENetCloseResult::OutdatedServer,
			FString::Printf(TEXT("The server has version %s of the game, the client has version %s. Both need the same version"),
				*ownProject, *project.Left(maxLength)));
	}
	return true;
}

bool FClientLine::Greet(FNetBitReader& in)
{
	FString version, token;
	in << version << token;
	if (in.IsError() || IsVersionRefused(version))
	{
		return !in.IsError();
	}
	if (token.IsEmpty())
	{
		State = EState::Identifying;
		return true;
	}
	State = EState::Encrypting;
	const auto answer = [connection = TWeakObjectPtr<UNetConnection>(&Connection)](const FEncryptionKeyResponse& response)
	{
		if (connection.IsValid() && !connection->IsClosed())
		{
			static_cast<FClientLine&>(connection->GetLine()).OnKey(response);
		}
	};
	GetDriver().GetWorld()->GetGameInstance()->ReceivedNetworkEncryptionToken(
		token, FOnEncryptionKeyResponse::CreateLambda(answer));
	return true;
}

void FClientLine::OnKey(const FEncryptionKeyResponse& response)
{
	if (State != EState::Encrypting)
	{
		return;
	}
	const bool hasKey = response.Response == EEncryptionResponse::Success && !response.EncryptionData.Key.IsEmpty();
	if (!hasKey)
	{
		UE_CLOG(Server.MayLogRefusal(), LogNet, Warning, TEXT("The connection to %s cannot be encrypted: %s"),
			*Address.ToString(), *response.ErrorMsg);
		const EEncryptionFailureAction action =
			GetDriver().GetWorld()->GetGameInstance()->ReceivedNetworkEncryptionFailure(&Connection);
		if (action != EEncryptionFailureAction::AllowConnection)
		{
			Connection.Close(ENetCloseResult::Refused, TEXT("The connection cannot be encrypted"));
			return;
		}
	}
	State = EState::Identifying;
	FNetBitWriter message = Begin(ENetMessage::Encryption);
	message.WriteBit(hasKey);
	Send(message);
	if (hasKey)
	{
		AddKey(response.EncryptionData.Key);
	}
}

bool FClientLine::Login(FNetBitReader& in)
{
	if (HasKey() && !IsEncrypted())
	{
		// The client does not have the key.
		return false;
	}
	FString options, loginId;
	TArray<uint8> signature;
	bool isWhole = true;
	in << options << Connection.CurrentNetSpeed;
	Connection.PlayerId.NetSerialize(in, &Map, isWhole);
	if (HasKey())
	{
		in << loginId << signature;
	}
	// FURL compares each option with all earlier ones, so thousands of options would take long.
	constexpr int32 maxOptions = 200;
	const TArray<TCHAR>& characters = options.GetCharArray();
	if (in.IsError() || !isWhole || std::count(characters.begin(), characters.end(), u'?') > maxOptions)
	{
		return false;
	}
	// The first option tells the game who the player is. Whatever the client claims in other options is not proven.
	const bool isProven = HasKey() && FLoginKey::IsSigned(GetChallenge(), signature, loginId);
	FURL url(nullptr, *options, TRAVEL_Absolute);
	url.RemoveOption(TEXT("LoginId"));
	url.Op.Insert(TEXT("LoginId=") + (isProven ? loginId : FString()), 0);
	Connection.RequestURL = url.ToString();
	State = EState::Approving;
	const auto answer = [connection = TWeakObjectPtr<UNetConnection>(&Connection)](const FString& error)
	{
		if (connection.IsValid() && !connection->IsClosed())
		{
			static_cast<FClientLine&>(connection->GetLine()).OnApproved(error);
		}
	};
	AGameModeBase* const gameMode = GetDriver().GetWorld()->GetAuthGameMode();
	if (!gameMode)
	{
		answer(FString());
		return true;
	}
	gameMode->PreLoginAsync(url.GetOptions(), Address.ToString(false), Connection.PlayerId,
		AGameModeBase::FOnPreLoginCompleteDelegate::CreateLambda(answer));
	return true;
}

void FClientLine::OnApproved(const FString& error)
{
	if (State != EState::Approving)
	{
		return;
	}
	if (!error.IsEmpty())
	{
		Connection.Close(ENetCloseResult::Refused, error);
		return;
	}
	if (!Server.MayJoin(Address.Ip))
	{
		Connection.Close(
			ENetCloseResult::Refused, TEXT("Too many players have joined from this network address. Try again in a minute"));
		return;
	}
	State = EState::Loading;
	Slot = Server.FindSlot();
	Server.OnWelcomed(*this);
	FNetBitWriter welcome = Begin(ENetMessage::Welcome);
	FString map = GetDriver().GetWorld()->URL.Map;
	welcome << map;
	Send(welcome);
}

void FClientLine::Join()
{
	UWorld* const world = GetDriver().GetWorld();
	State = EState::Playing;
	Trust();
	Server.OnJoined(*this);
	if (!world->GetAuthGameMode())
	{
		// Without a game mode, every client may join, but gets no player controller.
		return;
	}
	FString error;
	const FURL url(nullptr, *Connection.RequestURL, TRAVEL_Absolute);
	if (!world->SpawnPlayActor(&Connection, ROLE_AutonomousProxy, url, Connection.PlayerId, error))
	{
		// In the state Playing, Close would log that the player has left the game.
		State = EState::Approving;
		Connection.Close(ENetCloseResult::Refused, error);
		return;
	}
	UE_LOG(LogPlayers, Display, TEXT("%s has joined"), *Describe());
}

bool FClientLine::ReadLevelShown(FNetBitReader& in)
{
	FString name;
	in << name;
	const bool isShown = in.ReadBit();
	// FNAME_Find does not create a new FName. FNames are never freed, so clients could otherwise fill the memory of the server.
	const FName level(*name, FNAME_Find);
	if (in.IsError() || level.IsNone())
	{
		return !in.IsError();
	}
	// Much more than any map has. Without a limit, a client could invent levels such as "Cave_1", "Cave_2" and so on.
	constexpr int32 maxLevels = 10000;
	// Only notes the change. A client could otherwise make the server search all actors thousands of times in one frame.
	if (!isShown)
	{
		ShownLevels.Remove(level);
		HiddenLevels.Add(level);
	}
	else if (Levels.Num() + ShownLevels.Num() < maxLevels)
	{
		ShownLevels.Add(level);
	}
	return true;
}

void FClientLine::UpdateLevels()
{
	// A level that was hidden and shown again is in both sets, because the client needs its actors again.
	TSet<FName> hidden = Exchange(HiddenLevels, TSet<FName>());
	hidden = hidden.Intersect(Levels);
	if (!hidden.IsEmpty())
	{
		Levels = Levels.Difference(hidden);
		Server.OnLevelsHidden(*this, hidden);
	}
	TSet<FName> shown = Exchange(ShownLevels, TSet<FName>());
	shown = shown.Difference(Levels);
	if (!shown.IsEmpty())
	{
		Levels.Append(shown);
		Server.OnLevelsShown(*this, shown);
	}
}

void FClientLine::OnClosed(int32, const FString&)
{
	GetDriver().OnConnectionLost(Connection, ENetworkFailure::ConnectionLost, FString());
}

bool FClientLine::IsIdling(float deltaSeconds)
{
	constexpr float maxIdleSeconds = 10.f;
	// Maximum time that one frame adds. Otherwise, a long frame of the server would make clients seem idle.
	constexpr float longestFrame = 0.5f;
	const bool isLoading = State == EState::Loading;
	IdleSeconds += isLoading && Connection.GetSilence() < 1. ? FMath::Min(deltaSeconds, longestFrame) : 0.f;
	return isLoading && (IdleSeconds > maxIdleSeconds || GetAge() > GetDriver().LoginTimeout + GetDriver().InitialConnectTimeout);
}

bool FClientLine::MayBringName(FStringView name)
{
	constexpr int32 longest = 64;
	// Limits new FNames from clients, because FNames are never freed. The limit grows by one per second.
	constexpr int32 mostAtOnce = 64;
	return HasJoined() && name.Len() <= longest && NumNamesBrought++ < mostAtOnce + int32(GetAge());
}

bool FClientLine::Knows(UObject* object) const
{
	const AActor* const actor = UE::Net::GetActorOf(object);
	const FServedActor* const served = FNetServer::Find(actor);
	FSentActor* const sent = served ? FindSent(*served) : nullptr;
	return sent && (object == actor || object->IsNameStableForNetworking() || sent->FindPart(Server.GetCache()->Find(object)));
}

void FClientLine::SendCall(UObject* target, UFunction* function, void* parameters)
{
	FWaiting call{FNetBitWriter(&Map), target, Knows(target)};
	if (!WriteCall(call.Message, target, function, parameters))
	{
		return;
	}
	const bool needsNoOrder = SendNames();
	call.bMayGetLost = needsNoOrder && !function->HasAnyFunctionFlags(FUNC_NetReliable);
	Waiting.Add(MoveTemp(call));
}

bool FClientLine::SendActorGone(FServedActor& actor, EActorGone reason)
{
	if (!FindSent(actor))
	{
		return false;
	}
	FNetBitWriter gone = Begin(ENetMessage::ActorGone);
	FNetworkGUID guid = actor.Guid;
	uint32 number = uint32(reason);
	gone << guid;
	gone.SerializeInt(number, uint32(EActorGone::Count));
	if (Waiting.IsEmpty())
	{
		Send(gone);
	}
	else
	{
		Waiting.Add({gone});
	}
	SetAwake(actor, false);
	actor.Clients[Slot].Sent.Reset();
	actor.Clients[Slot].GraphInfo.bDormantOnConnection = false;
	if (reason == EActorGone::Irrelevant && actor.WantsSleep())
	{
		GraphConnection->OfferSleepingActor(&actor.Actor);
	}
	actor.Actor.NotifyActorChannelClosedForNetConnection(&Connection);
	return true;
}

void FClientLine::SendDestroyed(const FDestroyedActor& actor)
{
	FNetBitWriter destroyed = Begin(ENetMessage::PlacedActorDestroyed);
	FNetName name = actor.Name;
	destroyed << name;
	Send(destroyed);
}

void FClientLine::SendWaiting()
{
	// Sends the player's controller first, so that the client recognizes what belongs to its player.
	FServedActor* const controller = FNetServer::Find(GetController());
	if (controller && !FindSent(*controller))
	{
		SendActor(*controller);
	}
	// Empties the queue first, because sending actors runs game code, which may queue new calls. The next SendWaiting sends these calls.
	const TArray<FWaiting> all = Exchange(Waiting, TArray<FWaiting>());
	for (const FWaiting& waiting : all)
	{
		UObject* const target = waiting.Target.Get();
		FServedActor* const served = FNetServer::Find(UE::Net::GetActorOf(target));
		if (!waiting.bWasKnown)
		{
			if (served && served->IsReady())
			{
				SendActor(*served);
			}
			if (!target || !Knows(target))
			{
				UE_LOG(LogNet, Verbose, TEXT("A call on %s is dropped: the client cannot know it"), *GetPathNameSafe(target));
				continue;
			}
		}
		const FSentActor* const sent = served ? FindSent(*served) : nullptr;
		Send(waiting.Message, waiting.bMayGetLost && sent && HasArrived(sent->OrderedPosition));
	}
}

int64 FClientLine::SendActor(FServedActor& actor, bool isLast)
{
	const TUniquePtr<FNetInterference>& interference = GetDriver().Interference;
	if (interference && interference->MaySendActor && !interference->MaySendActor(Connection, actor.Actor))
	{
		return 0;
	}
	actor.Prepare(Server.GetPass());
	FServedActor::FForClient& forClient = actor.GetForClient(Slot);
	const bool isNew = !forClient.Sent;
	if (isNew)
	{
		actor.CompareAll();
		forClient.Sent = MakeUnique<FSentActor>();
		SetAwake(actor, true);
	}
	FSentActor& sent = *forClient.Sent;
	const ENetRelation relation = actor.GetRelation(&Connection);
	bMustArrive = isNew || isLast || relation != sent.Relation;

	Begin(Message, ENetMessage::Actor);
	Receipts.Reset();
	FNetworkGUID guid = FNetGUIDCache::IsNamed(actor.Guid) ? Map.GetNetGUIDFromObject(&actor.Actor) : actor.Guid;
	Message << guid;
	Message.WriteBit(!EnumHasAnyFlags(relation, ENetRelation::Simulated));
	Message.WriteBit(isNew);
	if (isNew && !FNetGUIDCache::IsNamed(guid))
	{
		WriteNewActor(actor.Actor);
	}
	const bool hasChangedParts = sent.PartsVersion != actor.PartsVersion || sent.Relation != relation;
	Message.WriteBit(hasChangedParts);
	if (hasChangedParts)
	{
		WriteChangedParts(actor, sent, relation);
	}
	WriteValues(actor, sent, relation);
	const auto hasMore = [relation](const FSentActor::FPart& part) { return part.Replicator.HasNews(relation); };
	forClient.KnownVersion = sent.Parts.ContainsByPredicate(hasMore) ? 0 : actor.Version;
	if (forClient.KnownVersion == 0)
	{
		Server.LookAgain(actor);
	}
	sent.Relation = relation;
	if (Receipts.IsEmpty() && !bMustArrive)
	{
		return 0;
	}
	const bool mayGetLost = !bMustArrive && HasArrived(sent.OrderedPosition);
	if (const uint64 position = Send(Message, mayGetLost, Receipts))
	{
		sent.OrderedPosition = position;
	}
	sent.SentAt = GetDriver().GetTime();
	return Message.GetNumBytes();
}

void FClientLine::SetAwake(FServedActor& actor, bool isAwake)
{
	FSentActor& sent = *FindSent(actor);
	actor.Clients[Slot].GraphInfo.bDormantOnConnection = !isAwake;
	if (isAwake && sent.AwakeIndex == INDEX_NONE)
	{
		sent.AwakeIndex = Awake.Add(&actor);
		actor.Watching.Add(this);
	}
	else if (!isAwake && sent.AwakeIndex != INDEX_NONE)
	{
		FindSent(*Awake.Last())->AwakeIndex = sent.AwakeIndex;
		Awake.RemoveAtSwap(sent.AwakeIndex, 1, false);
		sent.AwakeIndex = INDEX_NONE;
		actor.Watching.RemoveSingleSwap(this, false);
		GraphConnection->WithdrawChangedActor(&actor.Actor);
	}
}

void FClientLine::WriteNewActor(const AActor& actor)
{
	Map.WriteObject(Message, actor.GetClass());
	ULevel* const level = actor.GetLevel();
	Message.WriteBit(!level->IsPersistentLevel());
	if (!level->IsPersistentLevel())
	{
		Map.WriteObject(Message, level);
	}
	uint32 number = uint32(actor.GetFName().GetNumber());
	Message.SerializeIntPacked(number);
	const FTransform& place = actor.GetActorTransform();
	FVector location = place.GetLocation();
	FQuat rotation = place.GetRotation();
	FVector scale = place.GetScale3D();
	Message << location;
	Message.WriteBit(!rotation.IsIdentity(0));
	if (!rotation.IsIdentity(0))
	{
		Message << rotation;
	}
	Message.WriteBit(scale != FVector::OneVector);
	if (scale != FVector::OneVector)
	{
		Message << scale;
	}
}

void FClientLine::WriteChangedParts(const FServedActor& actor, FSentActor& sent, ENetRelation relation)
{
	const auto concerns = [relation](ELifetimeCondition condition)
	{
		const bool isOwner = EnumHasAnyFlags(relation, ENetRelation::Owner);
		return condition == COND_OwnerOnly       ? isOwner
			   : condition == COND_SkipOwner     ? !isOwner
			   : condition == COND_SimulatedOnly ? EnumHasAnyFlags(relation, ENetRelation::Simulated)
												 : true;
	};
	PartGuids.Reset();
	for (const FSentActor::FPart& part : sent.Parts)
	{
		PartGuids.Add(part.Guid);
	}
	for (const FServedActor::FPart& part : actor.Parts)
	{
		UObject* const object = part.Object->GetObject();
		if (!object || !concerns(part.Condition) || PartGuids.Contains(part.Guid) ||
			(object != &actor.Actor && !Knows(object->GetOuter())))
		{
			continue;
		}
		sent.Parts.Add({part.Guid, FObjectReplicator(part.Object), ++LastStay});
		FNetworkGUID guid = Map.GetNetGUIDFromObject(object);
		if (!FNetGUIDCache::IsNamed(guid) && object != &actor.Actor)
		{
			Message.WriteBit(1);
			Message << guid;
			Map.WriteObject(Message, object->GetClass());
			Map.WriteObject(Message, object->GetOuter());
		}
	}
	Message.WriteBit(0);

	PartGuids.Reset();
	for (const FServedActor::FPart& part : actor.Parts)
	{
		PartGuids.Add(part.Guid);
	}
	TArray<FNetworkGUID> gone;
	for (int32 index = sent.Parts.Num() - 1; index > 0; --index)
	{
		const FNetworkGUID guid = sent.Parts[index].Guid;
		if (PartGuids.Contains(guid))
		{
			continue;
		}
		// Clients keep objects that are no longer replicated if they are components or have a fixed name.
		const UObject* const object = sent.Parts[index].Replicator.GetObject();
		const bool isKept = IsValid(object) && (object->IsA<UActorComponent>() || FNetGUIDCache::IsNamed(guid));
		if (!isKept)
		{
			gone.Add(guid);
		}
		sent.Parts.RemoveAt(index);
	}
	uint32 numGone = uint32(gone.Num());
	Message.SerializeIntPacked(numGone);
	for (FNetworkGUID& guid : gone)
	{
		Message << guid;
	}
	sent.PartsVersion = actor.PartsVersion;
	bMustArrive = true;
}

void FClientLine::WriteValues(const FServedActor& actor, FSentActor& sent, ENetRelation relation)
{
	for (FSentActor::FPart& part : sent.Parts)
	{
		if (!part.Replicator.Write(Update, &Connection, relation))
		{
			continue;
		}
		FNetworkGUID guid = part.Guid == actor.Guid ? FNetworkGUID() : part.Guid;
		Message.WriteBit(1);
		Message << guid;
		Update.AppendTo(Message);
		Receipts.Add({actor.Guid, part.Guid, Update.Id, part.Stay});
		bMustArrive |= Update.bMustArrive;
	}
	Message.WriteBit(0);
}

FSentActor::FPart* FClientLine::FindPart(const FNetReceipt& receipt) const
{
	const FServedActor* const actor = Server.Find(receipt.Actor);
	FSentActor* const sent = actor ? FindSent(*actor) : nullptr;
	FSentActor::FPart* const part = sent ? sent->FindPart(receipt.Object) : nullptr;
	return part && part->Stay == receipt.Stay ? part : nullptr;
}

void FClientLine::OnArrived(const FNetReceipt& receipt)
{
	if (!receipt.Actor.IsValid())
	{
		FNetLine::OnArrived(receipt);
		return;
	}
	if (FSentActor::FPart* const part = FindPart(receipt))
	{
		part->Replicator.OnArrived(receipt.Update);
	}
}

void FClientLine::OnLost(const FNetReceipt& receipt)
{
	if (FSentActor::FPart* const part = FindPart(receipt))
	{
		part->Replicator.OnLost(receipt.Update);
		FServedActor& actor = *Server.Find(receipt.Actor);
		actor.Clients[Slot].KnownVersion = 0;
		Server.LookAgain(actor);
	}
}
