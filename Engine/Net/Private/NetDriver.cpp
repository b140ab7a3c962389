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

/** Request for a connection. The client repeats it until the server answers. */
struct FJoinAttempt
{
	FNetAddress Server;
	FHandshake::FMessage Message;
	double LastRequestTime = -1;
};

namespace
{
	/** Time after which a client repeats its request for a connection, in seconds. */
	constexpr double AskAgainSeconds = 0.25;
	/** Time without an answer from the server after which a joining client starts the handshake again, in seconds. */
	constexpr double StartOverSeconds = 5;
	/** Time without data from the server after which a client believes the message that its connection is unknown, in seconds. */
	constexpr double ForgottenSeconds = 2;

	/** Maximum number of datagrams that are read in one frame. Further datagrams are read in the next frame. */
	constexpr int32 MaxDatagramsPerFrame = 8192;
	/** Maximum number of unknown senders per frame that are told that the server does not know their connection. */
	constexpr int32 MaxUnknownPerFrame = 64;
	/** Maximum number of new connections per frame. Limits the load that repeated connection attempts can cause. */
	constexpr int32 MaxNewcomersPerFrame = 64;
	/** Seconds of silence after which a client that has not joined may be replaced by a new client. */
	constexpr double ReplaceableSilence = 10;
	/** Seconds after which a client that has not joined may be replaced by a new client, even if it keeps sending. */
	constexpr double ReplaceableAge = 20;
}

UNetDriver::UNetDriver(const FObjectInitializer& initializer) : Super(initializer) {}

UNetDriver::~UNetDriver() = default;

ENetMode UNetDriver::GetNetMode() const
{
	const UWorld* const world = World;
	return !IsServer()                                                                                  ? NM_Client
		   : world && world->GetGameInstance() && world->GetGameInstance()->IsDedicatedServerInstance() ? NM_DedicatedServer
																										: NM_ListenServer;
}

bool UNetDriver::InitListen(const FURL& url, FString& error)
{
	UClass* const graph = LoadClass<UReplicationGraph>(nullptr, *ReplicationDriverClassName);
	if (!graph)
	{
		error = FString::Printf(TEXT("there is no replication graph \"%s\""), *ReplicationDriverClassName);
		return false;
	}
	Handshake = MakeUnique<FHandshake>();
	Transport = INetTransport::Open(url, Handshake.Get(), error);
	if (!Transport)
	{
		error += TEXT(". To use another port, start the program with -port=NUMBER");
		return false;
	}
	ReplicationGraph = NewObject<UReplicationGraph>(this, graph);
	Server = MakeUnique<FNetServer>(*this);
	return true;
}

bool UNetDriver::InitConnect(const FURL& url, FString& error)
{
	FNetAddress server;
	if (!INetTransport::FindHost(url, server))
	{
		error = FString::Printf(TEXT("there is no host %s"), *url.Host);
		return false;
	}
	Transport = INetTransport::Open(url, nullptr, error);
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
	DeliverLastMessages();
	World = nullptr;
	Server.Reset();
	Transport.Reset();
}

void UNetDriver::DeliverLastMessages()
{
	// Returns true if the connection has not finished closing and the other side still answers.
	const auto isTalking = [](const UNetConnection* connection)
	{ return !connection->GetLine().IsOver() && connection->GetSilence() < 0.5 + 4 * connection->GetLine().GetLag(); };
	FlushLines();
	// Waits until the last messages have arrived. Otherwise, the other side would keep the connection until its timeout.
	while (((ServerConnection && isTalking(ServerConnection)) || ClientConnections.ContainsByPredicate(isTalking)) &&
		   Transport->WaitForOthers())
	{
		Time = Transport->GetTime();
		FNetAddress from;
		TArray<uint8> datagram;
		while (Transport->Receive(from, datagram))
		{
			UNetConnection* const connection = FindConnection(from, FHandshake::FCookie::ReadSession(datagram));
			if (connection && !FHandshake::IsHandshake(datagram))
			{
				connection->GetLine().Receive(datagram);
			}
		}
		FlushLines();
	}
}

