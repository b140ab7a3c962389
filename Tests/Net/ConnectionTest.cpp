#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/PendingNetGame.h"
#include "EngineUtils.h"
#include "GameFramework/GameSession.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerState.h"
#include "HAL/PlatformMisc.h"
#include "InterfaceVersion.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Misc/LoginKey.h"
#include "Misc/NetworkVersion.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "NetLine.h"
#include "PlayActors.h"
#include "Stranger.h"
#include "Transport/Handshake.h"
#include "Transport/PacketCipher.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

// How clients join and leave a game

namespace
{
	class Connections : public testing::Test
	{
	protected:
		Connections()
		{
			Handle =
				GEngine->OnNetworkFailure().AddLambda([](UWorld*, UNetDriver*, ENetworkFailure::Type type, const FString& text)
					{ GetNews().Add(FString(ENetworkFailure::ToString(type)) + TEXT(": ") + text); });
		}
		~Connections() override
		{
			GEngine->OnNetworkFailure().Remove(Handle);
			GetNews().Empty();
		}

		/** Joins, and returns the messages until the client is in the game or was refused. */
		FString Join(const TCHAR* options)
		{
			GetNews().Empty();
			const FNetMachine& client = Bench.StartClient(options);
			Bench.StepUntil([&] { return !GetNews().IsEmpty() || client.GetController(); });
			return FString::Join(GetNews(), TEXT("\n"));
		}

		FNetBench Bench{{.GameMode = APlayGameMode::StaticClass(), .GameInstance = UPlayGame::StaticClass()}};
		FDelegateHandle Handle;
	};
}

TEST_F(Connections, CreatePlayersWithTheirUrlOptions)
{
	FString identity = TEXT("=,+/.");
	while (identity.Len() < 2000)
	{
		identity += TEXT("0123456789abcdef");
	}
	FNetMachine& client = Bench.AddClient(TEXT("?Name=Ann?ClientIdentity=") + identity);
	APlayerController* const controller = Bench.GetConnection(client)->PlayerController;
	EXPECT_FALSE(controller->IsLocalController());
	EXPECT_TRUE(client.GetController()->IsLocalController());
	EXPECT_EQ(client.GetController()->GetLocalRole(), ROLE_AutonomousProxy);
	EXPECT_EQ(Bench.FindCopy(client, controller), client.GetController());
	EXPECT_TRUE(Bench.GetConnection(client)->RequestURL.Contains(identity));

	// A client knows other players only by their player states.
	FNetMachine& other = Bench.AddClient(TEXT("?Name=Bob"));
	Bench.Settle(40);
	TSet<FString> names;
	for (const APlayerState* playerState : TActorRange<APlayerState>(other))
	{
		names.Add(playerState->GetPlayerName());
	}
	EXPECT_EQ(names.Num(), 2);
	EXPECT_TRUE(names.Contains(TEXT("Ann")) && names.Contains(TEXT("Bob")));
	EXPECT_EQ(other->GetNumPlayerControllers(), 1);
	// Each client controls its own pawn, and sees that of the other one.
	ASSERT_TRUE(client.GetController()->GetPawn());
	EXPECT_EQ(client.GetController()->GetPawn(), Bench.FindCopy(client, controller->GetPawn()));
	EXPECT_EQ(client.GetController()->GetPawn()->GetLocalRole(), ROLE_AutonomousProxy);
	EXPECT_EQ(Bench.FindCopy(other, controller->GetPawn())->GetLocalRole(), ROLE_SimulatedProxy);
}

