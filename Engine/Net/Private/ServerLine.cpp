#include "ServerLine.h"

#include "Components/ActorComponent.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/Level.h"
#include "Engine/LocalPlayer.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "GameFramework/Info.h"
#include "GameFramework/PlayerController.h"
#include "HAL/PlatformMisc.h"
#include "InterfaceVersion.h"
#include "Misc/LoginKey.h"
#include "Net/EncryptionKeyResponse.h"
#include "NetGUIDCache.h"
#include "ObjectReplicator.h"
#include "RemoteCalls.h"
#include "RepValue.h"
#include "UObject/NoExportTypes.h"
#include "UObject/Package.h"

FServerLine::FServerLine(UNetConnection& connection, const FNetAddress& address, const FHandshake::FCookie& cookie)
	: FNetLine(connection, MakeShared<FNetGUIDCache>(false), address, cookie)
{
}

FServerLine::~FServerLine()
{
	FWorldDelegates::LevelAddedToWorld.Remove(LevelAddedHandle);
	FWorldDelegates::PreLevelRemovedFromWorld.Remove(LevelRemovedHandle);
}

void FServerLine::Greet(const FURL& url, TConstArrayView<uint8> key)
{
	ServerURL = url;
	AgreedKey = TArray<uint8>(key);
	FNetBitWriter hello = Begin(ENetMessage::Hello);
	FString version = UE::Net::GetInterfaceVersion();
	FString token = url.GetOption(TEXT("EncryptionToken="), TEXT(""));
	hello << version << token;
	Send(hello);
	// Earlier versions have no key. They refuse this client as soon as they have read its version.
	if (token.IsEmpty() && !key.IsEmpty())
	{
		AddKey(key);
		Login();
	}
}

void FServerLine::OnKey(const FEncryptionKeyResponse& response)
{
	if (response.Response != EEncryptionResponse::Success || response.EncryptionData.Key.IsEmpty())
	{
		Connection.Close();
		GetDriver().OnConnectionLost(Connection, ENetworkFailure::PendingConnectionFailure, response.ErrorMsg);
		return;
	}
	AddKey(AgreedKey);
	AddKey(response.EncryptionData.Key);
	Login();
}

void FServerLine::Login()
{
	FNetBitWriter login = Begin(ENetMessage::Login);
	FURL wishes;
	wishes.Op = ServerURL.Op;
	wishes.Portal = ServerURL.Portal;
	FString options = wishes.ToString();
	bool isWhole = true;
	Connection.CurrentNetSpeed = GetDefault<UPlayer>()->ConfiguredInternetSpeed;
	login << options << Connection.CurrentNetSpeed;
	Connection.PlayerId.NetSerialize(login, &Map, isWhole);
	FString loginId = FPlatformMisc::GetLoginId();
	TArray<uint8> signature = FLoginKey::Sign(GetChallenge());
	login << loginId << signature;
	Send(login);
}

void FServerLine::Join()
{
	UWorld* const ownWorld = GetDriver().GetWorld();
	GetCache().SetWorld(ownWorld);
	Send(Begin(ENetMessage::Joined));
	for (const ULevel* level : ownWorld->GetLevels())
	{
		SendLevelShown(level, true);
	}
	const auto report = [this](bool isShown)
	{
		return [this, isShown](const ULevel* level, const UWorld* world)
		{
			if (level && world == GetDriver().GetWorld())
			{
				SendLevelShown(level, isShown);
			}
		};
	};
	LevelAddedHandle = FWorldDelegates::LevelAddedToWorld.AddLambda(report(true));
	LevelRemovedHandle = FWorldDelegates::PreLevelRemovedFromWorld.AddLambda(report(false));
}

void FServerLine::SendLevelShown(const ULevel* level, bool isShown)
{
	FString name = FNetGUIDCache::GetLevelName(level, GetDriver().GetWorld());
	if (!name.IsEmpty())
	{
		FNetBitWriter message = Begin(ENetMessage::LevelShown);
		message << name;
		message.WriteBit(isShown);
		Send(message);
	}
}

void FServerLine::OnClosed(int32 result, const FString& text)
{
	// Reports no failure if the client is already traveling to the server's next map.
	const FWorldContext* const context = GEngine->GetWorldContextFromWorld(GetDriver().GetWorld());
	if (context && (!context->TravelURL.IsEmpty() || context->PendingNetGame))
	{
		Connection.Close();
		return;
	}
	if (result == ENetCloseResult::Travels)
	{
		bShallComeAgain = true;
		GEngine->SetClientTravel(GetDriver().GetWorld(), *ServerURL.ToString(), TRAVEL_Absolute);
		Connection.Close();
		return;
	}
	const ENetworkFailure::Type failure = result == ENetCloseResult::OutdatedClient   ? ENetworkFailure::OutdatedClient
										  : result == ENetCloseResult::OutdatedServer ? ENetworkFailure::OutdatedServer
										  : MapName.IsEmpty()                         ? ENetworkFailure::PendingConnectionFailure
																					  : ENetworkFailure::FailureReceived;
	GetDriver().OnConnectionLost(Connection, failure, text);
}