void UNetDriver::FlushLines()
{
	for (UNetConnection* connection : ClientConnections)
	{
		connection->GetLine().Flush(*Transport);
	}
	if (ServerConnection)
	{
		ServerConnection->GetLine().Flush(*Transport);
	}
}

void UNetDriver::OnConnectionLost(UNetConnection& connection, ENetworkFailure::Type failure, const FString& text)
{
	connection.bClosed = true;
	if (IsServer())
	{
		static_cast<const FClientLine&>(connection.GetLine()).TellEnd(ENetCloseResult::Success, text);
	}
	else
	{
		GEngine->BroadcastNetworkFailure(World, this, failure, text);
		GEngine->ReturnToDefaultMap(World);
	}
}

void UNetDriver::TickDispatch(float)
{
	if (!Transport)
	{
		return;
	}
	const double before = Exchange(Time, Transport->GetTime());
	FrameSeconds = float(Time - before);
	if (Handshake)
	{
		Handshake->SetTime(Time);
	}
	if (Attempt)
	{
		AskServer();
	}
	// Reads the packets before it checks the timeouts. Packets that arrived during a long frame show which connections are still alive.
	ReceiveAll();
	if (Transport)
	{
		EndConnections();
	}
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
	FlushLines();
}

void UNetDriver::ReceiveAll()
{
	if (ServerConnection)
	{
		ServerConnection->GetLine().ReadBacklog();
	}
	for (UNetConnection* const connection : TArray<TObjectPtr<UNetConnection>>(ClientConnections))
	{
		connection->GetLine().ReadBacklog();
	}
	FNetAddress from;
	TArray<uint8> datagram;
	int32 numUnknown = 0;
	NumNewcomers = 0;
	// Checks Transport before each datagram, because the previous message may have ended the world and shut down this driver.
	for (int32 count = 0; count < MaxDatagramsPerFrame && Transport && Transport->Receive(from, datagram); ++count)
	{
		const uint32 session = FHandshake::FCookie::ReadSession(datagram);
		if (FHandshake::IsHandshake(datagram))
		{
			IsServer() ? ReceiveNewcomer(from, datagram) : ReceiveAnswer(from, datagram);
		}
		else if (UNetConnection* const connection = FindConnection(from, session))
		{
			ReceivePacket(*connection, datagram);
		}
		else if (IsServer() && ++numUnknown <= MaxUnknownPerFrame)
		{
			const TArray<uint8> answer = FHandshake::Write({FHandshake::EStep::Unknown, session});
			if (answer.Num() <= datagram.Num())
			{
				Transport->Send(from, answer);
			}
		}
	}
}