TEST_F(Connections, AreRefusedWithTheReason)
{
	EXPECT_EQ(Join(TEXT("?Name=Mallory")), TEXT("PendingConnectionFailure: Not you"));

	// Client and server share the version in this process. The test changes it between their frames.
	Bench.Network.SetConditions({});
	const FString version = FNetworkVersion::GetProjectVersion();
	for (const auto& [clientVersion, serverVersion, failure] :
		{std::tuple(TEXT("A1"), TEXT("A2"), TEXT("OutdatedClient")), std::tuple(TEXT("A2"), TEXT("A1"), TEXT("OutdatedServer"))})
	{
		GetNews().Empty();
		FNetworkVersion::SetProjectVersion(clientVersion);
		Bench.StartClient();
		Bench.Step(2);
		FNetworkVersion::SetProjectVersion(serverVersion);
		Bench.Step(2);
		ASSERT_EQ(GetNews().Num(), 1);
		EXPECT_TRUE(GetNews()[0].StartsWith(failure));
	}
	FNetworkVersion::SetProjectVersion(*version);
}

TEST_F(Connections, AreRefusedBetweenBuildsWithDifferentClasses)
{
	Bench.Network.SetConditions({});
	const FString serverVersion = UE::Net::GetInterfaceVersion();
	FString clientVersion;
	{
		// Client and server share the classes in this process. In the client's frames, one member is not replicated.
		FProperty* const member = UPlayPart::StaticClass()->FindPropertyByName(TEXT("Value"));
		const TGuardValue flags(member->PropertyFlags, EPropertyFlags(member->PropertyFlags & ~CPF_Net));
		FModuleManager::Get().OnLibraryLoaded().Broadcast();
		clientVersion = UE::Net::GetInterfaceVersion();
		Bench.StartClient();
		Bench.Step(2);
	}
	FModuleManager::Get().OnLibraryLoaded().Broadcast();
	Bench.Step(2);
	EXPECT_EQ(FString::Join(GetNews(), TEXT("\n")),
		FString::Printf(TEXT("PendingConnectionFailure: The server runs another build of the game. Use the same build on both "
							 "computers (server: %s, player: %s)"),
			*serverVersion, *clientVersion));
}

TEST_F(Connections, AreRefusedIfContentFilesDiffer)
{
	Bench.Network.SetConditions({});
	const auto write = [](const FContentFolder& folder, const char* json)
	{
		folder.Write(TEXT("Things.json"), json);
		return UE::Net::GetInterfaceVersion();
	};
	FString clientVersion;
	{
		// Client and server share the content in this process. The test changes it between their frames.
		const FContentFolder folder(TEXT("/Extra/"));
		clientVersion = write(folder, R"({ "Thing": { "parent": "PlayActor" } })");
		Bench.StartClient();
		Bench.Step(2);
	}
	const FContentFolder elsewhere(TEXT("/Extra/"));
	elsewhere.Write(TEXT("Things2.json"), R"({ "Thing": { "parent": "PlayActor" } })");
	EXPECT_EQ(write(elsewhere, "{\n\t// A comment\n\t\"Thing\": { \"parent\": \"PlayActor\" }\n}"), clientVersion)
		<< "the same values in another folder, and a copy of the file";
	write(elsewhere, R"({ "Thing": { "parent": "PlayPlayer" } })");
	Bench.Step(2);
	EXPECT_EQ(FString::Join(GetNews(), TEXT("\n")), TEXT("PendingConnectionFailure: The files in the folder Content differ "
														 "between server and player. Use the same files on both "
														 "computers, and restart the game after changes"));
}

TEST_F(Connections, AreCanceledIfThePlayerStartsAnotherGame)
{
	FNetMachine& client = Bench.StartClient();
	client.Browse(TEXT("/NetBench/Field?Alone"));
	Bench.Step(100);
	EXPECT_TRUE(client->URL.HasOption(TEXT("Alone")));
	EXPECT_TRUE(client->IsNetMode(NM_Standalone));
}