void FServerLine::OnForgotten()
{
	OnClosed(ENetCloseResult::Success, TEXT("The server has ended the connection"));
}

bool FServerLine::Handle(ENetMessage kind, FNetBitReader& in)
{
	switch (kind)
	{
	case ENetMessage::Encryption:
		// A server without its own key could use the login elsewhere, because other servers may also know the game's key.
		bIsAskedForKey = in.ReadBit() && !AgreedKey.IsEmpty();
		if (!bIsAskedForKey && !in.IsError())
		{
			// This client has requested encryption, so it does not log in over an unencrypted connection.
			Connection.Close();
			GetDriver().OnConnectionLost(
				Connection, ENetworkFailure::PendingConnectionFailure, TEXT("The server does not encrypt the connection"));
		}
		return !in.IsError();
	case ENetMessage::Welcome:
		in << MapName;
		return !in.IsError() && !MapName.IsEmpty();
	case ENetMessage::Names:
		Map.ReadNames(in);
		return !in.IsError();
	case ENetMessage::Actor:
		return ReadActor(in);
	case ENetMessage::ActorGone:
		return ReadActorGone(in);
	case ENetMessage::PlacedActorDestroyed:
		return ReadPlacedActorDestroyed(in);
	case ENetMessage::Call:
		return UE::Net::ReceiveCall(in, Connection);
	default:
		return false;
	}
}

void FServerLine::SendCall(UObject* target, UFunction* function, void* parameters)
{
	FNetBitWriter call(&Map);
	if (WriteCall(call, target, function, parameters))
	{
		Send(call, !function->HasAnyFunctionFlags(FUNC_NetReliable));
	}
}

UObject* FServerLine::FindInGame(FNetworkGUID guid) const
{
	UObject* const object = GetCache().Resolve(guid);
	return GetCache().IsInGame(object) ? object : nullptr;
}

bool FServerLine::ReadActor(FNetBitReader& in)
{
	FNetworkGUID guid;
	in << guid;
	const bool isAutonomous = in.ReadBit();
	const bool isNew = in.ReadBit();
	AActor* const actor = isNew && !FNetGUIDCache::IsNamed(guid) ? MakeActor(in, guid) : Cast<AActor>(FindInGame(guid));
	if (in.IsError())
	{
		return false;
	}
	if (actor)
	{
		actor->Role = isAutonomous ? ROLE_AutonomousProxy : ROLE_SimulatedProxy;
		actor->RemoteRole = ROLE_Authority;
	}

	TArray<UObject*> made;
	TArray<FNetworkGUID> gone;
	if (in.ReadBit() && !MakeParts(in, guid, made, gone))
	{
		return false;
	}
	if (actor)
	{
		actor->PreNetReceive();
	}
	FReceivedUpdate update(Map, &Connection);
	while (in.ReadBit())
	{
		FNetworkGUID part;
		in << part;
		UObject* const object = part.IsValid() ? FindInGame(part) : actor;
		if (!update.Read(object, in))
		{
			return false;
		}
	}
	if (in.IsError() || !update.ReadDeltas())
	{
		return false;
	}
	if (actor)
	{
		actor->PostNetReceive();
	}
	update.CallNotifies(actor);

	for (UObject* object : made)
	{
		if (UActorComponent* const component = Cast<UActorComponent>(object))
		{
			component->RegisterComponent();
		}
	}
	if (actor && isNew)
	{
		actor->PostNetInit();
		actor->DeferredBeginPlay();
		if (APlayerController* const controller = Cast<APlayerController>(actor))
		{
			controller->NotifyLoadedWorld(actor->GetWorld()->GetPackage()->GetFName(), true);
		}
	}
	for (const FNetworkGUID part : gone)
	{
		RemovePart(part);
		Parts.FindOrAdd(guid).Remove(part);
	}
	GetCache().HealReferences();
	return true;
}

