#include "Engine/NetDriver.h"

#include "ClientLine.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/Level.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "NetGUIDCache.h"
#include "NetServer.h"
#include "ReplicationGraph.h"
#include "ServerLine.h"
#include "Transport/Handshake.h"

/** What a client says again and again until the server has heard it. */
struct FJoinAttempt
{
	FNetAddress Server;
	FHandshake::FMessage Message;
	double LastSaid = -1;
};

/** Seconds between two tries. */
static constexpr double AskAgainSeconds = 0.25;
/** Without a word from the server so long, a client forgets what it was told at first. */
static constexpr double StartOverSeconds = 5;

UNetDriver::UNetDriver(const FObjectInitializer& initializer) : Super(initializer) {}

UNetDriver::~UNetDriver() = default;

ENetMode UNetDriver::GetNetMode() const
{
	const UWorld* const world = World;
	return !IsServer()                                                                                  ? NM_Client
		   : world && world->GetGameInstance() && world->GetGameInstance()->IsDedicatedServerInstance() ? NM_DedicatedServer
																										: NM_ListenServer;
}

// Opening and closing.

bool UNetDriver::InitListen(const FURL& url, FString& error)
{
	Transport = INetTransport::Open(url, true, error);
	if (!Transport)
	{
		return false;
	}
	if (!ReplicationDriverClassName.IsEmpty())
	{
		if (UClass* const type = LoadClass<UReplicationGraph>(nullptr, *ReplicationDriverClassName))
		{
			ReplicationGraph = NewObject<UReplicationGraph>(this, type);
		}
		UE_CLOG(!ReplicationGraph, LogNet, Error, TEXT("There is no replication graph %s"), *ReplicationDriverClassName);
	}
	Handshake = MakeUnique<FHandshake>();
	Server = MakeUnique<FNetServer>(*this);
	return true;
}

bool UNetDriver::InitConnect(const FURL& url, FString& error)
{
	FNetAddress server;
	if (!INetTransport::FindHost(url, server))
	{
		error = FString::Printf(TEXT("There is no host %s"), *url.Host);
		return false;
	}
	Transport = INetTransport::Open(url, false, error);
	if (!Transport)
	{
		return false;
	}
	ServerURL = url;
	Attempt = MakeUnique<FJoinAttempt>();
	Attempt->Server = server;
	Attempt->Message.Attempt = FHandshake::MakeAttempt();
	return true;
}

void UNetDriver::SetWorld(UWorld* world)
{
	World = world;
	if (Server && world)
	{
		Server->Serve(*world);
	}
}

void UNetDriver::Shutdown()
{
	if (!Transport)
	{
		return;
	}
	for (UNetConnection* connection : ClientConnections)
	{
		connection->Close(ENetCloseResult::Success, TEXT("The server has ended the game"));
	}
	if (ServerConnection)
	{
		ServerConnection->Close();
	}
	for (UNetConnection* connection : ClientConnections)
	{
		connection->GetLine().Flush(*Transport);
	}
	if (ServerConnection)
	{
		ServerConnection->GetLine().Flush(*Transport);
	}
	World = nullptr;
	Server.Reset();
	Transport.Reset();
}

void UNetDriver::OnConnectionLost(UNetConnection& connection, ENetworkFailure::Type failure, const FString& text)
{
	connection.bClosed = true;
	if (IsServer())
	{
		UE_LOG(LogNet, Log, TEXT("%s is gone: %s"), *connection.LowLevelGetRemoteAddress(true), *text);
	}
	else
	{
		GEngine->BroadcastNetworkFailure(World, this, failure, text);
		GEngine->ReturnToDefaultMap(World);
	}
}

// The frame.

void UNetDriver::TickDispatch(float deltaTime)
{
	Time += deltaTime;
	FrameSeconds = deltaTime;
	if (!Transport)
	{
		return;
	}
	EndConnections();
	if (Attempt)
	{
		AskServer();
	}
	ReceiveAll();
}

void UNetDriver::TickFlush(float)
{
	if (!Transport)
	{
		return;
	}
	if (Server && World && World->HasBegunPlay())
	{
		Server->Replicate();
	}
	for (UNetConnection* connection : ClientConnections)
	{
		connection->GetLine().Flush(*Transport);
	}
	if (ServerConnection)
	{
		ServerConnection->GetLine().Flush(*Transport);
	}
}

void UNetDriver::ReceiveAll()
{
	// A message may end the driver's world, and the driver with it.
	if (ServerConnection)
	{
		ServerConnection->GetLine().ReadBacklog();
	}
	FNetAddress from;
	TArray<uint8> datagram;
	while (Transport && Transport->Receive(from, datagram))
	{
		if (FHandshake::IsHandshake(datagram))
		{
			ReceiveHandshake(from, datagram);
		}
		else if (UNetConnection* const connection = FindConnection(from, FHandshake::FCookie::ReadSession(datagram)))
		{
			connection->GetLine().Receive(datagram);
			connection->AvgLag = float(connection->GetLine().GetLag() / 2);
			Attempt.Reset();
		}
	}
}

UNetConnection* UNetDriver::FindConnection(const FNetAddress& address, uint32 session) const
{
	const auto isMeant = [&](const UNetConnection* connection)
	{ return connection->GetLine().GetSession() == session && connection->GetLine().Address == address; };
	if (ServerConnection)
	{
		return isMeant(ServerConnection) ? ServerConnection.Get() : nullptr;
	}
	const TObjectPtr<UNetConnection>* const found = ClientConnections.FindByPredicate(isMeant);
	return found ? found->Get() : nullptr;
}