TEST_F(Connections, EndWhenAPlayerIsKickedOrFallsSilent)
{
	FNetMachine& kicked = Bench.AddClient();
	FNetMachine& silent = Bench.AddClient();
	FNetMachine& staying = Bench.AddClient();
	GetNews().Empty();
	{
		TGuardValue<FString> home(GEngine->GameDefaultMap, TEXT("/NetBench/Field?listen"));
		FLogCapture log(FLogCapture::ELines::All);
		Bench.Server->GetAuthGameMode()->GameSession->KickPlayer(
			Bench.GetConnection(kicked)->PlayerController, FText::FromString(TEXT("Too loud")));
		Bench.Settle(2);
		EXPECT_EQ(FString::Join(GetNews(), TEXT("\n")), TEXT("Kicked: Too loud\nFailureReceived: Too loud"));
		EXPECT_TRUE(log.Contains(TEXT(" was kicked: Too loud")));

		// A client does not stay in a world without a server.
		EXPECT_TRUE(Bench.StepUntil([&] { return kicked.GetWorld()->GetNetMode() == NM_Standalone && kicked.GetController(); }));
	}

	// This client leaves in the middle of a large message.
	APlayActor* const actor = Bench.Server->SpawnActor<APlayActor>();
	actor->SetOwner(Bench.GetConnection(silent)->PlayerController);
	Bench.Settle(2);
	TArray<uint8> bytes;
	bytes.SetNum(1 << 20);
	Bench.FindCopy(silent, actor)->ServerSend(bytes);
	Bench.Step(2);
	const TWeakObjectPtr<APlayerController> controller = Bench.GetConnection(silent)->PlayerController;
	Bench.RemoveClient(silent);
	EXPECT_TRUE(Bench.StepUntil([&] { return !controller.IsValid(); }, 2 * Bench.Server->GetNetDriver()->ConnectionTimeout));
	EXPECT_EQ(Bench.Server->GetNumPlayerControllers(), 1);
	EXPECT_EQ(Bench.Server->GetNetDriver()->ClientConnections.Num(), 1);
	actor->Value = 3;
	Bench.Settle(1);
	EXPECT_EQ(Bench.FindCopy(staying, actor)->Value, 3);
}

TEST_F(Connections, CloseAtOnceWhenAClientLeaves)
{
	// A lost answer would be repeated later.
	Bench.Network.SetConditions({});
	FNetMachine& leaving = Bench.AddClient();
	UNetConnection* const connection = leaving->GetNetDriver()->ServerConnection;
	connection->Close();
	Bench.Step(3);
	EXPECT_TRUE(connection->GetLine().IsOver()) << "the server has heard the goodbye, and says so";
}

TEST_F(Connections, SurviveOutagesUnlessTheServerHasClosedThem)
{
	FNetMachine& client = Bench.AddClient();
	GetNews().Empty();
	APlayActor* const actor = Bench.Server->SpawnActor<APlayActor>();
	Bench.Network.SetConditions({.Loss = 1});
	for (int32 frame = 0; frame < 40 * 32; ++frame)
	{
		++actor->Value;
		Bench.Step();
	}
	Bench.Network.SetConditions({});
	EXPECT_TRUE(Bench.StepUntil(
		[&] { return Bench.FindCopy(client, actor) && Bench.FindCopy(client, actor)->Value == actor->Value; }, 2));

	TGuardValue<FString> home(GEngine->GameDefaultMap, TEXT("/NetBench/Field?listen"));
	// Runs only the server until it closes the connection, as if the client's computer was in standby.
	while (!Bench.Server->GetNetDriver()->ClientConnections.IsEmpty())
	{
		Bench.Network.Advance(1);
		Bench.Server.Step(1);
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetNews().IsEmpty(); }, 4));
	EXPECT_EQ(FString::Join(GetNews(), TEXT("\n")), TEXT("FailureReceived: The server has ended the connection"));
}

TEST_F(Connections, AreRefusedWhenTheServerIsFull)
{
	Bench.Server->GetNetDriver()->MaxConnections = 1;
	EXPECT_EQ(Join(TEXT("?Name=Ann")), TEXT(""));
	// Several refusals arrive in the same frame.
	Bench.Network.SetConditions({.Delay = 0.2f, .Jitter = 0.2f});
	for (int32 count = 0; count < 8; ++count)
	{
		EXPECT_EQ(Join(TEXT("?Name=Ben")), TEXT("PendingConnectionFailure: The server is full"));
	}
}