AActor* FServerLine::MakeActor(FNetBitReader& in, FNetworkGUID guid)
{
	FNetworkGUID classGuid, levelGuid;
	UClass* const type = Cast<UClass>(Map.ReadObject(in, classGuid));
	UWorld* const world = GetDriver().GetWorld();
	if (!world)
	{
		// Only a malicious server sends actors before the client has loaded the map.
		in.SetError();
		return nullptr;
	}
	ULevel* const level = in.ReadBit() ? Cast<ULevel>(Map.ReadObject(in, levelGuid)) : world->PersistentLevel.Get();
	uint32 number = 0;
	in.SerializeIntPacked(number);
	FVector location = FVector::ZeroVector;
	FQuat rotation = FQuat::Identity;
	FVector scale = FVector::OneVector;
	in << location;
	if (in.ReadBit())
	{
		in << rotation;
	}
	if (in.ReadBit())
	{
		in << scale;
	}
	UE::Net::ReplaceInfinite(*TBaseStructure<FVector>::Get(), &location);
	UE::Net::ReplaceInfinite(*TBaseStructure<FQuat>::Get(), &rotation);
	UE::Net::ReplaceInfinite(*TBaseStructure<FVector>::Get(), &scale);
	if (in.IsError() || !type || !level)
	{
		UE_CLOG(!in.IsError(), LogNet, Error, TEXT("An actor of the server cannot be shown, because its %s is missing here"),
			type ? TEXT("level") : TEXT("class"));
		return nullptr;
	}

	FActorSpawnParameters parameters;
	// Actors have the same number on the server and all clients.
	parameters.Name = FName(type->GetFName(), int32(number));
	parameters.NameMode = FActorSpawnParameters::ESpawnActorNameMode::Requested;
	parameters.OverrideLevel = level;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	parameters.TransformScaleMethod = ESpawnActorScaleMethod::OverrideRootScale;
	parameters.bRemoteOwned = true;
	parameters.bDeferBeginPlay = true;
	const FTransform place(rotation, location, scale);
	AActor* const actor = world->SpawnActor(type, &place, parameters);
	if (!actor)
	{
		return nullptr;
	}
	GetCache().Register(guid, actor);
	if (APlayerController* const controller = Cast<APlayerController>(actor))
	{
		// A client receives only its own player's controller, so the controller belongs to this connection.
		controller->NetConnection = &Connection;
		Connection.PlayerController = controller;
		Connection.OwningActor = controller;
		if (ULocalPlayer* const player = world->GetGameInstance()->GetFirstGamePlayer())
		{
			player->CurrentNetSpeed = Connection.CurrentNetSpeed;
			controller->SetPlayer(player);
		}
	}
	return actor;
}

bool FServerLine::MakeParts(FNetBitReader& in, FNetworkGUID actor, TArray<UObject*>& outMade, TArray<FNetworkGUID>& outGone)
{
	while (in.ReadBit())
	{
		FNetworkGUID guid, classGuid, outerGuid;
		in << guid;
		UClass* const type = Cast<UClass>(Map.ReadObject(in, classGuid));
		UObject* const outer = Map.ReadObject(in, outerGuid);
		// Ignores types that cannot exist in this object. Only a malicious server sends them.
		const bool canExist =
			type && outer && !type->HasAnyClassFlags(CLASS_Abstract) && (!type->ClassWithin || outer->IsA(type->ClassWithin));
		if (!in.IsError() && canExist && GetCache().IsInGame(outer))
		{
			UObject* const object = NewObject<UObject>(outer, type);
			GetCache().Register(guid, object);
			outMade.Add(object);
			Parts.FindOrAdd(actor).Add(guid);
		}
	}
	uint32 numGone = 0;
	in.SerializeIntPacked(numGone);
	for (; numGone > 0 && !in.IsError(); --numGone)
	{
		in << outGone.AddDefaulted_GetRef();
	}
	return !in.IsError();
}

void FServerLine::RemovePart(FNetworkGUID part)
{
	UObject* const object = FindInGame(part);
	if (UActorComponent* const component = Cast<UActorComponent>(object))
	{
		component->DestroyComponent();
	}
	else if (object)
	{
		object->MarkAsGarbage();
	}
	GetCache().Forget(part);
}

bool FServerLine::ReadActorGone(FNetBitReader& in)
{
	FNetworkGUID guid;
	uint32 reason = 0;
	in << guid;
	in.SerializeInt(reason, uint32(EActorGone::Count));
	AActor* const actor = in.IsError() ? nullptr : Cast<AActor>(FindInGame(guid));
	if (!actor)
	{
		return !in.IsError();
	}
	switch (EActorGone(reason))
	{
	case EActorGone::TornOff:
		if (actor->IsA<AInfo>())
		{
			// Only things in the world live on. With authority over the game's rules, the client would use the player's own blueprints.
			return true;
		}
		actor->Role = ROLE_Authority;
		actor->RemoteRole = ROLE_None;
		actor->bTearOff = true;
		actor->TornOff();
		return true;
	case EActorGone::Irrelevant:
		if (actor->bNetStartup)
		{
			return true;
		}
		break;
	default:
		break;
	}
	actor->Destroy(true);
	TArray<FNetworkGUID> parts;
	Parts.RemoveAndCopyValue(guid, parts);
	for (const FNetworkGUID part : parts)
	{
		RemovePart(part);
	}
	GetCache().Forget(guid);
	return true;
}

bool FServerLine::ReadPlacedActorDestroyed(FNetBitReader& in)
{
	FNetName name;
	in << name;
	if (in.IsError())
	{
		return false;
	}
	AActor* const actor = Cast<AActor>(GetCache().FindNamed(name));
	if (GetCache().IsInGame(actor))
	{
		actor->Destroy(true);
	}
	return true;
}