// The handshake.

void UNetDriver::AskServer()
{
	if (ServerConnection && ServerConnection->GetSilence() > StartOverSeconds)
	{
		// The one who gave the cookie is no more, but a new server may have taken its place.
		ServerConnection = nullptr;
		Attempt->Message = {FHandshake::EStep::Ask, FHandshake::MakeAttempt()};
	}
	if (Time - Attempt->LastSaid >= AskAgainSeconds)
	{
		Attempt->LastSaid = Time;
		Transport->Send(Attempt->Server, FHandshake::Write(Attempt->Message));
	}
}

void UNetDriver::ReceiveHandshake(const FNetAddress& from, TConstArrayView<uint8> datagram)
{
	FHandshake::FMessage message;
	if (!FHandshake::Read(datagram, message))
	{
		return;
	}
	if (!IsServer())
	{
		const bool isAnswer = Attempt && Attempt->Message.Step == FHandshake::EStep::Ask && from == Attempt->Server &&
							  message.Step == FHandshake::EStep::Cookie && message.Attempt == Attempt->Message.Attempt;
		if (isAnswer)
		{
			Attempt->Message = message;
			Attempt->Message.Step = FHandshake::EStep::Show;
			Attempt->LastSaid = -1;
			ServerConnection = NewObject<UNetConnection>(this);
			ServerConnection->PlayerId = PlayerId;
			auto line = MakeUnique<FServerLine>(*ServerConnection, from, message.Cookie);
			line->Greet(ServerURL);
			ServerConnection->Line = MoveTemp(line);
			AskServer();
		}
		return;
	}
	if (message.Step == FHandshake::EStep::Ask)
	{
		const FHandshake::FCookie cookie = Handshake->MakeCookie(from, message.Attempt, Time);
		Transport->Send(from, FHandshake::Write({FHandshake::EStep::Cookie, message.Attempt, cookie}));
		return;
	}
	const uint32 session = message.Cookie.GetSession();
	const bool isNew = message.Step == FHandshake::EStep::Show && Handshake->IsValid(from, message, Time) &&
					   !FindConnection(from, session) && ClientConnections.Num() < MaxConnections;
	if (isNew)
	{
		UNetConnection* const connection = NewObject<UNetConnection>(this);
		connection->Line = MakeUnique<FClientLine>(*connection, *Server, from, message.Cookie, Server->FindSlot());
		ClientConnections.Add(connection);
	}
}

// The end of connections.

void UNetDriver::EndConnections()
{
	const auto isSilent = [this](const UNetConnection& connection)
	{
		const float patience = connection.PlayerController ? ConnectionTimeout : InitialConnectTimeout;
		return !connection.IsClosed() && connection.GetSilence() > patience;
	};
	for (int32 index = ClientConnections.Num() - 1; index >= 0; --index)
	{
		UNetConnection* const connection = ClientConnections[index];
		if (isSilent(*connection))
		{
			OnConnectionLost(*connection, ENetworkFailure::ConnectionTimeout, TEXT("Nothing was heard of it for too long"));
		}
		if (!connection->IsClosed())
		{
			continue;
		}
		EndConnection(*connection);
		const bool isForgotten = Server->Forget(static_cast<FClientLine&>(connection->GetLine()));
		if (isForgotten && connection->GetLine().IsOver())
		{
			ClientConnections.RemoveAt(index);
		}
	}
	if (ServerConnection && isSilent(*ServerConnection))
	{
		OnConnectionLost(*ServerConnection, ENetworkFailure::ConnectionTimeout, TEXT("The server does not answer"));
	}
}

void UNetDriver::EndConnection(UNetConnection& connection)
{
	Server->OnLeft(static_cast<FClientLine&>(connection.GetLine()));
	connection.CleanUp();
}

// Actors, as their world tells it.

void UNetDriver::ProcessRemoteFunction(
	AActor* actor, UFunction* function, void* parameters, FOutParmRec*, FFrame*, UObject* subObject)
{
	UObject* const target = subObject ? subObject : actor;
	if (Server)
	{
		Server->Call(*actor, target, function, parameters);
	}
	else if (ServerConnection && !ServerConnection->IsClosed())
	{
		static_cast<FServerLine&>(ServerConnection->GetLine()).SendCall(target, function, parameters);
	}
}

void UNetDriver::AddNetworkActor(AActor* actor)
{
	if (Server && actor)
	{
		Server->Add(*actor);
	}
}

void UNetDriver::RemoveNetworkActor(AActor* actor)
{
	if (Server)
	{
		Server->Remove(*actor, EActorGone::Irrelevant);
	}
}

void UNetDriver::NotifyActorDestroyed(AActor* actor, bool)
{
	if (Server)
	{
		Server->Remove(*actor, EActorGone::Destroyed);
	}
}

void UNetDriver::NotifyActorTearOff(AActor* actor)
{
	if (Server)
	{
		Server->TearOff(*actor);
	}
}

void UNetDriver::NotifyActorDormancyChange(AActor* actor, ENetDormancy oldDormancy)
{
	if (ReplicationGraph)
	{
		ReplicationGraph->NotifyActorDormancyChange(actor, oldDormancy);
	}
	ForceNetUpdate(actor);
}

void UNetDriver::FlushActorDormancy(AActor* actor)
{
	ForceNetUpdate(actor);
}

void UNetDriver::ForceNetUpdate(AActor* actor)
{
	if (Server)
	{
		Server->Wake(*actor);
	}
}