TEST_F(Connections, FollowTheServerToItsNextMap)
{
	FNetMachine& client = Bench.AddClient(TEXT("?Name=Ann"));
	const UWorld* const serverWorld = Bench.Server;
	const UWorld* const clientWorld = client;
	GetNews().Empty();
	Bench.Server->ServerTravel(TEXT("/NetBench/Field?listen"));
	// Also checks the world of the server, because the client could have joined the old one again.
	ASSERT_TRUE(Bench.StepUntil([&] { return client.GetWorld() != clientWorld && client.GetController(); }));
	EXPECT_NE(Bench.Server.GetWorld(), serverWorld);
	EXPECT_EQ(client.GetController()->GetNetMode(), NM_Client);
	EXPECT_TRUE(Bench.GetConnection(client)->RequestURL.Contains(TEXT("Name=Ann")));
	EXPECT_EQ(FString::Join(GetNews(), TEXT("\n")), TEXT(""));
}

TEST_F(Connections, FollowTheServerWhileAnotherServerDoesNotAnswer)
{
	FNetMachine& client = Bench.AddClient(TEXT("?Name=Ann"));
	client.Do([&] { client.GetController()->ClientTravel(TEXT("memory://10.0.0.5:9/NetBench/Field"), TRAVEL_Absolute); });
	Bench.Settle();
	const UWorld* const before = client;
	Bench.Server->ServerTravel(TEXT("/NetBench/Field?listen"));
	EXPECT_TRUE(Bench.StepUntil([&] { return client.GetWorld() != before && client.GetController(); }));
}

TEST_F(Connections, LetServersOpenMapsOnlyOnTheServer)
{
	FNetMachine& client = Bench.AddClient(TEXT("?Name=Ann"));
	// On the player's own computer, such a map could be a saved game, which others could then join.
	for (const TCHAR* const url : {TEXT("/NetBench/Field?listen"), TEXT("memory://10.0.0.5:9/NetBench/Field")})
	{
		const UWorld* const before = client;
		Bench.GetConnection(client)->PlayerController->ClientTravel(url, TRAVEL_Absolute);
		ASSERT_TRUE(Bench.StepUntil([&] { return client.GetWorld() != before && client.GetController(); })) << FString(url);
		EXPECT_EQ(client->GetNetMode(), NM_Client);
	}
	client.Do([&] { client.GetController()->ClientTravel(TEXT("/NetBench/Field"), TRAVEL_Absolute); });
	EXPECT_TRUE(Bench.StepUntil([&] { return client->GetNetMode() == NM_Standalone; })) << "players can leave";
}

TEST_F(Connections, FollowMapChangesWhileJoining)
{
	for (int32 frames = 0; frames < 8; ++frames)
	{
		SCOPED_TRACE(frames);
		const FNetMachine& client = Bench.StartClient(TEXT("?Name=Ann"));
		Bench.Step(frames);
		const UWorld* const serverWorld = Bench.Server;
		Bench.Server->ServerTravel(TEXT("/NetBench/Field?listen"));
		EXPECT_TRUE(Bench.StepUntil(
			[&] { return Bench.Server.GetWorld() != serverWorld && client.GetWorld() && client.GetController(); }));
		EXPECT_EQ(FString::Join(GetNews(), TEXT("\n")), TEXT(""));
	}
}

TEST_F(Connections, AreEncryptedIfBothSidesHaveTheKey)
{
	GetNews().Empty();
	const FNetMachine& client = Bench.StartClient(TEXT("?EncryptionToken=Rose"));
	TArray<TFunction<void()>>& answers = static_cast<UPlayGame&>(Bench.Server.GetGameInstance()).Answers;
	Bench.Settle(30);
	ASSERT_EQ(answers.Num(), 1);
	EXPECT_FALSE(client.GetWorld());
	answers.Pop()();
	EXPECT_TRUE(Bench.StepUntil([&] { return client.GetWorld() && client.GetController(); }));
	EXPECT_TRUE(Bench.GetConnection(client)->IsEncrypted());
	Bench.GetConnection(client)->GetLine().AddKey({4, 5, 6});
	EXPECT_FALSE(Bench.GetConnection(client)->IsEncrypted()) << "until the client has used this key, too";

	Bench.StartClient(TEXT("?EncryptionToken=Thistle"));
	Bench.Settle(30);
	answers.Pop()();
	Bench.Settle(2);
	EXPECT_EQ(FString::Join(GetNews(), TEXT("\n")), TEXT("PendingConnectionFailure: The connection cannot be encrypted"));
}