void UNetDriver::ReceivePacket(UNetConnection& connection, TConstArrayView<uint8> packet)
{
	connection.GetLine().Receive(packet);
	// GetLag() is the round-trip time. It includes the wait for the next frame, which is subtracted here.
	connection.AvgLag = FMath::Max(float(connection.GetLine().GetLag()) - FrameSeconds, 0.f) / 2;
	if (!connection.GetLine().IsIntroducing())
	{
		Attempt.Reset();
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

void UNetDriver::AskServer()
{
	if (ServerConnection && ServerConnection->GetSilence() > StartOverSeconds)
	{
		// The server may have been restarted, and no longer know this handshake. So the client begins a new one.
		StartOver();
	}
	if (!ServerConnection && Time - Attempt->LastRequestTime >= AskAgainSeconds)
	{
		Attempt->LastRequestTime = Time;
		Transport->Send(Attempt->Server, FHandshake::Write(Attempt->Message));
	}
}

void UNetDriver::StartOver()
{
	ServerConnection = nullptr;
	Attempt->Message = {FHandshake::EStep::Ask, FHandshake::MakeAttempt()};
}

void UNetDriver::ReceiveAnswer(const FNetAddress& from, TConstArrayView<uint8> datagram)
{
	FHandshake::FMessage message;
	// Ignores answers after the connection has ended. The server answers each packet, so several refusals can arrive in the same frame.
	if (!FHandshake::Read(datagram, message) || (ServerConnection && ServerConnection->IsClosed()))
	{
		return;
	}
	const bool isMeant = Attempt && from == Attempt->Server && message.Attempt == Attempt->Message.Attempt;
	if (isMeant && message.Step == FHandshake::EStep::Cookie && !ServerConnection)
	{
		ServerConnection = NewObject<UNetConnection>(this);
		ServerConnection->PlayerId = PlayerId;
		auto line = MakeUnique<FServerLine>(*ServerConnection, from, message.Cookie);
		const FKeyAgreement agreement;
		const TArray<uint8> key = agreement.Agree(message.PublicKey);
		message.Step = key.IsEmpty() ? FHandshake::EStep::Show : FHandshake::EStep::ShowKey;
		message.PublicKey = agreement.GetPublicKey();
		line->Introduce(FHandshake::Write(message));
		line->Greet(ServerURL, key);
		ServerConnection->Line = MoveTemp(line);
	}
	else if (isMeant && message.Step == FHandshake::EStep::Full && ServerConnection)
	{
		OnConnectionLost(*ServerConnection, ENetworkFailure::PendingConnectionFailure, TEXT("The server is full"));
	}
	else if (isMeant && message.Step == FHandshake::EStep::Unknown && ServerConnection)
	{
		// The server no longer accepts the cookie, for example because it has expired. The client asks for a new one.
		StartOver();
	}
	else if (message.Step == FHandshake::EStep::Unknown && !Attempt && FindConnection(from, uint32(message.Attempt)) &&
			 ServerConnection->GetSilence() > ForgottenSeconds)
	{
		static_cast<FServerLine&>(ServerConnection->GetLine()).OnForgotten();
	}
}

void UNetDriver::ReceiveNewcomer(const FNetAddress& from, TConstArrayView<uint8> datagram)
{
	FHandshake::FMessage message;
	const TConstArrayView<uint8> packet = FHandshake::GetPacket(datagram);
	if (packet.IsEmpty() || !FHandshake::Read(datagram, message))
	{
		return;
	}
	UNetConnection* connection = FindConnection(from, message.Cookie.GetSession());
	bool isFull = false;
	const bool mayCome = NumNewcomers < MaxNewcomersPerFrame && !Handshake->IsSpent(message.Cookie.GetSession());
	if (!connection && mayCome && MakeRoom(from, isFull))
	{
		++NumNewcomers;
		connection = NewObject<UNetConnection>(this);
		connection->Line = MakeUnique<FClientLine>(*connection, *Server, from, message.Cookie);
		if (const TArray<uint8> key = Handshake->GetAgreement().Agree(message.PublicKey); !key.IsEmpty())
		{
			connection->Line->AddKey(key);
		}
		ClientConnections.Add(connection);
	}
	if (connection)
	{
		ReceivePacket(*connection, packet);
	}
	else if (isFull)
	{
		Transport->Send(from, FHandshake::Write({FHandshake::EStep::Full, message.Attempt, message.Cookie}));
	}
}

bool UNetDriver::MakeRoom(const FNetAddress& from, bool& outIsFull)
{
	const auto getLine = [](const UNetConnection* connection) -> const FClientLine&
	{ return static_cast<const FClientLine&>(connection->GetLine()); };
	const auto countFrom = [&](uint32 ip)
	{
		int32 count = 0;
		for (const UNetConnection* connection : ClientConnections)
		{
			count += connection->GetLine().Address.Ip == ip && !getLine(connection).HasJoined();
		}
		return count;
	};
	const int32 numFromThere = countFrom(from.Ip);
	const bool isAddressFull = numFromThere >= MaxJoiningFromAddress;
	if (!isAddressFull && ClientConnections.Num() < MaxConnections)
	{
		return true;
	}

	// Disconnects a client that has not joined yet. Prefers clients that have not logged in, then the address with the most connections,
	// then the oldest connection.
	struct FRank
	{
		bool bIsStranger = false;
		int32 NumFromThere = 0;
		double Age = 0;

		auto operator<=>(const FRank&) const = default;
	};
	FRank first;
	int32 leaving = INDEX_NONE;
	for (int32 index = 0; index < ClientConnections.Num(); ++index)
	{
		const FClientLine& line = getLine(ClientConnections[index]);
		if (line.HasJoined() || (isAddressFull && line.Address.Ip != from.Ip))
		{
			continue;
		}
		const FRank rank = {line.IsStranger(), isAddressFull ? 0 : countFrom(line.Address.Ip), line.GetAge()};
		const bool mayLeave = rank.bIsStranger || rank.NumFromThere > numFromThere + 1 || rank.Age > ReplaceableAge ||
							  ClientConnections[index]->GetSilence() > ReplaceableSilence;
		if (mayLeave && (leaving == INDEX_NONE || rank > first))
		{
			first = rank;
			leaving = index;
		}
	}
	outIsFull = leaving == INDEX_NONE;
	if (outIsFull)
	{
		return false;
	}
	UNetConnection& ended = *ClientConnections[leaving];
	OnConnectionLost(ended, ENetworkFailure::ConnectionTimeout, TEXT("Another player needs the place"));
	EndConnection(ended);
	if (Server->Forget(static_cast<FClientLine&>(ended.GetLine())))
	{
		RemoveConnection(leaving);
	}
	return true;
}

void UNetDriver::EndConnections()
{
	const auto isSilent = [this](const UNetConnection& connection)
	{
		const float patience = connection.PlayerController ? ConnectionTimeout : InitialConnectTimeout;
		const bool isStranger = IsServer() && static_cast<const FClientLine&>(connection.GetLine()).IsStranger();
		return !connection.IsClosed() &&
			   (isStranger ? connection.GetLine().GetAge() > LoginTimeout : connection.GetSilence() > patience);
	};
	for (int32 index = ClientConnections.Num() - 1; index >= 0; --index)
	{
		UNetConnection* const connection = ClientConnections[index];
		if (isSilent(*connection))
		{
			OnConnectionLost(*connection, ENetworkFailure::ConnectionTimeout, TEXT("The client did not answer for too long"));
		}
		else if (!connection->IsClosed() && static_cast<FClientLine&>(connection->GetLine()).IsIdling(FrameSeconds))
		{
			OnConnectionLost(*connection, ENetworkFailure::ConnectionTimeout, TEXT("The client did not load the map"));
		}
		else if (!connection->IsClosed() && connection->GetLine().IsOverfull())
		{
			OnConnectionLost(
				*connection, ENetworkFailure::ConnectionTimeout, TEXT("The client does not confirm what it receives"));
		}
		if (!connection->IsClosed())
		{
			continue;
		}
		EndConnection(*connection);
		const bool isForgotten = Server->Forget(static_cast<FClientLine&>(connection->GetLine()));
		if (isForgotten && connection->GetLine().IsOver())
		{
			// The other side waits until its last message is confirmed. So the confirmation is sent before the connection is removed.
			connection->GetLine().Flush(*Transport);
			RemoveConnection(index);
		}
	}
	if (ServerConnection && isSilent(*ServerConnection))
	{
		OnConnectionLost(*ServerConnection, ENetworkFailure::ConnectionTimeout, TEXT("The server does not answer"));
	}
}

void UNetDriver::RemoveConnection(int32 index)
{
	UNetConnection& connection = *ClientConnections[index];
	ClientConnections.RemoveAt(index);
	Handshake->Spend(connection.GetLine().GetSession());
	// Frees most of the connection's memory now. The garbage collector would free it later.
	if (static_cast<const FClientLine&>(connection.GetLine()).HasJoined())
	{
		connection.GetLine().FreePacker();
	}
	else
	{
		// Frees the connection completely, because no game object refers to a connection that never joined.
		connection.Line.Reset();
		connection.RequestURL.Empty();
		connection.PackageMap->MarkAsGarbage();
		connection.MarkAsGarbage();
	}
}

void UNetDriver::EndConnection(UNetConnection& connection)
{
	Server->OnLeft(static_cast<FClientLine&>(connection.GetLine()));
	connection.CleanUp();
}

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
	if (Server)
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

void UNetDriver::FindUnmarkedChanges(TFunctionRef<void(const UObject&, const FProperty&)> report) const
{
	if (Server)
	{
		Server->FindUnmarked(report);
	}
}