/** Lets a connection receive an unencrypted packet from somebody else. */
static void Intrude(const UNetConnection& connection, uint32 number, TFunctionRef<void(FBitWriter&)> writeContent)
{
	FBitWriter packet;
	uint32 session = connection.GetLine().GetSession(), nothing = 0;
	packet << session << number;
	for (int32 count = 0; count < 3; ++count)
	{
		packet.SerializeIntPacked(nothing);
	}
	writeContent(packet);
	TArray<uint8> datagram;
	FNetLine::AppendWithSum(datagram, *packet.GetBuffer());
	connection.GetLine().Receive(datagram);
}

TEST_F(Connections, EndIfSomebodyElseHasAddedUnencryptedData)
{
	const FNetMachine& client = Bench.StartClient(TEXT("?EncryptionToken=Rose"));
	TArray<TFunction<void()>>& answers = static_cast<UPlayGame&>(Bench.Server.GetGameInstance()).Answers;
	EXPECT_TRUE(Bench.StepUntil([&] { return !answers.IsEmpty(); }));
	// Meanwhile, the client repeats its packet. So the packet below can have the number of one that did not arrive.
	Bench.Network.SetConditions({.Loss = 1});
	Bench.Step(64);
	Bench.Network.SetConditions({});
	UNetConnection& connection = *Bench.Server->GetNetDriver()->ClientConnections[0];
	// The server would read this data after the client's login, as if it came from the client.
	Intrude(connection, 2, [](FBitWriter& packet) { FStranger::AddPart(packet, 3000, 1, 0); });
	EXPECT_FALSE(connection.IsClosed());
	answers.Pop()();
	Bench.Settle(30);
	EXPECT_TRUE(connection.IsClosed());
	EXPECT_FALSE(client.GetWorld());
}

TEST_F(Connections, IgnoreUnencryptedAnswers)
{
	const FNetMachine& client = Bench.StartClient();
	const UNetDriver& driver = *client.GetGameInstance().GetWorldContext()->PendingNetGame->NetDriver;
	ASSERT_TRUE(Bench.StepUntil([&] { return driver.ServerConnection != nullptr; }));
	Intrude(*driver.ServerConnection, 1,
		[](FBitWriter& packet)
		{
			FBitWriter close;
			uint32 kind = uint32(ENetMessage::Close), result = 0;
			FString text = TEXT("Go away");
			close.SerializeInt(kind, uint32(ENetMessage::Count));
			close << result << text;
			uint32 header = uint32(close.GetNumBits()) << 1;
			packet.SerializeIntPacked(header);
			packet.Serialize(const_cast<uint8*>(close.GetData()), close.GetNumBytes());
		});
	EXPECT_TRUE(Bench.StepUntil([&] { return client.GetWorld() && client.GetController(); }));
}

TEST_F(Connections, ProveWhichComputerThePlayerUses)
{
	using FSend = TFunctionRef<void(const FNetBitWriter&)>;
	const auto join =
		[this](const TCHAR* machine, const FString& options, const TFunction<void(const FNetBitWriter&, FSend)>& sendMessage)
	{
		const TGuardValue<FString> computer(FProcessFacts::Get().LoginSecret, machine);
		const FNetMachine& client = Bench.StartClient(options);
		UNetDriver& driver = *client.GetGameInstance().GetWorldContext()->PendingNetGame->NetDriver;
		driver.Interference = MakeUnique<FNetInterference>();
		driver.Interference->SendMessage = sendMessage;
		EXPECT_TRUE(Bench.StepUntil([&] { return client.GetWorld() && client.GetController(); }));
		driver.Interference.Reset();
		const FURL url(nullptr, *Bench.GetConnection(client)->RequestURL, TRAVEL_Absolute);
		return FString(url.GetOption(TEXT("LoginId="), TEXT("missing")));
	};
	TArray<FNetBitWriter> told;
	const FString desk = join(TEXT("Desk"), FString(),
		[&](const FNetBitWriter& message, FSend send)
		{
			told.Add(message);
			send(message);
		});
	{
		const TGuardValue<FString> computer(FProcessFacts::Get().LoginSecret, TEXT("Desk"));
		EXPECT_EQ(desk, FPlatformMisc::GetLoginId());
	}
	// An altered server can repeat the login of its guests on other servers, but that proves nothing there.
	int32 number = 0;
	const auto repeat = [&](const FNetBitWriter& message, FSend send)
	{
		constexpr int32 untilLogin = 2;
		send(number < untilLogin ? told[number] : message);
		++number;
	};
	EXPECT_EQ(join(TEXT("Cave"), FString(), repeat), TEXT(""));
	EXPECT_NE(
		join(TEXT("Cave"), TEXT("?LoginId=") + desk, [](const FNetBitWriter& message, FSend send) { send(message); }), desk);
	const TArray<uint8> signature = FLoginKey::Sign({1, 2, 3});
	EXPECT_TRUE(FLoginKey::IsSigned({1, 2, 3}, signature, FPlatformMisc::GetLoginId()));
	EXPECT_FALSE(FLoginKey::IsSigned({1, 2, 3}, signature, FPlatformMisc::GetLoginId() + TEXT("?LoginId=") + desk));
	EXPECT_FALSE(FLoginKey::IsVouchedFor(desk, TEXT("Cave"), FLoginKey::Vouch(desk, TEXT("Cave"))))
		<< "everybody may know the new ID";
}

namespace
{
	/** An altered server that joins another server at the same moment as its guest, and answers with the guest's login. */
	class FImpostor
	{
	public:
		static constexpr uint16 Port = 9000;

		FImpostor(FMemoryNetwork& network, bool hasKey) : ToGuest(network.Open(Port)), ToServer(network.Open(0)), bHasKey(hasKey)
		{
		}
		void PassOn()
		{
			FNetAddress from;
			TArray<uint8> datagram;
			FHandshake::FMessage message;
			while (ToGuest->Receive(from, datagram))
			{
				Guest = from;
				if (FHandshake::Read(datagram, message) && message.Step == FHandshake::EStep::ShowKey)
				{
					const FPacketCipher known(Agreement.Agree(message.PublicKey), message.Cookie.Bytes, true);
					const FPacketCipher own(Agreement.Agree(ServerKey), message.Cookie.Bytes, false);
					TArray<uint8> packet;
					EXPECT_TRUE(known.Open(FHandshake::GetPacket(datagram), packet));
					message.PublicKey = Agreement.GetPublicKey();
					datagram = FHandshake::Write(message);
					datagram.Append(own.Seal(packet));
				}
				ToServer->Send({0, uint16(FURL::DefaultPort)}, datagram);
			}
			while (ToServer->Receive(from, datagram))
			{
				if (FHandshake::Read(datagram, message) && message.Step == FHandshake::EStep::Cookie)
				{
					ServerKey = Exchange(message.PublicKey, bHasKey ? Agreement.GetPublicKey() : TArray<uint8>());
					datagram = FHandshake::Write(message);
				}
				ToGuest->Send(Guest, datagram);
			}
		}

	private:
		const TUniquePtr<INetTransport> ToGuest;
		const TUniquePtr<INetTransport> ToServer;
		const bool bHasKey;
		const FKeyAgreement Agreement;
		FNetAddress Guest;
		TArray<uint8> ServerKey;
	};
}

TEST_F(Connections, DoNotLetServersLogInElsewhereAsTheirGuests)
{
	FImpostor impostor(Bench.Network, true);
	Bench.StartClient().Browse(FString::Printf(TEXT("memory://127.0.0.1:%d?Name=Ann"), FImpostor::Port));
	const auto findLogin = [this]
	{
		const TArray<TObjectPtr<UNetConnection>>& connections = Bench.Server->GetNetDriver()->ClientConnections;
		return connections.IsEmpty() ? FString() : connections[0]->RequestURL;
	};
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			impostor.PassOn();
			return !findLogin().IsEmpty();
		}));
	EXPECT_TRUE(findLogin().Contains(TEXT("Name=Ann")));
	EXPECT_TRUE(findLogin().Contains(TEXT("?LoginId=?"))) << findLogin();
}

TEST_F(Connections, NeedAKeyOfTheServerEvenIfTheGameHasOne)
{
	GetNews().Empty();
	FImpostor impostor(Bench.Network, false);
	Bench.StartClient().Browse(FString::Printf(TEXT("memory://127.0.0.1:%d?EncryptionToken=Rose"), FImpostor::Port));
	TArray<TFunction<void()>>& answers = static_cast<UPlayGame&>(Bench.Server.GetGameInstance()).Answers;
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			impostor.PassOn();
			answers.IsEmpty() ? void() : answers.Pop()();
			return !GetNews().IsEmpty();
		}));
	EXPECT_EQ(FString::Join(GetNews(), TEXT("\n")), TEXT("PendingConnectionFailure: The server does not encrypt the connection"));
}

TEST_F(Connections, AreEstablishedWhicheverPacketGetsLost)
{
	for (int32 lost = 0; lost < 12; ++lost)
	{
		SCOPED_TRACE(lost);
		int32 number = 0;
		Bench.Network.Watch = [&](uint16, uint16, TConstArrayView<uint8>)
		{ Bench.Network.SetConditions({.Delay = 0.05f, .Loss = number++ == lost ? 1.f : 0.f}); };
		const FNetMachine& client = Bench.StartClient();
		EXPECT_TRUE(Bench.StepUntil([&] { return client.GetWorld() && client.GetController(); }, 3));
		EXPECT_TRUE(Bench.GetConnection(client)->IsEncrypted());
		Bench.RemoveClient(const_cast<FNetMachine&>(client));
	}
	Bench.Network.Watch = nullptr;
}

TEST(UdpTransport, SimulatesLagAndLossFromTheCommandLine)
{
	FString error;
	FURL url;
	FHandshake porter;
	TArray<uint8> datagram;
	FNetAddress from, server;
	TUniquePtr<INetTransport> host;
	for (url.Port = 40000; !host; ++url.Port)
	{
		host = INetTransport::Open(url, &porter, error);
		server = {0x7F000001, uint16(url.Port)};
	}
	FCommandLine::Set(TEXT("-PktLag=20 -PktJitter=10 -PktLoss=50"));
	const TUniquePtr<INetTransport> client = INetTransport::Open(url, nullptr, error);
	TestHooks::ResetAll();

	const double start = host->GetTime();
	const TArray<uint8> sent = {1, 2, 3, 4, 5};
	for (int32 index = 0; index < 200; ++index)
	{
		client->Send(server, sent);
	}
	ASSERT_TRUE(host->WaitForOthers());
	int32 numArrived = 0, numAnswers = 0;
	double first = 0.;
	// Stops after many turns without a packet. On a busy computer, packets may take longer than on a network.
	for (int32 turn = 0; turn < 250; ++turn)
	{
		while (host->Receive(from, datagram))
		{
			turn = 0;
			first = numArrived++ == 0 ? host->GetTime() - start : first;
			EXPECT_EQ(datagram, sent);
			host->Send(from, datagram);
		}
		while (client->Receive(from, datagram))
		{
			++numAnswers;
		}
		host->WaitForOthers();
	}
	EXPECT_GT(first, 0.019);
	EXPECT_NEAR(numArrived, 100, 30);
	EXPECT_NEAR(numAnswers, numArrived / 2, 30) << "both ways are as bad";
}
